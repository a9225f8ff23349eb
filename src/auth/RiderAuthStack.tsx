/*
 * Builds the rider's navigation before sign-in from the shared screens and the rider's own
 * application and code steps.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { RiderAuthRoutes } from '@/core/screen/routes';
import { needsPhone } from './needsPhone';
import { AUTH_STACK, SHARED_SCREENS, screens, useLikelyScreens } from './sharedScreens';

const { Navigator, Screen } = createNativeStackNavigator<RiderAuthRoutes>();

/** The screens for a rider who is not signed in. */
export function RiderAuthStack() {
  useLikelyScreens();
  // The shared screens are inserted as elements, because a navigator accepts only screens, groups
  // and fragments as direct children, not a component that wraps them.
  return (
    <Navigator {...AUTH_STACK}>
      {SHARED_SCREENS}
      <Screen name="RiderApply" component={screens.RiderApplyScreen} />
      <Screen name="RiderRegisterOtp" component={screens.RiderRegisterOtpScreen} layout={needsPhone} />
    </Navigator>
  );
}
