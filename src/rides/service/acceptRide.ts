import { answerStatus } from '@/core/api/apiErrors';
import { sendConfirmed } from '@/core/api/sendConfirmed';
import { resolveWithin } from '@/platform/resolveWithin';
import type { Ride, RideStatus } from '../record/ride';
import { accept, acceptOffer } from './driverRideOperations';
import { getRide } from './sharedRideOperations';

const CONFIRMED_WITHIN_MS = 4_000; // other offers wait meanwhile

/** A ride that names the driver and is in one of these states was given to them, however it went on. */
const TAKEN_STATUSES: RideStatus[] = [
  'RESERVED',
  'ACCEPTED',
  'ARRIVED',
  'ON_RIDE',
  'ARRIVED_DROPOFF',
  'COMPLETED',
  'CANCELLED',
];

/**
 * Accepts once. When the outcome is unknown, or the server speaks of a conflict, the ride is read and tells whose it
 * is. `isCurrent` stays true while the driver who pressed is still signed in.
 */
export function acceptAndConfirm(
  rideId: string,
  offerId: string | null | undefined,
  driverId: string,
  isCurrent: () => boolean,
): Promise<Ride> {
  return sendConfirmed(() => (offerId ? acceptOffer(offerId) : accept(rideId)), {
    async lookUp() {
      const ride = await resolveWithin(getRide(rideId), CONFIRMED_WITHIN_MS, null);
      if (ride?.id !== rideId || isStillOpen(ride)) return null;
      return ride.driverId === driverId && TAKEN_STATUSES.includes(ride.status) ? ride : 'notDone';
    },
    unconfirmedText: 'Chưa xác nhận được kết quả nhận chuyến. Vui lòng kiểm tra lại.',
    mayBeDone: (refusal) => answerStatus(refusal) === 409,
    isCurrent,
  });
}

function isStillOpen({ status, driverId, activityStatus }: Ride): boolean {
  if (status === 'SEARCHING') return true;
  return status === 'RESERVED' && !driverId && (!activityStatus || activityStatus === 'SCHEDULED');
}
