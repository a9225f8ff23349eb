import { openExternalMaps } from '@/maps/routing/externalMaps';
import { setRideNavigationMode, useRideNavigationChoice } from '@/maps/routing/rideNavigationChoice';
import { appState, onAppState } from '@/platform/appState';
import type { Ride } from '@/rides/record/ride';
import type { OpenedRide } from '../screen/openedRide';
import { isBikeRide, rideTarget } from './rideRoutes';

/** The one that is under way tells whether it may still open the other app. */
let mayOpenNow = () => false;

/** Leaves the way to the next point to the phone's own maps app. Nothing opens for a ride that has changed meanwhile. */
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
