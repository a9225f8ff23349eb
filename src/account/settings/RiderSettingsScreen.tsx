import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { ScrollView } from 'react-native';
import { appVersionLabel } from '@/core/config/appVariant';
import type { RiderRoutes } from '@/core/screen/routes';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { hasRequiredRiderDocumentReviewWarning } from '../review/riderReviewRules';
import { useRiderReview } from '../review/useRiderReview';
import { AccountSettingsPanel } from './AccountSettingsPanel';

export function RiderSettingsScreen() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const { view } = useRiderReview();
  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={SCREEN_CONTENT_STYLE}>
      <AccountSettingsPanel
        role="rider"
        versionLabel={appVersionLabel()}
        registrationReviewWarning={hasRequiredRiderDocumentReviewWarning(view)}
        onRegistration={() => navigation.navigate('RiderRegistration')}
        onGeneralSettings={() => navigation.navigate('RiderGeneralSettings')}
      />
    </ScrollView>
  );
}
