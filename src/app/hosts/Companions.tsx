import { isDeliveryTestApp } from '@/core/config/appVariant';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { useAuthStore } from '@/core/session/authStore';
import { DeliveryCoordinator } from '@/delivery/store/DeliveryCoordinator';
import { useAccountPreferences } from '@/notifications/preferences/useAccountPreferences';
import { AlertHost } from '@/platform/AlertHost';
import { GuardedHosts } from '@/ui/controls/ErrorBoundary';
import { useSocketBinding } from '../startup/useSocketBinding';
import { ActiveRideActivityCoordinator } from './ActiveRideActivityCoordinator';

const VoiceCallOverlay = lazyScreen(async () => (await import('@/chat/calls/VoiceCallOverlay')).VoiceCallOverlay);

/**
 * What runs beside all screens: effects that draw nothing, and views above the screens, the last one on top. It is
 * loaded after the first screen is ready, so that it does not delay that screen.
 */
export function Companions() {
  const signedIn = useAuthStore((state) => state.token !== null);
  const role = useAuthStore((state) => state.role);
  useSocketBinding();
  useAccountPreferences();

  return (
    <GuardedHosts>
      <ActiveRideActivityCoordinator authenticated={signedIn} role={role} />
      {isDeliveryTestApp() && <DeliveryCoordinator />}
      {signedIn && <VoiceCallOverlay />}
      <AlertHost />
    </GuardedHosts>
  );
}
