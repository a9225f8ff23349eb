import { useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { useDriverDossierError } from '@/core/screen/useOperationErrorPopup';
import { AccountEditModalLayout } from '@/ui/account/AccountEditModalLayout';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { stackedFormField } from '@/ui/forms/FormRow';
import { DriverDossierGuidance } from '../data/DriverDossierGuidance';
import { driverOnboardingFieldLabel } from '../data/onboardingLabels';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { canEditDriverProfileField, isDriverPortraitField } from '../rules/fieldEditPolicy';
import { DossierFormFields, isTypedField } from './DossierFormFields';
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
  /** The dossier after an accepted send. */
  onSubmitted: (view: DriverOnboardingView) => void;
  /** A dossier that the form has read by itself. */
  onReloaded: (view: DriverOnboardingView) => void;
  /** Whether the form is still needed: for what was not sent yet or is being sent, or until the driver has read its message. */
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
  });
  const { shown, busy, hasDraftChanges } = form;
  useDriverDossierError(form.error, view.applicationId, form.clearError);

  const tellDraftChanged = useEffectEvent((dirty: boolean) => onDraftChanged?.(dirty));
  const isNeeded = hasDraftChanges || busy !== null || form.error !== null;
  useEffect(() => tellDraftChanged(isNeeded), [isNeeded]);

  const isPage = presentation !== 'modal';
  const isActing = busy !== null || form.pickingImage;
  useDriverDossierExit(isSubmitted, isPage && hasDraftChanges, isPage && isActing);

  if (form.emailVerification) return form.emailVerification;

  const formTitle = title ?? (form.groupId === 'bank' ? 'Thông tin ngân hàng' : driverOnboardingFieldLabel(field));
  const onlyInput = shown.length === 1 && isTypedField(shown[0]) ? shown[0] : null;
  const isUsable = !isDriverPortraitField(field) || shown.some(isEditablePortrait);
  const sending = {
    busy: busy !== null,
    disabled: form.locked || form.submissionCount === 0 || !isUsable,
    actionLabel: submitLabel,
    onSubmit: form.save,
    onCancel: onBack,
  };
  const fieldsOf = { view, form, showLabels: !onlyInput };

  if (!isPage) {
    const isOneLine = onlyInput !== null && !stackedFormField(driverOnboardingFieldLabel(onlyInput));
    return (
      <AccountEditModalLayout {...sending} title={editTitle(formTitle)} inlineTitle={isOneLine}>
        <DossierFormFields {...fieldsOf} />
      </AccountEditModalLayout>
    );
  }

  const hasGuidance = isUsable && form.groupId !== 'personal';
  const entry = `${view.applicationId}:${registrationSection ?? field.key}`;
  return (
    <AccountEditScreenLayout
      {...sending}
      title={formTitle}
      cancelDisabled={isActing}
      scrollRequest={(!form.error && form.scrollRequest) || undefined} // once the driver has read what is wrong
      onBack={onBack}
      onHelp={onHelp}
    >
      <View style={styles.content}>
        {hasGuidance ? (
          <DriverDossierGuidance groupId={form.groupId} category={view.vehicleCategory} fields={shown} beforeFields />
        ) : null}
        <DossierFormFields {...fieldsOf} focusOnEntry={hasGuidance ? undefined : entry} />
      </View>
    </AccountEditScreenLayout>
  );
}

const isEditablePortrait = (field: DossierField) => isDriverPortraitField(field) && canEditDriverProfileField(field);

const styles = StyleSheet.create({ content: { gap: 16 } });
