import { openExternalMaps } from '@/maps/routing/externalMaps';
import { setRideNavigationMode, useRideNavigationChoice } from '@/maps/routing/rideNavigationChoice';
import { appState, onAppState } from '@/platform/appState';
import type { Ride } from '@/rides/record/ride';
import type { OpenedRide } from '../screen/openedRide';
import { isBikeRide, rideTarget } from './rideRoutes';

/** Whether the hand-off in progress may still open the other app. */
let mayOpenNow = () => false;

/** Opens the way to the next point in the phone's own maps app, unless the ride has changed in the meantime. */
export async function openGoogleMaps(opened: OpenedRide): Promise<void> {
  const { ride } = opened.get();
  if (!ride || appState() !== 'active' || mayOpenNow()) return;
  const { at } = rideTarget(ride);
  const { choice } = useRideNavigationChoice.getState();
  const trip = tripOf(ride);
  const isSameTrip = () =>
    opened.isCurrentRideRoute() &&
    tripOf(opened.get().ride) === trip &&
    useRideNavigationChoice.getState().choice === choice;

  let wasAway = false;
  const stopListening = onAppState((state) => {
    if (state !== 'active') wasAway = true;
  });
  const mayOpen = () => !wasAway && isSameTrip();
  mayOpenNow = mayOpen;
  try {
    const options = { vehicleMode: isBikeRide(ride) ? 'motorcycle' : 'car', confirm: false } as const;
    const isOpened = await openExternalMaps(at.lat, at.lng, options, mayOpen);
    if (isOpened && choice?.rideId === ride.id && isSameTrip()) setRideNavigationMode(ride.id, 'overview');
  } finally {
    stopListening();
    if (mayOpenNow === mayOpen) mayOpenNow = () => false;
  }
}

const tripOf = (ride: Ride | null) => ride && `${ride.status}:${ride.driverId}:${rideTarget(ride).key}`;
