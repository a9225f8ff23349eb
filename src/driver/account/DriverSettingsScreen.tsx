import { type NavigationProp, StackActions, useNavigation } from '@react-navigation/native';
import { ScrollView } from 'react-native';
import { AccountSettingsPanel } from '@/account/settings/AccountSettingsPanel';
import { appVersionLabel } from '@/core/config/appVariant';
import type { DriverRoutes } from '@/core/screen/routes';
import { useDriverOnboarding } from '@/dossier/data/useDriverOnboarding';
import { hasDriverRegistrationWarning } from '@/dossier/rules/registrationWarning';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';

const DOSSIER = { section: 'private', detail: 'verification' } as const;

export function DriverSettingsScreen() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const { view } = useDriverOnboarding();
  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={SCREEN_CONTENT_STYLE}>
      <AccountSettingsPanel
        role="driver"
        versionLabel={appVersionLabel()}
        registrationReviewWarning={hasDriverRegistrationWarning(view)}
        onRegistration={() => navigation.dispatch(StackActions.push('DriverAccountSection', DOSSIER))}
        onGeneralSettings={() => navigation.navigate('DriverGeneralSettings')}
      />
    </ScrollView>
  );
}
