/*
 * Chooses the account page from the route's `section` and `detail`, and falls back to the private
 * data.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import type { DriverRoutes } from '@/core/screen/routes';
import { DriverRegistrationScreen } from '@/dossier/review/DriverRegistrationScreen';
import { DriverServicesScreen } from '../panels/DriverServicesScreen';
import { DriverAccountRedirect } from './DriverAccountRedirect';
import { DriverPrivateInfoScreen } from './DriverPrivateInfoScreen';
import { DriverSettingsScreen } from './DriverSettingsScreen';

/** The pages of the driver's account, under one route. */
export function DriverAccountSectionScreen({ route }: NativeStackScreenProps<DriverRoutes, 'DriverAccountSection'>) {
  const { section, detail } = route.params ?? {};
  // The section is tested before the detail: `settings` with `legal` still opens the settings.
  // `private`, an unknown value or no params at all match no test and reach the last line.
  if (section === 'settings') return <DriverSettingsScreen />;
  if (section === 'services') return <DriverServicesScreen />;
  if (detail === 'verification') return <DriverRegistrationScreen route={route} />;
  if (detail === 'legal') return <DriverAccountRedirect target="legal" />;
  return <DriverPrivateInfoScreen />;
}
