import { isDriverApp, type UserRole } from '@/core/config/appVariant';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { TripAudioCoordinator } from '@/driver-ride/safety/TripAudioCoordinator';
import { useRideAnnouncements } from '@/rides/live/useRideAnnouncements';
import { useRideStore } from '@/rides/store/rideStore';
import { useParcelWork } from './parcelWork';
import { useRideActivity } from './useRideActivity';

interface Props {
  authenticated: boolean;
  role: UserRole;
}

/** Runs what the current ride needs outside the screens: notification, announcements, recordings of route and sound. */
export function ActiveRideActivityCoordinator(props: Props) {
  return isDriverApp() ? <DriverRideCoordinator {...props} /> : <RiderRideCoordinator {...props} />;
}

function RiderRideCoordinator({ authenticated, role }: Props) {
  const activeRide = useRideStore((state) => state.activeRide);
  const isRider = authenticated && role === 'rider';
  const ride = isRider ? activeRide : null;
  useRideActivity('rider', ride, useParcelWork(isRider));
  useRideAnnouncements(ride);
  return <TripAudioCoordinator rides={[ride]} />;
}

// The rider's build must not contain this import: see `navigation/stacks.ts`.
const DriverRideCoordinator =
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider'
    ? lazyScreen(async () => (await import('./DriverRideCoordinator')).DriverRideCoordinator)
    : () => null;
