import { isDriverApp } from '@/core/config/appVariant';
import { lazyScreens } from '@/core/screen/lazyScreen';

/** The screens of this app for a signed-in user or for somebody who is not signed in. */
export function stackOf(signedIn: boolean) {
  if (signedIn) return isDriverApp() ? DriverStack : RiderStack;
  return isDriverApp() ? DriverAuthStack : RiderAuthStack;
}

const Missing = Object.assign(() => null, { preload: async () => {} });

// A phone's build contains only one role. The bundler leaves out the other role's screens only if the constant itself
// is compared beside the `import()`. The browser build contains both.

const RiderAuthStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'driver'
    ? lazyScreens(() => import('@/auth/RiderAuthStack')).RiderAuthStack
    : Missing;

const DriverAuthStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider'
    ? lazyScreens(() => import('@/auth/DriverAuthStack')).DriverAuthStack
    : Missing;

const RiderStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'driver' ? lazyScreens(() => import('./RiderStack')).RiderStack : Missing;

const DriverStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider' ? lazyScreens(() => import('./DriverStack')).DriverStack : Missing;
