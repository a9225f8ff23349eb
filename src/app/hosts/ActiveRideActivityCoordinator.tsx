import { isDriverApp, type UserRole } from '@/core/config/appVariant';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { useRideStore } from '@/rides/store/rideStore';
import { useRideActivity } from './useRideActivity';

interface Props {
  /** Whether somebody is signed in. */
  authenticated: boolean;
  role: UserRole;
}

/** Does outside the app what the ride under way asks for: the phone shows it, and records a driver's trip. Draws nothing. */
export function ActiveRideActivityCoordinator(props: Props) {
  return isDriverApp() ? <DriverRideCoordinator {...props} /> : <RiderRideCoordinator {...props} />;
}

function RiderRideCoordinator({ authenticated, role }: Props) {
  const ride = useRideStore((state) => state.activeRide);
  useRideActivity('rider', authenticated && role === 'rider' ? ride : null);
  return null;
}

// Not in the rider's build: see `navigation/stacks.ts`.
const DriverRideCoordinator =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider'
    ? lazyScreen(async () => (await import('./DriverRideCoordinator')).DriverRideCoordinator)
    : () => null;
