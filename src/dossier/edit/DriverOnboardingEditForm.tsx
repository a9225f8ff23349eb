import { useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { useDriverDossierError } from '@/core/screen/useOperationErrorPopup';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { Button } from '@/ui/controls/Button';
import { stackedFormField } from '@/ui/forms/FormRow';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { DriverDossierGuidance } from '../data/DriverDossierGuidance';
import { driverOnboardingFieldLabel } from '../data/onboardingLabels';
import type { DossierPhotoSlot } from '../fields/dossierDraft';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { driverProfileFieldRequired } from '../fields/requiredFields';
import { driverDossierDisplayedField } from '../rules/displayedField';
import {
  canEditDriverProfileField,
  isDriverPortraitField,
  isVisibleDriverProfileField,
} from '../rules/fieldEditPolicy';
import { DossierFieldInput } from './DossierFieldInput';
import { DossierPhotoInput } from './DossierPhotoInput';
import { isDriverDossierSelectField } from './DriverDossierSelectField';
import { editTitle } from './editTitle';
import { useDriverDossierExit } from './useDriverDossierExit';
import { useDriverDossierForm } from './useDriverDossierForm';

interface Props {
  /** The dossier as the screen has it. */
  view: DriverOnboardingView;
  /** What the form was opened for. */
  field: DossierField;
  /** All that is edited; `field` alone when left out. */
  fields?: readonly DossierField[];
  /** A dialog over a page, instead of a page of its own. */
  presentation?: 'modal';
  /** The form edits this whole section of the registration. */
  registrationSection?: string;
  /** Only what an operator has refused may change. */
  resubmitOnly?: boolean;
  submitLabel?: string;
  title?: string;
  /** The screen is reading the dossier: nothing is sent meanwhile. */
  refreshing?: boolean;
  loadError?: string | null;
  /** The dossier after an accepted send. */
  onSubmitted: (view: DriverOnboardingView) => void;
  /** A dossier that the form has read by itself. */
  onReloaded: (view: DriverOnboardingView) => void;
  /** Whether there is something that was not sent yet. */
  onDraftChanged?: (dirty: boolean) => void;
  onBack: () => void;
  onHelp?: () => void;
}

/**
 * Corrects or completes the dossier, one field or a section of it. Its owner gives it a new `key` when the account, the
 * application, the field or the section changes.
 */
export function DriverOnboardingEditForm({
  view,
  field,
  fields = [field],
  presentation,
  registrationSection,
  resubmitOnly,
  submitLabel = 'Gửi duyệt',
  title,
  refreshing = false,
  loadError,
  onSubmitted,
  onReloaded,
  onDraftChanged,
  onBack,
  onHelp,
}: Props) {
  const isSubmitted = useRef(false);
  const submitted = (saved: DriverOnboardingView) => {
    isSubmitted.current = true;
    onSubmitted(saved);
  };
  const form = useDriverDossierForm(view, fields, submitted, onReloaded, {
    scope: registrationSection ? 'section' : 'field',
    resubmitOnly,
    blocked: refreshing || Boolean(loadError),
  });
  const { draft, shown, busy, hasDraftChanges } = form;
  useDriverDossierError(form.error, view.applicationId, form.clearError);

  const tellDraftChanged = useEffectEvent((dirty: boolean) => onDraftChanged?.(dirty));
  useEffect(() => tellDraftChanged(hasDraftChanges), [hasDraftChanges]);

  const isPage = presentation !== 'modal';
  const isActing = busy !== null || form.pickingImage;
  useDriverDossierExit(isSubmitted, isPage && hasDraftChanges, isPage && isActing);

  const visible = shown.filter(isVisibleDriverProfileField);
  const isUsable = !isDriverPortraitField(field) || shown.some(isEditablePortrait);
  const hasGuidance = isPage && isUsable && form.groupId !== 'personal';
  const firstInput = visible.find((candidate) => candidate.editable && isTyped(candidate));
  const focus = useEntryInputFocus(
    isPage && !hasGuidance && !form.blocked && firstInput !== undefined,
    `${view.applicationId}:${registrationSection ?? field.key}`,
  );

  if (form.emailVerification) return form.emailVerification;

  const formTitle = title ?? (form.groupId === 'bank' ? 'Thông tin ngân hàng' : driverOnboardingFieldLabel(field));
  const onlyInput = shown.length === 1 && isTyped(shown[0]) ? shown[0] : null;
  const judged = shown.map((one) => ({ ...one, value: draft.values[one.key] ?? one.value }));
  const brand = draft.values.vehicleBrand ?? storedBrand(view);

  const inputs = visible.map((one) => (
    <KeyboardFormAnchor key={one.key} id={one.key}>
      {one.input === 'images' ? (
        <DossierPhotoInput
          field={one}
          slots={draft.photos[one.key] ?? NO_PHOTOS}
          token={form.token}
          error={form.fieldErrors[one.key]}
          disabled={form.locked}
          pickingIndex={form.pickingPhoto?.fieldKey === one.key ? form.pickingPhoto.index : undefined}
          onCapture={form.capture}
          onRemove={form.removePhoto}
        />
      ) : (
        <DossierFieldInput
          field={one}
          value={draft.values[one.key]}
          showLabel={!onlyInput}
          required={driverProfileFieldRequired(one, judged)}
          error={form.fieldErrors[one.key]}
          disabled={form.locked}
          category={view.vehicleCategory}
          brand={one.key === 'vehicleModel' ? brand : ''}
          onChange={form.updateValue}
          inputRef={one === firstInput ? focus : undefined}
        />
      )}
    </KeyboardFormAnchor>
  ));
  const content = <View style={[styles.fields, hasGuidance && styles.belowGuidance]}>{inputs}</View>;
  const sending = {
    busy: busy !== null,
    disabled: form.blocked || form.submissionCount === 0 || !isUsable,
    actionLabel: submitLabel,
    onSubmit: form.save,
  };

  if (!isPage) {
    return (
      <AccountEditModalLayout
        {...sending}
        title={editTitle(formTitle)}
        inlineTitle={onlyInput !== null && !stackedFormField(driverOnboardingFieldLabel(onlyInput))}
        onCancel={onBack}
      >
        {content}
      </AccountEditModalLayout>
    );
  }
  return (
    <AccountEditScreenLayout
      {...sending}
      title={formTitle}
      cancelDisabled={isActing}
      scrollRequest={(!form.error && form.scrollRequest) || undefined} // once the driver has read what is wrong
      onBack={onBack}
      onCancel={onBack}
      onHelp={onHelp}
    >
      {hasGuidance ? (
        <DriverDossierGuidance groupId={form.groupId} category={view.vehicleCategory} fields={shown} beforeFields />
      ) : null}
      {content}
      {loadError ? (
        <Button modern variant="outline" title="Thử lại" disabled={busy !== null || refreshing} onPress={form.reset} />
      ) : null}
    </AccountEditScreenLayout>
  );
}

/** Of a paper that only a choice in the form asks for. */
const NO_PHOTOS: DossierPhotoSlot[] = [];

const isEditablePortrait = (field: DossierField) => isDriverPortraitField(field) && canEditDriverProfileField(field);

const isTyped = ({ key, input }: DossierField) =>
  key !== 'personalTaxCode' && !isDriverDossierSelectField(key) && ['text', 'number', 'date'].includes(input);

function storedBrand(view: DriverOnboardingView): string {
  const field = view.fields.find(({ key }) => key === 'vehicleBrand');
  return field ? String(driverDossierDisplayedField(field).value ?? '') : '';
}

const styles = StyleSheet.create({
  fields: { gap: 16 },
  belowGuidance: { marginTop: 16 },
});
