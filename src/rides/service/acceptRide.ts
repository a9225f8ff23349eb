import { answerStatus } from '@/core/api/apiErrors';
import { resolveWithin } from '@/platform/resolveWithin';
import type { Ride, RideStatus } from '../record/ride';
import { accept, acceptOffer } from './driverRideOperations';
import { isUncertainWrite } from './rideTransition';
import { getRide } from './sharedRideOperations';

/** The driver pressed accept, and nobody can say whether the ride is theirs. */
export class RideAcceptanceUnconfirmed extends Error {
  constructor() {
    super('Chưa xác nhận được kết quả nhận chuyến. Vui lòng kiểm tra lại.');
  }
}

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
export async function acceptAndConfirm(
  rideId: string,
  offerId: string | null | undefined,
  driverId: string,
  isCurrent: () => boolean,
): Promise<Ride> {
  try {
    return offerId ? await acceptOffer(offerId) : await accept(rideId);
  } catch (failure) {
    const uncertain = isUncertainWrite(failure);
    if (!isCurrent() || !(uncertain || answerStatus(failure) === 409)) throw failure;

    const answer = await resolveWithin(getRide(rideId), CONFIRMED_WITHIN_MS, null);
    if (!isCurrent()) throw failure;
    const ride = answer?.id === rideId ? answer : null;
    if (ride?.driverId === driverId && TAKEN_STATUSES.includes(ride.status)) return ride;
    throw uncertain && (!ride || isStillOpen(ride)) ? new RideAcceptanceUnconfirmed() : failure;
  }
}

function isStillOpen({ status, driverId, activityStatus }: Ride): boolean {
  if (status === 'SEARCHING') return true;
  return status === 'RESERVED' && !driverId && (!activityStatus || activityStatus === 'SCHEDULED');
}
