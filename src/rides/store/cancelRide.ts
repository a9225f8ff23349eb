import { extractApiErrorCode } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showRideNotice } from '../live/rideNoticeStore';
import { rideSearchFailureNotice, tellRiderOfTransition } from '../live/rideTransitionNotices';
import type { Ride } from '../record/ride';
import { isOpenRideStatus } from '../record/rideStatus';
import { rideService } from '../service/rideService';
import { RideTransitionUnconfirmed } from '../service/rideTransition';
import { resetDriverHeading } from './driverMapPosition';
import { cancellationOf, leaveRide } from './leaveRide';
import { refreshActive } from './openRide';
import { isOlderRecord } from './recordOrder';
import { type RideStoreAccess, raiseWriteRevision } from './rideState';

/** Nobody can say yet whether the ride was cancelled. */
export class CancellationUnconfirmed extends RideTransitionUnconfirmed {
  /** Settles once the ride turns out to be cancelled. */
  readonly confirmed: Promise<Ride>;

  constructor(confirmed: Promise<Ride>) {
    super();
    this.confirmed = confirmed;
  }
}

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
    const { get, set } = store;
    const { activeRide, cancelling } = get();
    if (cancelling || !activeRide || (rideId && rideId !== activeRide.id)) return null;

    raiseWriteRevision();
    const echo = cancellationOf(activeRide.id); // an event may report it while the answer is late, or lost
    const isSameSession = captureApiAuthSession();
    const cancellation = ++newestCancellation;
    set({ cancelling: true });
    try {
      const ended = await Promise.race([echo, cancel(store, activeRide, reason, confirmedSearching)]);
      if (!isSameSession()) return null;
      const known = get().activeRide;
      if (known?.id === ended.id && !isOlderRecord(ended, known)) {
        if (isOpenRideStatus(ended.status)) {
          resetDriverHeading();
          set({ activeRide: ended, driverLocation: null });
        } else leaveRide(store, ended, { riderRequested: true });
        showRideNotice(rideSearchFailureNotice(ended));
      }
      return ended;
    } catch (failure) {
      if (!isSameSession()) return null;
      throw failure instanceof RideTransitionUnconfirmed ? new CancellationUnconfirmed(echo) : failure;
    } finally {
      // Else the next rider on this phone cancels.
      if (cancellation === newestCancellation) {
        set({ cancelling: false });
        void refreshActive(store)(); // nobody has read the ride meanwhile
      }
    }
  };

let newestCancellation = 0;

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
    if (present && get().activeRide === ride && isOpenRideStatus(present.status)) {
      tellRiderOfTransition(ride, present);
      set({ activeRide: present });
    }
    if (present?.status !== 'CANCELLED') throw failure;
    return present;
  }
}
