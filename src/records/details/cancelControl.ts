import type { UserRole } from '@/core/config/appVariant';
import type { Ride } from '@/rides/record/ride';
import { canDriverCancelRide, canRiderCancelRide } from '@/rides/record/rideStatus';

export interface CancelControl {
  label: 'Hủy lịch' | 'Huỷ chuyến';
  /** The screen of the running ride, from which the details were opened, cancels it. Else the reservation ends here. */
  handsBack: boolean;
}

interface Situation {
  role: UserRole;
  ride: Ride;
  /** The ride on the screen from which the details were opened, if that one is still there. */
  sourceRideId: string | null | undefined;
  /** What the driver's ride screen said when it opened the details. */
  cancellationAllowed?: boolean;
}

/** How the details of a ride offer to cancel it; null: not at all. */
export function cancelControl({ role, ride, sourceRideId, cancellationAllowed }: Situation): CancelControl | null {
  const isAllowed =
    role === 'rider' ? canRiderCancelRide(ride) : cancellationAllowed === true && canDriverCancelRide(ride);
  const handsBack = sourceRideId === ride.id && isAllowed;
  const isReservation =
    role === 'rider' && Boolean(ride.scheduledAt) && ['RESERVED', 'SEARCHING'].includes(ride.status);
  if (!handsBack && !isReservation) return null;
  return { label: isReservation ? 'Hủy lịch' : 'Huỷ chuyến', handsBack };
}
