import { extractApiErrorCode, extractFormError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import {
  ACTION_UNCONFIRMED_MESSAGE,
  actionConnectionMessage,
  cancellation,
  dismissAlertOn,
} from '@/core/network/actionFailures';
import { resolveWithin } from '@/platform/resolveWithin';
import { showRideNotice, useRideNoticeStore } from '../live/rideNoticeStore';
import type { RideCreateRequest } from '../record/bookingTypes';
import { UnreadableRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { rideService } from '../service/rideService';
import { isRideUnderWay } from './currentRide';
import { leaveRide } from './leaveRide';
import { restoreOpenRide } from './openRide';
import { isOver } from './recordOrder';
import { runRideCreateAttempt } from './rideCreateAttempt';
import { bookingAttempts, isBusy, type RideStoreAccess } from './rideState';
import { expectRide, findBooking, takeBookedRide } from './settleBooking';

/**
 * Books a ride. Another press during the booking does nothing. Answers null if no ride was booked: `error` in the store
 * says why. Fails only if the connection was lost, which the screen's action tells the rider.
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

    useRideNoticeStore.getState().onBooking(); // a notice about an earlier ride would contradict the new search
    set({ booking: true, bookingErrorCode: null, error: null, cancelledRideId: null });
    const isSameSession = captureApiAuthSession();
    const rideOfThisPress = expectRide(); // the ride may be found before the answer to the booking comes
    let failure: unknown;
    const ride = await Promise.race([rideOfThisPress, sendBooking(store, payload, signal)]).catch((error) => {
      failure = error;
      return null;
    });
    if (!isSameSession()) return null;
    if (!ride) set({ booking: false, ...refusalOf(failure, signal) });
    else if (get().booking) {
      // If `booking` is false, the ride was found before this answer came, and is in the store.
      if (ride.status === 'CANCELLED') leaveRide(store, ride); // the search has already failed
      takeBookedRide(store, ride);
    }
    void restoreOpenRide(store)(); // the store looks for no other rides during a booking, so it does now
    return ride ?? findAfter(store, failure, rideOfThisPress);
  };

const refusalOf = (failure: unknown, signal?: AbortSignal) => ({
  bookingUnsettled: bookingAttempts.heldKey() !== null,
  bookingErrorCode: extractApiErrorCode(failure) ?? null,
  // No text if the rider has left the form: they would read it above their ride.
  error: signal?.aborted ? null : bookingFailureText(failure),
});

/** If the answer holds no readable ride, the booking may still have succeeded: the text must not say that it failed. */
const bookingFailureText = (failure: unknown) =>
  failure instanceof UnreadableRide ? ACTION_UNCONFIRMED_MESSAGE : extractFormError(failure, 'Không đặt được chuyến.');

/** If the ride is found within this time after a lost answer, the rider reads nothing about the lost answer. */
const FOUND_WITHIN_MS = 2_000;

/**
 * After a lost connection: answers the ride if it is found soon. If not, fails with the same failure, so that the
 * screen's action tells the rider.
 */
async function findAfter(
  store: RideStoreAccess,
  failure: unknown,
  rideOfThisPress: Promise<Ride>,
): Promise<Ride | null> {
  const message = actionConnectionMessage(failure);
  if (!message) return null;
  if (message !== ACTION_UNCONFIRMED_MESSAGE) throw failure; // the booking was never sent
  const isFound = new AbortController();
  void rideOfThisPress.then(() => isFound.abort());
  dismissAlertOn(failure, isFound.signal);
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
      // The ride has been found, and possibly cancelled. Its key is gone, so another request would book a second ride.
      if (!store.get().booking) throw cancellation();
      return rideService.createRide(request, key, signal);
    },
    findCreateResult: (key) => rideService.createResult(key, signal),
    errorCode: extractApiErrorCode,
  });
}

/**
 * Finds the ride of an earlier, different booking that has no answer yet. If there is one, the rider gets that ride,
 * because the changed booking would make a second one. Fails if the server does not answer.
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
