import { useAuthStore } from '@/core/session/authStore';
import { ActiveRideActivityCoordinator } from './ActiveRideActivityCoordinator';

/** What accompanies every screen, above it or unseen. Loaded once the first screen stands, which it must not delay. */
export function Companions() {
  const signedIn = useAuthStore((state) => state.token !== null);
  const role = useAuthStore((state) => state.role);

  return <ActiveRideActivityCoordinator authenticated={signedIn} role={role} />;
}
