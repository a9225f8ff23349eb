import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { RiderAuthRoutes } from '@/core/screen/routes';
import {
  AUTH_STACK,
  ForgotPasswordScreen,
  LoginScreen,
  PinLoginScreen,
  RegisterScreen,
  RegistrationPhoneOtpScreen,
  RegistrationPhoneScreen,
  registrationPhoneOptions,
  useLikelyScreens,
} from './sharedScreens';

const Stack = createNativeStackNavigator<RiderAuthRoutes>();

const RiderApplyScreen = lazyScreen(() => import('./screens').then((all) => all.RiderApplyScreen));
const RiderRegisterOtpScreen = lazyScreen(() => import('./screens').then((all) => all.RiderRegisterOtpScreen));

/** What a rider sees who is not signed in. */
export function RiderAuthStack() {
  useLikelyScreens();
  return (
    <Stack.Navigator {...AUTH_STACK}>
      <Stack.Screen name="Login" component={LoginScreen} />
      <Stack.Screen name="RegistrationPhone" component={RegistrationPhoneScreen} options={registrationPhoneOptions} />
      <Stack.Screen name="RegistrationPhoneOtp" component={RegistrationPhoneOtpScreen} />
      <Stack.Screen name="PinLogin" component={PinLoginScreen} options={{ animation: 'slide_from_right' }} />
      <Stack.Screen name="Register" component={RegisterScreen} />
      <Stack.Screen name="RiderApply" component={RiderApplyScreen} />
      <Stack.Screen name="RiderRegisterOtp" component={RiderRegisterOtpScreen} />
      <Stack.Screen name="ForgotPassword" component={ForgotPasswordScreen} />
    </Stack.Navigator>
  );
}
