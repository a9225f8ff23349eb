import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { ScrollView, StyleSheet } from 'react-native';
import { PrivateProfileLoadError } from '@/account/review/PrivateProfileLoadError';
import type { DriverRoutes } from '@/core/screen/routes';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { DriverFunctionMenu } from './DriverFunctionMenu';
import { useDriverFunctions } from './useDriverFunctions';

/** The driver's tools. */
export function DriverFunctionsScreen() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const functions = useDriverFunctions();
  const { driver, loading, failed, refresh } = functions;
  return (
    <ScrollView contentContainerStyle={styles.content}>
      {failed && <PrivateProfileLoadError loading={loading} onRetry={refresh} />}
      <DriverFunctionMenu
        online={driver?.isOnline ?? undefined}
        destinationActive={functions.destinationActive}
        destinationBusy={functions.destinationBusy}
        destinationDisabled={functions.destinationDisabled}
        onServices={() => navigation.navigate('DriverAccountSection', { section: 'services' })}
        onDestination={functions.openDestination}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({ content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.lg } });
