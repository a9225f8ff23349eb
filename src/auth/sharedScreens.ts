import { useEffect } from 'react';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreens } from '@/core/screen/lazyScreen';
import { afterInteractions, transitionListeners } from '@/platform/interactions';
import { guardedScreen } from '@/ui/controls/FailedPage';
import { PAGE_BACKGROUND } from '@/ui/theme/tokens';

// What stands in both sign-in stacks.

export const AUTH_STACK = {
  initialRouteName: 'Login',
  screenOptions: { headerShown: false, contentStyle: { backgroundColor: PAGE_BACKGROUND } },
  screenListeners: transitionListeners,
  screenLayout: guardedScreen,
} as const;

/** The screens that are loaded on their first visit. */
export const screens = lazyScreens(() => import('./screens'));

export { LoginScreen } from './entry/LoginScreen'; // the first screen of both comes with them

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
export const registrationPhoneOptions = ({ route }: { route: { params?: { resume?: boolean } } }) =>
  ({ animationTypeForReplace: route.params?.resume ? 'pop' : 'push' }) as const;
