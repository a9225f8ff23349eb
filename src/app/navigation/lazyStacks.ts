import { lazyScreens } from '@/core/screen/lazyScreen';

const Missing = Object.assign(() => null, { preload: async () => {} });

// A phone's build holds one role. Only when the constant itself is compared beside the `import()` do the other role's
// screens drop out of it. The browser build holds both.

export const RiderAuthStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'driver'
    ? lazyScreens(() => import('@/auth/RiderAuthStack')).RiderAuthStack
    : Missing;

export const DriverAuthStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider'
    ? lazyScreens(() => import('@/auth/DriverAuthStack')).DriverAuthStack
    : Missing;

export const RiderStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'driver' ? lazyScreens(() => import('./RiderStack')).RiderStack : Missing;

export const DriverStack =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider' ? lazyScreens(() => import('./DriverStack')).DriverStack : Missing;
