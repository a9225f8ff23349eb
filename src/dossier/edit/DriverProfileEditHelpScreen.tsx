import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { StyleSheet, Text } from 'react-native';
import type { DriverRoutes } from '@/core/screen/routes';
import { PUBLIC_LEGAL_PROFILE } from '@/legal/operatorProfile';
import { showAlert } from '@/platform/alert';
import { openUrl } from '@/platform/links';
import { AccountEditScreenLayout } from '@/ui/account/AccountEditScreenLayout';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { BankAccountGuidance } from '../bank/BankAccountGuidance';

const { contactEmail } = PUBLIC_LEGAL_PROFILE;

/** Help with the forms of the dossier, of the bank account and of the contact data. */
export function DriverProfileEditHelpScreen({
  route,
  navigation,
}: NativeStackScreenProps<DriverRoutes, 'DriverProfileEditHelp'>) {
  const { section, category } = route.params ?? {};
  return (
    <AccountEditScreenLayout title="Trợ giúp" onBack={() => navigation.goBack()}>
      {section === 'bank' ? (
        <BankAccountGuidance category={category} />
      ) : (
        <Text style={APP_TEXT.body}>
          {section === 'dossier'
            ? 'Giấy tờ không vừa biểu mẫu? Hãy liên hệ Hỗ trợ và nêu tên mục đang vướng. Không gửi kèm ảnh giấy tờ hoặc thông tin cá nhân qua email hỗ trợ.'
            : 'Liên hệ zuvo nếu bạn gặp khó khăn khi gửi yêu cầu hoặc nhận mã xác minh.'}
        </Text>
      )}
      <Button variant="text" title={contactEmail} onPress={writeMail} style={styles.mail} />
    </AccountEditScreenLayout>
  );
}

const writeMail = () => openUrl(`mailto:${contactEmail}`).catch(() => showAlert('', `Liên hệ zuvo\n${contactEmail}`));

const styles = StyleSheet.create({
  mail: { alignSelf: 'flex-start', maxWidth: '100%', marginTop: 12, paddingHorizontal: 0 },
});
