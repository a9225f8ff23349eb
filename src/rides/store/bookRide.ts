import { extractApiErrorCode, extractFormError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import {
  ACTION_UNCONFIRMED_MESSAGE,
  actionConnectionMessage,
  cancellation,
  outdateFailureOn,
} from '@/core/network/actionFailures';
import { resolveWithin } from '@/platform/resolveWithin';
import { showRideNotice, useRideNoticeStore } from '../live/rideNoticeStore';
import type { RideCreateRequest } from '../record/bookingTypes';
import { UnreadableRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { rideService } from '../service/rideService';
import { leaveRide } from './leaveRide';
import { restoreOpenRide } from './openRide';
import { isOver } from './recordOrder';
import { isRideUnderWay } from './rideAtHand';
import { runRideCreateAttempt } from './rideCreateAttempt';
import { bookingAttempts, isBusy, type RideStoreAccess } from './rideState';
import { expectRide, findBooking, takeBookedRide } from './settleBooking';

/**
 * Books a ride, once however often it is pressed. Null when there is none: `error` says why. Fails only with what the
 * screen's action has to tell: a lost connection.
 */
export const bookRide =
  (store: RideStoreAccess) =>
  async (payload: RideCreateRequest, signal?: AbortSignal): Promise<Ride | null> => {
    const { get, set } = store;
    if (isBusy(get())) return null;
    if (isRideUnderWay(get().activeRide)) {
      const error = 'Bạn đang có chuyến chưa kết thúc. Hoàn tất chuyến hiện tại rồi mới đặt chuyến khác.';
      set({ bookingErrorCode: null, error });
      return null;
    }

    useRideNoticeStore.getState().noteBooking(); // what was said of an earlier ride would contradict the new search
    set({ booking: true, bookingErrorCode: null, error: null, cancelledRideId: null });
    const isSameSession = captureApiAuthSession();
    const rideOfThisPress = expectRide(); // an event may tell of the ride before the answer comes
    let failure: unknown;
    const ride = await Promise.race([rideOfThisPress, sendBooking(store, payload, signal)]).catch((error) => {
      failure = error;
      return null;
    });
    if (!isSameSession()) return null;
    if (!ride) set({ booking: false, ...refusalOf(failure, signal) });
    else if (get().booking) {
      // An event that was faster would have ended the booking already.
      if (ride.status === 'CANCELLED') leaveRide(store, ride); // the search has failed at once
      takeBookedRide(store, ride);
    }
    void restoreOpenRide(store)(); // during a booking the store does not look for other rides
    return ride ?? findAfter(store, failure, rideOfThisPress);
  };

const refusalOf = (failure: unknown, signal?: AbortSignal) => ({
  bookingUnsettled: bookingAttempts.heldKey() !== null,
  bookingErrorCode: extractApiErrorCode(failure) ?? null,
  error: signal?.aborted ? null : bookingFailureText(failure), // a rider who has left would read it above their ride
});

/** A booking that the server took without naming its ride may stand: the rider must not read that it failed. */
const bookingFailureText = (failure: unknown) =>
  failure instanceof UnreadableRide ? ACTION_UNCONFIRMED_MESSAGE : extractFormError(failure, 'Không đặt được chuyến.');

/** If the ride is found within this time after a lost answer, the rider reads nothing of that. */
const FOUND_WITHIN_MS = 2_000;

/** A screen's action tells its user of a lost connection, unless they see their ride at once: for that, this fails again. */
async function findAfter(
  store: RideStoreAccess,
  failure: unknown,
  rideOfThisPress: Promise<Ride>,
): Promise<Ride | null> {
  const message = actionConnectionMessage(failure);
  if (!message) return null;
  if (message !== ACTION_UNCONFIRMED_MESSAGE) throw failure; // it was never sent
  const isFound = new AbortController();
  void rideOfThisPress.then(() => isFound.abort());
  outdateFailureOn(failure, isFound.signal);
  const ride = await resolveWithin(rideOfThisPress, FOUND_WITHIN_MS, null);
  const { activeRide } = store.get();
  if (!ride && !isRideUnderWay(activeRide)) throw failure;
  return ride ?? activeRide;
}

async function sendBooking(store: RideStoreAccess, payload: RideCreateRequest, signal?: AbortSignal): Promise<Ride> {
  const earlier = await findEarlierBooking(store, payload, signal);
  if (earlier) return earlier;
  return runRideCreateAttempt({
    payload,
    tracker: bookingAttempts,
    createRide(request, key) {
      if (!store.get().booking) throw cancellation(); // the ride was found, and cancelled: the rider does not want another
      return rideService.createRide(request, key, signal);
    },
    findCreateResult: (key) => rideService.createResult(key, signal),
    errorCode: extractApiErrorCode,
  });
}

/**
 * Another booking was sent before and never answered. If it has become a ride, the rider sees that one first: the changed
 * booking would be a second ride. Fails when the server cannot say.
 */
async function findEarlierBooking(
  { get }: RideStoreAccess,
  payload: RideCreateRequest,
  signal?: AbortSignal,
): Promise<Ride | null> {
  const key = bookingAttempts.heldKey();
  if (!key || !get().bookingUnsettled || bookingAttempts.holds(payload)) return null;
  const ride = await findBooking(key, signal);
  if (!ride || isOver(ride)) return null;
  const message = 'Chuyến bạn đặt trước đó đã được ghi nhận.';
  showRideNotice({ key: `${ride.id}:FOUND`, message, variant: 'info' });
  return ride;
}
