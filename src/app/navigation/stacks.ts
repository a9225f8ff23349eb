import type { UserRole } from '@/core/config/appVariant';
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

export function stackOf(signedIn: boolean, role: UserRole) {
  if (signedIn) return role === 'driver' ? DriverStack : RiderStack;
  return role === 'driver' ? DriverAuthStack : RiderAuthStack;
}
