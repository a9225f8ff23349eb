// Loaded by the navigators alone, when one of these pages is opened.
import { useNavigation } from '@react-navigation/native';
import { StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { AccountMatters } from './AccountMatters';

export { GeneralSettingsPage } from './GeneralSettingsPage';

/** The rider's account tab. */
export function RiderAccountPage() {
  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={styles.page}>
      <AccountMatters rows={<InviteFriends />} />
    </SafeAreaView>
  );
}

function InviteFriends() {
  const navigation = useNavigation();
  return (
    <AccountNavigationRow
      icon="gift-outline"
      title="Giới thiệu bạn bè"
      onPress={() => navigation.navigate('RiderReferralWallet')}
    />
  );
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
