import { isDriverApp } from '@/core/config/appVariant';
import { lazyScreen } from '@/core/screen/lazyScreen';

const Missing = Object.assign(() => null, { preload: async () => {} });

// A phone's build holds one role. Only when the constant itself is compared beside the `import()` do the other role's
// screens drop out of it. The browser build holds both.

const RiderAuthStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'driver'
    ? lazyScreen(() => import('@/auth/RiderAuthStack').then((stack) => stack.RiderAuthStack))
    : Missing;

const DriverAuthStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider'
    ? lazyScreen(() => import('@/auth/DriverAuthStack').then((stack) => stack.DriverAuthStack))
    : Missing;

const RiderStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'driver'
    ? lazyScreen(() => import('./RiderStack').then((stack) => stack.RiderStack))
    : Missing;

const DriverStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider'
    ? lazyScreen(() => import('./DriverStack').then((stack) => stack.DriverStack))
    : Missing;

/** The screens of this app for somebody signed in, or for anybody else. */
export function stackOf(signedIn: boolean) {
  if (signedIn) return isDriverApp() ? DriverStack : RiderStack;
  return isDriverApp() ? DriverAuthStack : RiderAuthStack;
}
