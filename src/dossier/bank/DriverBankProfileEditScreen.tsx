import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text } from 'react-native';
import { profileReviewReturnAction } from '@/account/review/profileReviewReturnAction';
import type { DriverRoutes } from '@/core/screen/routes';
import { useHasRoute } from '@/core/screen/useHasRoute';
import { useDriverDossierError } from '@/core/screen/useOperationErrorPopup';
import { useAuthStore } from '@/core/session/authStore';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { receivingAccountDraft } from '../data/receivingAccount';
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
  const { driver, privateProfile, pending, loading, refreshing, error, hasFailed, refresh } = account;
  const view = account.view?.source === 'legacy' ? null : account.view;

  const owner = useAuthStore(({ profile, token }) => `${profile?.id}:${token}`);
  const formKey = `${owner}:${view?.applicationId ?? 'legacy'}`;
  const [openedKey, setOpenedKey] = useState<string | null>(null);
  const mayOpen = !loading && !error && mayEditBank({ ...account, view }, resubmit);
  if (mayOpen && openedKey !== formKey) setOpenedKey(formKey); // it stays open while its own send is reviewed

  useDriverDossierError(loading || refreshing ? null : error, view?.applicationId);

  const hasHelp = useHasRoute()('DriverProfileEditHelp');

  const back = () => navigation.goBack();
  const category = view?.vehicleCategory ?? 'car';
  const help = hasHelp ? () => navigation.navigate('DriverProfileEditHelp', { section: 'bank', category }) : undefined;

  if (openedKey === formKey) {
    return (
      <BankEditForm
        key={formKey}
        initial={view ? receivingAccountDraft(view) : bankAccountDraft(privateProfile)}
        view={view}
        personalName={driverPersonalName(privateProfile, view, driver)}
        resubmit={resubmit}
        refreshing={loading || refreshing}
        loadError={error}
        onBack={back}
        onHelp={help}
        onRefresh={refresh}
        onReloaded={account.replaceDossier}
        onSubmitted={account.replaceDossier}
        onSubmittedClose={() => navigation.dispatch((state) => profileReviewReturnAction(state, 'driver-editor'))}
      />
    );
  }
  return (
    <AccountEditScreenLayout
      title="Thông tin ngân hàng"
      onBack={back}
      onCancel={back}
      onHelp={help}
      actionLabel={hasFailed ? 'Thử lại' : undefined}
      busy={refreshing}
      onSubmit={refresh}
    >
      {loading && <ActivityIndicator accessibilityLabel="Đang tải" style={styles.loading} />}
      {!loading && !hasFailed && (
        <Text style={APP_TEXT.muted}>
          {pending
            ? 'Bạn đang có yêu cầu chờ Admin xử lý.'
            : 'Mục này chưa được phép chỉnh sửa hoặc đang chờ xác minh.'}
        </Text>
      )}
    </AccountEditScreenLayout>
  );
}

const styles = StyleSheet.create({
  loading: { marginVertical: 24 },
});
