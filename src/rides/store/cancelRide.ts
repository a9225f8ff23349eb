import { extractApiErrorCode } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import type { Ride } from '../record/ride';
import { rideService } from '../service/rideService';
import { cancellationOf } from './leaveRide';
import { lookAgain, refreshActive } from './openRide';
import { nextMoment, type RideStoreAccess } from './rideState';
import { takeRecord } from './takeRecord';

interface RiderCancellation {
  /** The ride that the rider looks at. */
  rideId?: string;
  /** The rider agreed to stop a running search. */
  confirmedSearching?: boolean;
}

/**
 * Cancels the ride at hand and answers what became of it; null when another ride is at hand or it is being cancelled, and
 * when the rider has signed out meanwhile. Fails with what the rider has to be told.
 */
export const cancelActive =
  (store: RideStoreAccess) =>
  async (reason: string, { rideId, confirmedSearching }: RiderCancellation = {}): Promise<Ride | null> => {
    const { activeRide, cancelling } = store.get();
    if (cancelling || !activeRide || (rideId && rideId !== activeRide.id)) return null;

    const cancelled = cancellationOf(activeRide.id); // an event or a read may tell of it before the answer does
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
        store.set({ cancelling: false }); // else it is the next rider on this phone who cancels
        lookAgain(store);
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
    // A driver was faster than the rider, who now decides again.
    if (extractApiErrorCode(failure) === 'RIDE_CANCEL_STATE_CHANGED') await refreshActive(store)();
    throw failure;
  }
}
