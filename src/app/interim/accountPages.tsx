// Loaded by the navigators alone, when one of these pages is opened.
import { StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { AccountMatters } from './AccountMatters';

export { GeneralSettingsPage } from './GeneralSettingsPage';

/** The rider's account tab. */
export function RiderAccountPage() {
  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={styles.page}>
      <AccountMatters />
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
