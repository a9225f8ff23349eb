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
  /** The screen's current dossier. */
  view: DriverOnboardingView;
  /** The field that the form was opened for. */
  field: DossierField;
  /** All fields of the form. If absent, only `field`. */
  fields?: readonly DossierField[];
  /** A dialog over a page, instead of a page of its own. */
  presentation?: 'modal';
  /** The form edits this whole section of the registration. */
  registrationSection?: string;
  /** The driver may change only what an operator has refused. */
  resubmitOnly?: boolean;
  submitLabel?: string;
  title?: string;
  /** Called with the dossier after a successful send. */
  onSubmitted: (view: DriverOnboardingView) => void;
  /** Called with a newer dossier that the form has read. */
  onReloaded: (view: DriverOnboardingView) => void;
  /** Called with true while the form must stay open: it has unsent entries, is sending, or shows an error. */
  onDraftChanged?: (dirty: boolean) => void;
  onBack: () => void;
  onHelp?: () => void;
}

/**
 * Edits one field or one section of the dossier. Give it a new `key` if the account, the application, the field or the
 * section changes.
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
      scrollRequest={(!form.error && form.scrollRequest) || undefined} // only after the driver has closed the alert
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
