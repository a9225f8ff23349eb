/*
 * Builds the driver's navigation before sign-in: the screens shared with the rider's stack, then
 * the driver's registration steps. The code step is wrapped in `needsPhone`.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { DriverAuthRoutes } from '@/core/screen/routes';
import { needsPhone } from './needsPhone';
import { AUTH_STACK, SHARED_SCREENS, screens, useLikelyScreens } from './sharedScreens';

/**
 * Created outside the component, because a new navigator on each render would remount its screens
 * and lose their state.
 */
const { Navigator, Screen } = createNativeStackNavigator<DriverAuthRoutes>();

/** The screens for a driver who is not signed in. */
export function DriverAuthStack() {
  useLikelyScreens();
  return (
    <Navigator {...AUTH_STACK}>
      {SHARED_SCREENS}
      <Screen name="DriverPrivacyConsent" component={screens.DriverPrivacyConsentScreen} />
      <Screen name="DriverRegisterCategory" component={screens.DriverRegisterCategoryScreen} />
      <Screen name="DriverApply" component={screens.DriverRegistrationRedirectScreen} />
      <Screen name="DriverRegisterOtp" component={screens.DriverRegisterOtpScreen} layout={needsPhone} />
    </Navigator>
  );
}
