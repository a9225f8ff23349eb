import { registerRootComponent } from 'expo';
import { App } from '@/app/App';
import { restoring } from '@/app/startup/beforeScreens';
import { inTurns } from '@/platform/inTurns';

// The phone runs them without any screen. Only in the driver's build: see `app/navigation/lazyStacks.ts`.
if (process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider') {
  require('@/driver/position/travelTask');
  require('@/driver-ride/safety/proximityTask');
}

inTurns(
  () => restoring, // loaded by this, it asks for what the first screen waits for
  () => App,
  () => registerRootComponent(App),
);
