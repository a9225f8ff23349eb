import { answerStatus } from '@/core/api/apiErrors';
import { sendConfirmed } from '@/core/api/sendConfirmed';
import { resolveWithin } from '@/platform/resolveWithin';
import type { Ride, RideStatus } from '../record/ride';
import { accept, acceptOffer } from './driverRideOperations';
import { getRide } from './sharedRideOperations';

const CONFIRMED_WITHIN_MS = 4_000; // short, because other offers wait for the result

/** If the ride has this driver and one of these states, they did get it, even if it has ended since. */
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
 * Sends the acceptance once. If the outcome is unknown or the server answers 409, the ride is read to see which driver
 * has it. `isCurrent` is true as long as the driver who pressed is signed in.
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
