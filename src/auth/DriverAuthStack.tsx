import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { DriverAuthRoutes } from '@/core/screen/routes';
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

const Stack = createNativeStackNavigator<DriverAuthRoutes>();

const screens = () => import('./screens');
// By itself: it brings the legal texts along, which no other screen here needs.
const DriverPrivacyConsentScreen = lazyScreen(() =>
  import('./driver/DriverPrivacyConsentScreen').then((screen) => screen.DriverPrivacyConsentScreen),
);
const DriverRegisterCategoryScreen = lazyScreen(() => screens().then((all) => all.DriverRegisterCategoryScreen));
const DriverApplyScreen = lazyScreen(() => screens().then((all) => all.DriverRegistrationRedirectScreen));
const DriverRegisterOtpScreen = lazyScreen(() => screens().then((all) => all.DriverRegisterOtpScreen));

/** What a driver sees who is not signed in. */
export function DriverAuthStack() {
  useLikelyScreens();
  return (
    <Stack.Navigator {...AUTH_STACK}>
      <Stack.Screen name="Login" component={LoginScreen} />
      <Stack.Screen name="RegistrationPhone" component={RegistrationPhoneScreen} options={registrationPhoneOptions} />
      <Stack.Screen name="RegistrationPhoneOtp" component={RegistrationPhoneOtpScreen} />
      <Stack.Screen name="PinLogin" component={PinLoginScreen} options={{ animation: 'slide_from_right' }} />
      <Stack.Screen name="DriverPrivacyConsent" component={DriverPrivacyConsentScreen} />
      <Stack.Screen name="Register" component={RegisterScreen} />
      <Stack.Screen name="DriverRegisterCategory" component={DriverRegisterCategoryScreen} />
      <Stack.Screen name="DriverApply" component={DriverApplyScreen} />
      <Stack.Screen name="DriverRegisterOtp" component={DriverRegisterOtpScreen} />
      <Stack.Screen name="ForgotPassword" component={ForgotPasswordScreen} />
    </Stack.Navigator>
  );
}
