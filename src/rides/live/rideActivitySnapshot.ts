/*
 * Builds the snapshot of a ride that the phone displays outside the app. The texts for the role
 * come first, and a status without texts ends the build with null. Otherwise the status sets the
 * coarse progress, and recorded movement adds the finer progress within a leg. Nothing is stored
 * here, so the same input gives the same snapshot.
 */
import { shortLocation } from '@/core/text/format';
import type { RideActivitySnapshot } from '@/platform/rideActivity';
import type { Ride, RideStatus } from '../record/ride';
import { currentRideDestinationAddress } from '../record/rideStops';
import { categoryFromVehicleKey } from '../vehicles/vehicleKeys';
import { resolveRideVehicleLabel } from '../vehicles/vehicleLabels';
import type { RideMovement } from './rideMovement';

/** What the phone shows of a ride or parcel under way, outside the app. */
export type ActiveRideActivitySnapshot = RideActivitySnapshot;

type Texts = Pick<ActiveRideActivitySnapshot, 'title' | 'subtitle' | 'detail'>;

/**
 * The position in this list is the progress, so the order matters. A status that has texts must be
 * listed too, or indexOf would give -1.
 */
const STEPS: readonly RideStatus[] = ['SEARCHING', 'ACCEPTED', 'ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF'];

/** Null if the ride is not under way. For a driver, that begins when they accept it. */
export function buildActiveRideActivitySnapshot(
  ride: Ride | null,
  role: 'rider' | 'driver',
  movement: RideMovement | null,
): ActiveRideActivitySnapshot | null {
  // A null ride stays null here, so the next check covers both a missing ride and missing texts.
  const texts = ride && (role === 'rider' ? riderTexts(ride) : driverTexts(ride));
  if (!texts) return null;

  // Movement recorded for another ride or an earlier status must not show: a sample from ACCEPTED
  // no longer counts once the ride is ON_RIDE.
  const isPresentLeg = movement?.rideId === ride.id && movement.status === ride.status && movement.hasMoved;
  // Spreading false adds no keys, so without present movement its three fields are absent. A
  // category stored with the price takes precedence over one derived from the vehicle type.
  return {
    rideId: ride.id,
    role,
    status: ride.status,
    progress: STEPS.indexOf(ride.status),
    progressMax: STEPS.length - 1,
    vehicleKind: ride.pricingSnapshot?.vehicleSnapshot?.category ?? categoryFromVehicleKey(ride.vehicleType),
    ...(isPresentLeg && {
      movementProgress: movement.progress,
      remainingDistanceKm: movement.remainingDistanceKm,
      showsMovement: true,
    }),
    ...texts,
  };
}

export function riderTexts(ride: Ride): Texts | null {
  // Blank parts are left out with their bullet: a name of ' ' leaves only the plate. If both are
  // missing the result is '', and the cases below use a general sentence.
  const driver = [ride.driver?.name?.trim(), ride.driver?.licensePlate?.trim()].filter(Boolean).join(' • ');
  const pickup = shortLocation(ride.pickupAddress);
  switch (ride.status) {
    case 'SEARCHING':
      return { title: 'Đang tìm tài xế', subtitle: resolveRideVehicleLabel(ride), detail: pickup };
    case 'ACCEPTED':
      return { title: 'Tài xế đang đến đón', subtitle: driver || 'Đã có tài xế nhận chuyến', detail: pickup };
    case 'ARRIVED':
      return { title: 'Tài xế đã đến điểm đón', subtitle: driver || 'Vui lòng gặp tài xế', detail: pickup };
    // The destination of the moment can be the stop on the way, unlike at ARRIVED_DROPOFF, which
    // names the final address.
    case 'ON_RIDE':
      return {
        title: 'Chuyến đi đang diễn ra',
        subtitle: driver || 'zuvo đang đồng hành cùng bạn',
        detail: shortLocation(currentRideDestinationAddress(ride)),
      };
    case 'ARRIVED_DROPOFF':
      return {
        title: 'Đã đến điểm trả khách',
        subtitle: 'Chuyến đi sắp hoàn tất',
        detail: shortLocation(ride.dropoffAddress),
      };
    // Reached by RESERVED, COMPLETED and CANCELLED.
    default:
      return null;
  }
}

/**
 * SEARCHING has no case here, so a driver gets no snapshot before accepting.
 */
function driverTexts(ride: Ride): Texts | null {
  const subtitle = ride.rider?.name?.trim() || 'Khách hàng';
  switch (ride.status) {
    case 'ACCEPTED':
      return { title: 'Đang đến đón khách', subtitle, detail: shortLocation(ride.pickupAddress) };
    case 'ARRIVED':
      return { title: 'Chờ chở khách', subtitle, detail: shortLocation(ride.pickupAddress) };
    case 'ON_RIDE':
      return { title: 'Đang chở khách', subtitle, detail: shortLocation(currentRideDestinationAddress(ride)) };
    case 'ARRIVED_DROPOFF':
      return { title: 'Đã đến điểm trả khách', subtitle, detail: shortLocation(ride.dropoffAddress) };
    default:
      return null;
  }
}
