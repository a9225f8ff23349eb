import { registerRootComponent } from 'expo';
import { App } from '@/app/App';

// The phone runs them without any screen. Only in the driver's build: see `app/navigation/stacks.ts`.
if (process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider') {
  require('@/driver/position/travelTask');
  require('@/driver-ride/safety/proximityTask');
}

registerRootComponent(App);
