import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { lazyScreens } from '@/core/screen/lazyScreen';
import type { DriverAuthRoutes } from '@/core/screen/routes';
import { needsPhone } from './needsPhone';
import { AUTH_STACK, SHARED_SCREENS, screens, useLikelyScreens } from './sharedScreens';

const { Navigator, Screen } = createNativeStackNavigator<DriverAuthRoutes>();

// By itself: it brings the legal texts along, which no other screen here needs.
const consent = lazyScreens(() => import('./driver/DriverPrivacyConsentScreen'));

/** What a driver sees who is not signed in. */
export function DriverAuthStack() {
  useLikelyScreens();
  return (
    <Navigator {...AUTH_STACK}>
      {SHARED_SCREENS}
      <Screen name="DriverPrivacyConsent" component={consent.DriverPrivacyConsentScreen} />
      <Screen name="DriverRegisterCategory" component={screens.DriverRegisterCategoryScreen} />
      <Screen name="DriverApply" component={screens.DriverRegistrationRedirectScreen} />
      <Screen name="DriverRegisterOtp" component={screens.DriverRegisterOtpScreen} layout={needsPhone} />
    </Navigator>
  );
}
