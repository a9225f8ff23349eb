import type { UserRole } from '@/core/config/appVariant';
import type { Ride } from '@/rides/record/ride';
import { canDriverCancelRide, canRiderCancelRide } from '@/rides/record/rideStatus';

export interface CancelControl {
  label: 'Hủy lịch' | 'Huỷ chuyến';
  /** True: return to the screen of the running ride, which cancels it. False: cancel the reservation on this page. */
  returnsToRide: boolean;
}

interface Situation {
  role: UserRole;
  ride: Ride;
  /** The ride on the screen from which the details were opened, if that screen still exists. */
  sourceRideId: string | null | undefined;
  /** What the driver's ride screen passed when it opened the details. */
  cancellationAllowed?: boolean;
}

/** The button that cancels a ride from its details. Null if it cannot be cancelled there. */
export function cancelControl({ role, ride, sourceRideId, cancellationAllowed }: Situation): CancelControl | null {
  const isAllowed =
    role === 'rider' ? canRiderCancelRide(ride) : cancellationAllowed === true && canDriverCancelRide(ride);
  const returnsToRide = sourceRideId === ride.id && isAllowed;
  const isReservation =
    role === 'rider' && Boolean(ride.scheduledAt) && ['RESERVED', 'SEARCHING'].includes(ride.status);
  if (!returnsToRide && !isReservation) return null;
  return { label: isReservation ? 'Hủy lịch' : 'Huỷ chuyến', returnsToRide };
}
