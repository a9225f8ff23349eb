// Loaded by the navigators alone, when one of these pages is opened.
import { useNavigation } from '@react-navigation/native';
import { StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AccountSignOutAction } from '@/account/settings/AccountSignOutAction';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { AccountMatters } from './AccountMatters';

/** The rider's account tab. */
export function RiderAccountPage() {
  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={styles.page}>
      <AccountMatters rows={<Rows />}>
        <AccountSignOutAction role="rider" presentation="link" />
      </AccountMatters>
    </SafeAreaView>
  );
}

function Rows() {
  const navigation = useNavigation();
  return (
    <>
      <AccountNavigationRow
        icon="call-outline"
        title="Số điện thoại"
        onPress={() => navigation.navigate('RiderContactEdit', { field: 'phone' })}
      />
      <AccountNavigationRow
        icon="mail-outline"
        title="Gmail"
        onPress={() => navigation.navigate('RiderContactEdit', { field: 'email' })}
      />
      <AccountNavigationRow
        icon="gift-outline"
        title="Giới thiệu bạn bè"
        onPress={() => navigation.navigate('RiderReferralWallet')}
      />
      <AccountNavigationRow
        last
        icon="settings-outline"
        title="Cài đặt"
        onPress={() => navigation.navigate('RiderSettings')}
      />
    </>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
