import { registerRootComponent } from 'expo';
import { App } from '@/app/App';

// Android runs these background tasks without any screen. Only the driver's build has them: `app/navigation/stacks.ts`.
if (process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider') {
  require('@/driver/position/travelTask');
  require('@/driver-ride/safety/proximityTask');
}

registerRootComponent(App);
