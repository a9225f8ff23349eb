import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { RiderAuthRoutes } from '@/core/screen/routes';
import { needsPhone } from './needsPhone';
import { AUTH_STACK, LoginScreen, registrationPhoneOptions, screens, useLikelyScreens } from './sharedScreens';

const { Navigator, Screen } = createNativeStackNavigator<RiderAuthRoutes>();

/** What a rider sees who is not signed in. */
export function RiderAuthStack() {
  useLikelyScreens();
  return (
    <Navigator {...AUTH_STACK}>
      <Screen name="Login" component={LoginScreen} />
      <Screen name="RegistrationPhone" component={screens.RegistrationPhoneScreen} options={registrationPhoneOptions} />
      <Screen name="RegistrationPhoneOtp" component={screens.RegistrationPhoneOtpScreen} layout={needsPhone} />
      <Screen
        name="PinLogin"
        component={screens.PinLoginScreen}
        layout={needsPhone}
        options={{ animation: 'slide_from_right' }}
      />
      <Screen name="Register" component={screens.RegisterScreen} layout={needsPhone} />
      <Screen name="RiderApply" component={screens.RiderApplyScreen} />
      <Screen name="RiderRegisterOtp" component={screens.RiderRegisterOtpScreen} layout={needsPhone} />
      <Screen name="ForgotPassword" component={screens.ForgotPasswordScreen} layout={needsPhone} />
    </Navigator>
  );
}
