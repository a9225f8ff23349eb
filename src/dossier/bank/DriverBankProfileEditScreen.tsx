/*
 * Reads the driver's account and shows either the bank form or a closed page that says why there
 * is no form. The form is shown while useOpenFormKey returns a key. Dossiers that the form reads
 * or gets back from a send go into the account through replaceDossier, and return to the form as
 * its view.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { profileReviewReturnAction } from '@/account/review/profileReviewReturnAction';
import type { DriverRoutes } from '@/core/screen/routes';
import { useDriverDossierError } from '@/core/screen/useOperationErrorPopup';
import { receivingAccountDraft } from '../data/receivingAccount';
import { ClosedEditor } from '../edit/ClosedEditor';
import { useOpenFormKey } from '../edit/useDossierEditor';
import { BankEditForm } from './BankEditForm';
import { bankAccountDraft } from './bankAccountDraft';
import { driverPersonalName, mayEditBank } from './bankEditorAccess';
import { useReceivingAccount } from './useReceivingAccount';

/** Changes the bank account that a driver is paid to. */
export function DriverBankProfileEditScreen({
  route,
  navigation,
}: NativeStackScreenProps<DriverRoutes, 'DriverProfileEdit'>) {
  const resubmit = route.params.resubmit === true;
  const account = useReceivingAccount();
  const { driver, privateProfile, pending, loading, refreshing, error, refresh } = account;
  // A legacy view counts as no dossier: the form then begins with the private profile and sends a
  // change request instead of dossier fields.
  const view = account.view?.source === 'legacy' ? null : account.view;

  // The view after the legacy check replaces the one in the account. With resubmit, a dossier
  // needs at least one editable bank field that was rejected.
  const mayOpen = !loading && !error && mayEditBank({ ...account, view }, resubmit);
  const formKey = useOpenFormKey(view, 'bank', mayOpen);

  // An error is held back while a read runs.
  useDriverDossierError(loading || refreshing ? null : error, view?.applicationId);

  const back = () => navigation.goBack();
  const category = view?.vehicleCategory ?? 'car';
  const help = () => navigation.navigate('DriverProfileEditHelp', { section: 'bank', category });

  // The key also identifies the form to React, so another key mounts a new form and drops unsent
  // entries.
  if (formKey) {
    return (
      <BankEditForm
        key={formKey}
        initial={view ? receivingAccountDraft(view) : bankAccountDraft(privateProfile)}
        view={view}
        personalName={driverPersonalName(privateProfile, view, driver)}
        resubmit={resubmit}
        onBack={back}
        onHelp={help}
        onReloaded={account.replaceDossier}
        onSubmitted={account.replaceDossier}
        onSubmittedClose={() => navigation.dispatch((state) => profileReviewReturnAction(state, 'driver-editor'))}
      />
    );
  }
  // After an error the page gets a retry action and no text.
  return (
    <ClosedEditor
      title="Thông tin ngân hàng"
      loading={loading}
      text={
        !error &&
        (pending ? 'Bạn đang có yêu cầu chờ Admin xử lý.' : 'Mục này chưa được phép chỉnh sửa hoặc đang chờ xác minh.')
      }
      onBack={back}
      onHelp={help}
      onRetry={error ? refresh : undefined}
    />
  );
}
