import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import type { PlacePoint, Ride } from '../record/ride';
import { intermediateAddress } from '../record/rideStops';
import { minScheduleAt } from '../schedule/schedulePolicy';
import { useBookingStore } from './bookingDraft';

/** Copies the ride into the booking draft. Fields that a ride does not have stay as they are. */
function syncBookingFromRide(ride: Ride): void {
  useBookingStore.setState({
    pickup: { lat: ride.pickupLat, lng: ride.pickupLng, address: ride.pickupAddress },
    dropoff: { lat: ride.dropoffLat, lng: ride.dropoffLng, address: ride.dropoffAddress },
    intermediateDestination: intermediatePlace(ride),
    vehicleType: ride.vehicleType,
    paymentMethod: ride.paymentMethod && ride.paymentMethod !== 'WALLET' ? ride.paymentMethod : 'CASH',
    scheduledAt: ride.scheduledAt ? new Date(ride.scheduledAt) : null,
    riderNote: ride.riderNote ?? '',
    preferredFuelType: ride.preferredFuelType ?? null,
  });
}

function intermediatePlace(ride: Ride): PlacePoint | null {
  const { intermediateDestinationLat: lat, intermediateDestinationLng: lng } = ride;
  if (lat == null || lng == null) return null;
  return { lat, lng, address: intermediateAddress(ride) || `${lat.toFixed(6)}, ${lng.toFixed(6)}` };
}

/**
 * Prepares the booking form for another search for the same ride. If its pickup time is too soon by now, the ride is
 * for now.
 */
export function draftSearchAgain(ride: Ride): void {
  const { pickup, dropoff, reset } = useBookingStore.getState();
  const isOfThisTrip =
    isAt(pickup, { lat: ride.pickupLat, lng: ride.pickupLng }) &&
    isAt(dropoff, { lat: ride.dropoffLat, lng: ride.dropoffLng });
  if (!isOfThisTrip) reset(); // removes the passengers and codes of another booking

  syncBookingFromRide(ride);
  const { scheduledAt, settleVehicle, setScheduledAt } = useBookingStore.getState();
  settleVehicle(ride.vehicleType);
  if (scheduledAt && scheduledAt < minScheduleAt()) setScheduledAt(null);
}

const isAt = (place: PlacePoint | null, point: LatLng) => place !== null && distanceMeters(place, point) <= 1;
