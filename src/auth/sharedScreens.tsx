import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreens } from '@/core/screen/lazyScreen';
import type { SharedAuthRoutes } from '@/core/screen/routes';
import { afterInteractions, transitionListeners } from '@/platform/interactions';
import { guardedScreen } from '@/ui/controls/guardedScreen';
import { PAGE_BACKGROUND } from '@/ui/theme/tokens';
import { LoginScreen } from './entry/LoginScreen';
import { needsPhone } from './needsPhone';

// The screens that are in both sign-in stacks.

const { Group, Screen } = createNativeStackNavigator<SharedAuthRoutes>();

export const AUTH_STACK = {
  initialRouteName: 'Login',
  screenOptions: { headerShown: false, contentStyle: { backgroundColor: PAGE_BACKGROUND } },
  screenListeners: transitionListeners,
  screenLayout: guardedScreen,
} as const;

/** The screens that are loaded on their first visit. */
export const screens = lazyScreens(() => import('./screens'));

/** Loads the screens that may come next while the user still types the number. */
export function useLikelyScreens(): void {
  useEffect(
    () =>
      afterInteractions(async () => {
        await afterStartup();
        const { PinLoginScreen, ForgotPasswordScreen, RegistrationPhoneOtpScreen } = screens;
        for (const screen of [PinLoginScreen, ForgotPasswordScreen, RegistrationPhoneOtpScreen]) void screen.preload();
      }),
    [],
  );
}

/** The phone entry slides back in when somebody returns to it to correct the number. */
const registrationPhoneOptions = ({ route }: { route: { params?: { resume?: boolean } } }) =>
  ({ animationTypeForReplace: route.params?.resume ? 'pop' : 'push' }) as const;

export const SHARED_SCREENS = (
  <Group>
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
    <Screen name="ForgotPassword" component={screens.ForgotPasswordScreen} layout={needsPhone} />
  </Group>
);
