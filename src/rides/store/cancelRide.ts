import { extractApiErrorCode } from '@/core/api/apiErrors';
import { showRideNotice } from '../live/rideNoticeStore';
import { rideSearchFailureNotice } from '../live/rideTransitionNotices';
import type { Ride } from '../record/ride';
import { isOpenRideStatus } from '../record/rideStatus';
import { rideService } from '../service/rideService';
import { cancelledRideState } from './bookRide';
import { resetDriverHeading } from './driverMapPosition';
import { isOlderRecord } from './recordOrder';
import { type RideStoreAccess, raiseWriteRevision } from './rideState';

let hearEcho: (ride: Ride) => void = () => {};

/** An event has reported the ride cancelled while its cancellation runs. The answer may be late, or lost. */
export function noteCancellationEcho(ride: Ride): void {
  hearEcho(ride);
}

interface RiderCancellation {
  /** The ride that the rider looks at. */
  rideId?: string;
  /** The rider agreed to stop a running search. */
  confirmedSearching?: boolean;
}

/**
 * Cancels the ride at hand and answers what became of it; null when another ride is at hand or it is being cancelled.
 * Fails with what the rider has to be told.
 */
export const cancelActive =
  (store: RideStoreAccess) =>
  async (reason: string, { rideId, confirmedSearching }: RiderCancellation = {}): Promise<Ride | null> => {
    const { get, set } = store;
    const { activeRide, cancelling } = get();
    if (cancelling || !activeRide || (rideId && rideId !== activeRide.id)) return null;

    raiseWriteRevision();
    const echo = new Promise<Ride>((hear) => {
      hearEcho = hear;
    });
    set({ cancelling: true });
    try {
      const ended = await Promise.race([echo, cancel(store, activeRide, reason, confirmedSearching)]);
      const known = get().activeRide;
      if (known?.id === ended.id && !isOlderRecord(ended, known)) {
        resetDriverHeading();
        const wasKept = isOpenRideStatus(ended.status);
        set(
          wasKept
            ? { activeRide: ended, candidates: [], driverLocation: null }
            : cancelledRideState(ended, { riderRequested: true }),
        );
        showRideNotice(rideSearchFailureNotice(ended));
      }
      return ended;
    } finally {
      set({ cancelling: false });
    }
  };

async function cancel(
  { get, set }: RideStoreAccess,
  ride: Ride,
  reason: string,
  confirmedSearching?: boolean,
): Promise<Ride> {
  try {
    return await rideService.cancel(ride.id, reason, { confirmedSearching });
  } catch (failure) {
    if (extractApiErrorCode(failure) !== 'RIDE_CANCEL_STATE_CHANGED') throw failure;

    // A driver was faster than the rider, who now decides again.
    const present = await rideService.getRide(ride.id).catch(() => null);
    if (present && get().activeRide === ride && isOpenRideStatus(present.status)) set({ activeRide: present });
    if (present?.status !== 'CANCELLED') throw failure;
    return present;
  }
}
