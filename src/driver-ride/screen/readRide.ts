import { answerStatus, extractFormError, isRideConflictError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { rideService } from '@/rides/service/rideService';
import { forgetOffer, leaveLostRide, leaveRide } from './leaveRide';
import type { OpenedRide } from './openedRide';
import { takeRecord } from './takeRecord';

const READ_FAILED = 'Không tải được chuyến. Vui lòng thử lại.';
const AGAIN_AFTER_MS = 5_000;

const nextReads = new WeakMap<OpenedRide, ReturnType<typeof setTimeout>>();

/** Shows the ride as the phone knows it, then as the server answers. The driver's own ride is read until it does. */
export async function load(opened: OpenedRide, isRepeated = false): Promise<void> {
  clearTimeout(nextReads.get(opened));
  const { rideId, get, set } = opened;
  const isSameSession = captureApiAuthSession();
  const signal = opened.closing();
  const isWanted = () => !signal.aborted && !get().exit && isSameSession();
  set({ readError: null });
  if (!get().ride) showKnownRide(opened);
  void readRunningRide(opened);

  const known = get().ride;
  try {
    const options = { signal, skipTransientReadRetry: isRepeated, skipNetworkNotice: isRepeated || !known };
    const ride = await rideService.getRide(rideId, options);
    if (!isWanted()) return;
    if (get().ride !== known) return load(opened); // another record came in between, and which one is newer is not known
    opened.showOffer(ride.offerId, ride.offerExpiresAt);
    takeRecord(opened, ride);
  } catch (error) {
    if (!isWanted()) return;
    if (isRideConflictError(error)) {
      forgetOffer(opened);
      leaveRide(opened, 'taken');
    } else if (get().ride?.driverId && answerStatus(error) === 404) {
      leaveLostRide(opened); // the server shows a ride only to its own driver
    } else if (!get().ride) {
      set({ readError: extractFormError(error, READ_FAILED) ?? READ_FAILED });
    } else if (get().ride?.driverId) {
      clearTimeout(nextReads.get(opened)); // of another reading that failed at the same time
      nextReads.set(
        opened,
        setTimeout(() => isWanted() && load(opened, true), AGAIN_AFTER_MS),
      );
    }
  }
}

function showKnownRide(opened: OpenedRide) {
  const { peekOffer, activeRide, heldRelayRide, homeScheduledRides } = useDriverStore.getState();
  const { rideId } = opened;
  const ownRides = [activeRide, heldRelayRide, ...homeScheduledRides];
  const ride = peekOffer(rideId) ?? ownRides.find((own) => own?.id === rideId);
  if (!ride) return;
  opened.showOffer(ride.offerId, ride.offerExpiresAt);
  takeRecord(opened, ride);
}

/** Reads the ride that the relay offer would follow. The offer is shown before that. */
async function readRunningRide(opened: OpenedRide) {
  const runningRideId = opened.get().runningRideId;
  if (!runningRideId) return;
  const { activeRide } = useDriverStore.getState();
  if (activeRide?.id === runningRideId) opened.set({ runningRide: activeRide });
  const signal = opened.closing();
  const ride = await rideService.getRide(runningRideId, { signal, skipNetworkNotice: true }).catch(() => null);
  if (ride && !signal.aborted && opened.get().runningRideId === runningRideId) opened.set({ runningRide: ride });
}
