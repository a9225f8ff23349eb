import { isDriverApp } from '@/core/config/appVariant';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { useAuthStore } from '@/core/session/authStore';
import { useAccountPreferences } from '@/notifications/preferences/useAccountPreferences';
import { AlertHost } from '@/platform/AlertHost';
import { GuardedHosts } from '@/ui/controls/ErrorBoundary';
import { useSocketBinding } from '../startup/useSocketBinding';
import { ActiveRideActivityCoordinator } from './ActiveRideActivityCoordinator';

// Not in the rider's build: see `navigation/stacks.ts`.
const DriverRideScreenAwake =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider'
    ? lazyScreen(async () => (await import('@/driver-ride/safety/DriverRideScreenAwake')).DriverRideScreenAwake)
    : () => null;
const VoiceCallOverlay = lazyScreen(async () => (await import('@/chat/calls/VoiceCallOverlay')).VoiceCallOverlay);

/**
 * What accompanies every screen: effects without a view, and views above all else, the last one on top. Loaded once the
 * first screen stands, which it must not delay.
 */
export function Companions() {
  const signedIn = useAuthStore((state) => state.token !== null);
  const role = useAuthStore((state) => state.role);
  const driverId = useAuthStore((state) => (state.role === 'driver' ? state.profile?.id : undefined));
  useSocketBinding();
  useAccountPreferences();

  return (
    <GuardedHosts>
      <ActiveRideActivityCoordinator authenticated={signedIn} role={role} />
      {isDriverApp() && <DriverRideScreenAwake authenticated={signedIn} driverId={driverId} />}
      {signedIn && <VoiceCallOverlay />}
      <AlertHost />
    </GuardedHosts>
  );
}
