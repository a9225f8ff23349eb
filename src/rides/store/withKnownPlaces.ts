import { hasPlaces } from '../record/readRide';
import type { Ride } from '../record/ride';

/** A newer record of the ride at hand. When it is over and came without its places, the map keeps showing the known ones. */
export function withKnownPlaces(ride: Ride, known: Ride): Ride {
  if (hasPlaces(ride)) return ride;
  const { pickupLat, pickupLng, dropoffLat, dropoffLng } = known;
  return { ...ride, pickupLat, pickupLng, dropoffLat, dropoffLng };
}
