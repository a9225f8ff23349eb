import { extractApiErrorCode } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import type { Ride } from '../record/ride';
import { rideService } from '../service/rideService';
import { cancellationOf } from './leaveRide';
import { lookForRideAgain, refreshActive } from './openRide';
import { nextMoment, type RideStoreAccess } from './rideState';
import { takeRecord } from './takeRecord';

interface RiderCancellation {
  /** The ride on the rider's screen. */
  rideId?: string;
  /** The rider has confirmed that a running search may stop. */
  confirmedSearching?: boolean;
}

/**
 * Cancels the current ride and answers it as it is afterwards. Null if `rideId` is not the current ride, if a
 * cancellation is already running, or if the rider signed out before the answer came. Fails with what the rider must be
 * told.
 */
export const cancelActive =
  (store: RideStoreAccess) =>
  async (reason: string, { rideId, confirmedSearching }: RiderCancellation = {}): Promise<Ride | null> => {
    const { activeRide, cancelling } = store.get();
    if (cancelling || !activeRide || (rideId && rideId !== activeRide.id)) return null;

    const cancelled = cancellationOf(activeRide.id); // an event or a read may report it before the answer comes
    const isSameSession = captureApiAuthSession();
    const askedAt = nextMoment();
    store.set({ cancelling: true });
    try {
      const ended = await Promise.race([cancelled, sendCancellation(store, activeRide.id, reason, confirmedSearching)]);
      if (!isSameSession()) return null;
      takeRecord(store)(ended, askedAt);
      return ended;
    } catch (failure) {
      if (!isSameSession()) return null;
      throw failure;
    } finally {
      if (isSameSession()) {
        store.set({ cancelling: false }); // after a sign-out, `cancelling` belongs to the next account
        lookForRideAgain(store);
      }
    }
  };

async function sendCancellation(
  store: RideStoreAccess,
  rideId: string,
  reason: string,
  confirmedSearching?: boolean,
): Promise<Ride> {
  try {
    return await rideService.cancel(rideId, reason, { confirmedSearching });
  } catch (failure) {
    nextMoment();
    // A driver accepted before the cancellation arrived. Show that to the rider, who can then decide again.
    if (extractApiErrorCode(failure) === 'RIDE_CANCEL_STATE_CHANGED') await refreshActive(store)();
    throw failure;
  }
}
