import { registerRootComponent } from 'expo';
import { App } from '@/app/App';
import { inTurns } from '@/platform/inTurns';

// The phone runs them without any screen. Only in the driver's build: see `app/navigation/lazyStacks.ts`.
if (process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider') {
  require('@/driver/position/travelTask');
  require('@/driver-ride/safety/proximityTask');
}

inTurns(
  () => App, // loaded by this, it asks at once for what the first screen waits for
  (root) => registerRootComponent(root),
);
