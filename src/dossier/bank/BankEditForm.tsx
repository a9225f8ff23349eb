import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useDriverDossierError } from '@/core/screen/useOperationErrorPopup';
import { useAuthStore } from '@/core/session/authStore';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { AccountFieldLabel } from '@/ui/forms/AccountEditTextField';
import { RegistrationPhotoGrid } from '@/ui/photos/RegistrationPhotoGrid';
import { ACCOUNT_TYPOGRAPHY } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { useDriverDossierExit } from '../edit/useDriverDossierExit';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_BANK_QR_REVIEW_KEY, isDriverBankReviewKey } from '../fields/fieldKeys';
import { BankAccountFields } from './BankAccountFields';
import { BankAccountGuidance } from './BankAccountGuidance';
import type { BankAccountDraft } from './bankAccountDraft';
import { startBankForm } from './bankForm';
import { useBankEditForm } from './useBankEditForm';
import { type BankSending, useBankRequest, useBankReview } from './useBankSending';

interface Props {
  /** The account that the form begins with. */
  initial: BankAccountDraft;
  /** null: the driver has no dossier. */
  view: DriverOnboardingView | null;
  /** The driver's own name, to fill in the account holder. */
  personalName?: string;
  /** The driver may change only what an operator has refused. */
  resubmit?: boolean;
  onBack: () => void;
  onHelp?: () => void;
  /** Called with a newer dossier that the form has read. */
  onReloaded: (view: DriverOnboardingView) => void;
  /** Called with the dossier after a successful send. */
  onSubmitted: (view: DriverOnboardingView) => void;
  /** Closes the form after a send. */
  onSubmittedClose?: () => void;
  /** Called with true while the form must stay open: it has unsent entries, is sending, or shows an error. */
  onDraftChanged?: (dirty: boolean) => void;
}

/** The bank account that a driver is paid to, with a photo of its QR code. An operator approves both. */
export function BankEditForm({ view, ...props }: Props) {
  return view ? <ReviewedAccount {...props} view={view} /> : <RequestedAccount {...props} view={null} />;
}

function ReviewedAccount(props: Props & { view: DriverOnboardingView }) {
  const { view, onReloaded, onSubmitted, onSubmittedClose = props.onBack } = props;
  const form = useBankEditForm(() => beginning(props));
  const sending = useBankReview(form, {
    view,
    onReloaded,
    onSubmitted(saved) {
      onSubmitted(saved);
      onSubmittedClose();
    },
  });
  return <BankFormPage {...props} form={form} sending={sending} />;
}

function RequestedAccount(props: Props) {
  const form = useBankEditForm(() => beginning(props));
  const sending = useBankRequest(form, props.onSubmittedClose ?? props.onBack);
  return <BankFormPage {...props} form={form} sending={sending} />;
}

const beginning = ({ initial, view, personalName, resubmit = false }: Props) =>
  startBankForm({ initial, view, personalName, resubmitOnly: resubmit });

interface PageProps extends Props {
  form: ReturnType<typeof useBankEditForm>;
  sending: BankSending;
}

function BankFormPage({ view, resubmit, form, sending, ...page }: PageProps) {
  const { isSending, canSend, isSubmitted, save } = sending;
  const isLocked = isSending || form.isPicking;
  const { hasChanges } = form;
  const { onDraftChanged } = page;

  useDriverDossierError(form.error, view?.applicationId, form.messages.clearError);
  useDriverDossierExit(isSubmitted, hasChanges, isLocked);
  const isNeeded = hasChanges || isSending || form.error !== null;
  useEffect(() => onDraftChanged?.(isNeeded), [onDraftChanged, isNeeded]);

  const account = (
    <BankAccountFields
      driverLimits
      draft={form.draft}
      errors={form.fieldErrors}
      disabled={isLocked}
      lockedFields={form.locked}
      onChange={form.change}
    />
  );
  return (
    <AccountEditScreenLayout
      title="Thông tin ngân hàng"
      actionLabel={resubmit ? 'Nộp lại' : 'Gửi duyệt'}
      busy={isSending}
      disabled={isLocked || !canSend}
      cancelDisabled={form.isPicking}
      onSubmit={() => void save()}
      onBack={page.onBack}
      onCancel={page.onBack}
      onHelp={page.onHelp}
    >
      <View style={styles.content}>
        <BankAccountGuidance category={view?.vehicleCategory} beforeFields />
        {view && <ReviewReasons view={view} />}
        {/* Without a dossier the photo comes last, because any later change of the account removes it. */}
        {!view && account}
        <QrPhoto form={form} disabled={isLocked} />
        {view && account}
      </View>
    </AccountEditScreenLayout>
  );
}

const ReviewReasons = ({ view }: { view: DriverOnboardingView }) =>
  view.fields
    .filter(({ key, reason }) => isDriverBankReviewKey(key) && reason)
    .map(({ key, label, reason }) => (
      <Text key={key} style={styles.reason}>
        {label}: {reason}
      </Text>
    ));

const QR_LABEL = 'QR nhận tiền';

function QrPhoto({ form, disabled }: { form: PageProps['form']; disabled: boolean }) {
  const token = useAuthStore((state) => state.token);
  const { qr, isPicking, pick, removeQr, locked, fieldErrors } = form;
  const error = fieldErrors[DRIVER_BANK_QR_REVIEW_KEY];
  return (
    <RegistrationPhotoGrid
      label={QR_LABEL}
      uris={qr ? [qr.display] : []}
      token={token}
      minImages={1}
      maxImages={1}
      required
      hideRowDividers
      readOnly={locked.includes(DRIVER_BANK_QR_REVIEW_KEY)}
      disabled={disabled}
      loading={isPicking}
      error={error}
      onAdd={() => void pick()}
      onReplace={() => void pick()}
      onRemove={removeQr}
    >
      <AccountFieldLabel label={QR_LABEL} required />
    </RegistrationPhotoGrid>
  );
}

const styles = StyleSheet.create({
  content: { gap: SPACING.lg },
  reason: { ...ACCOUNT_TYPOGRAPHY.body, color: COLORS.danger },
});
