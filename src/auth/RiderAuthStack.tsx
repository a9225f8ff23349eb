import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { RiderAuthRoutes } from '@/core/screen/routes';
import { AUTH_STACK, LoginScreen, registrationPhoneOptions, screens, useLikelyScreens } from './sharedScreens';

const { Navigator, Screen } = createNativeStackNavigator<RiderAuthRoutes>();

/** What a rider sees who is not signed in. */
export function RiderAuthStack() {
  useLikelyScreens();
  return (
    <Navigator {...AUTH_STACK}>
      <Screen name="Login" component={LoginScreen} />
      <Screen name="RegistrationPhone" component={screens.RegistrationPhoneScreen} options={registrationPhoneOptions} />
      <Screen name="RegistrationPhoneOtp" component={screens.RegistrationPhoneOtpScreen} />
      <Screen name="PinLogin" component={screens.PinLoginScreen} options={{ animation: 'slide_from_right' }} />
      <Screen name="Register" component={screens.RegisterScreen} />
      <Screen name="RiderApply" component={screens.RiderApplyScreen} />
      <Screen name="RiderRegisterOtp" component={screens.RiderRegisterOtpScreen} />
      <Screen name="ForgotPassword" component={screens.ForgotPasswordScreen} />
    </Navigator>
  );
}
