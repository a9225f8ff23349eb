import { answerStatus, extractApiErrorCode, extractFormError } from '@/core/api/apiErrors';
import { ACTION_UNCONFIRMED_MESSAGE, actionConnectionMessage } from '@/core/network/actionFailures';
import { inheritNetworkAction } from '@/core/network/networkAction';
import { useAuthStore } from '@/core/session/authStore';
import { resolveWithin } from '@/platform/resolveWithin';
import { showRideNotice, useRideNoticeStore } from '../live/rideNoticeStore';
import { rideSearchFailureNotice } from '../live/rideTransitionNotices';
import type { RideCreateRequest } from '../record/bookingTypes';
import { UnreadableRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { blocksRiderNewBooking } from '../record/rideStatus';
import type { RideCreateAnswer } from '../service/riderRideOperations';
import { rideService } from '../service/rideService';
import { useBookingStore } from './bookingDraft';
import { syncBookingFromRide } from './draftFromRide';
import { leaveRide } from './leaveRide';
import { isOver } from './recordOrder';
import { type BookingAnswer, runRideCreateAttempt } from './rideCreateAttempt';
import { bookingAttempts, type RideStoreAccess, raiseWriteRevision } from './rideState';

/**
 * Books a ride, once however often it is pressed. Null when there is none: `error` says why. Fails only with what the
 * screen's action has to tell: a lost connection.
 */
export const bookRide =
  (store: RideStoreAccess) =>
  async (payload: RideCreateRequest, signal?: AbortSignal): Promise<Ride | null> => {
    const { booking, cancelling, activeRide } = store.get();
    if (booking || cancelling) return null;
    if (blocksRiderNewBooking(activeRide?.status, activeRide?.scheduledPhase)) {
      const error = 'Bạn đang có chuyến chưa kết thúc. Hoàn tất chuyến hiện tại rồi mới đặt chuyến khác.';
      store.set({ bookingErrorCode: null, error });
      return null;
    }

    raiseWriteRevision();
    useRideNoticeStore.getState().noteBooking(); // what was said of an earlier ride would contradict the new search
    store.set({ booking: true, bookingErrorCode: null, error: null, cancelledRideId: null });
    return untilGivenUp((ownSignal) => book(store, payload, ownSignal), signal);
  };

async function book(store: RideStoreAccess, payload: RideCreateRequest, signal: AbortSignal): Promise<Ride | null> {
  const accountId = signedInAccount();
  const { answer, failure } = await sendBooking(store, payload, signal);
  if (signedInAccount() !== accountId) {
    store.set({ booking: false }); // the ride belongs to whoever has signed out meanwhile
    return null;
  }
  if (answer) return takeBookedRide(store, answer);

  const bookingErrorCode = extractApiErrorCode(failure) ?? null;
  const bookingUnsettled = bookingAttempts.heldKey() !== null;
  const error = signal.aborted ? null : bookingFailureText(failure); // else the rider would read it above their ride
  store.set({ booking: false, bookingUnsettled, bookingErrorCode, error });
  if (actionConnectionMessage(failure)) throw failure; // only where a screen's action waits for it
  return null;
}

/** So much later than an event about its ride the answer to a booking may come. */
const ANSWER_AFTER_EVENT_MS = 1_000;

let running: { ended: Promise<unknown>; giveUp(): void } | null = null;

/** Books on a signal that `endPendingBooking` aborts, too. The requests still belong to the action of the press. */
async function untilGivenUp<T>(run: (signal: AbortSignal) => Promise<T>, signal?: AbortSignal): Promise<T> {
  const own = new AbortController();
  const giveUp = () => own.abort();
  const leaveAction = inheritNetworkAction(signal, own.signal);
  signal?.addEventListener('abort', giveUp);
  if (signal?.aborted) giveUp();
  const ended = run(own.signal);
  running = { ended, giveUp };
  try {
    return await ended;
  } finally {
    running = null;
    signal?.removeEventListener('abort', giveUp);
    leaveAction();
  }
}

/** The server tells of the driver while the booking still waits for its answer: that comes now, or is lost. */
export async function endPendingBooking(): Promise<void> {
  const booking = running;
  if (!booking) return;
  await resolveWithin(booking.ended, ANSWER_AFTER_EVENT_MS, null);
  booking.giveUp();
  await booking.ended.catch(() => {}); // its screen tells why
}

async function sendBooking(store: RideStoreAccess, payload: RideCreateRequest, signal?: AbortSignal) {
  try {
    const answer =
      (await findEarlierBooking(store, payload, signal)) ??
      (await runRideCreateAttempt({
        payload,
        tracker: bookingAttempts,
        createRide: (request, key) => rideService.createRide(request, key, signal),
        findCreateResult: (key) => rideService.createResult(key, signal),
        errorCode: extractApiErrorCode,
      }));
    return { answer, failure: null };
  } catch (failure) {
    return { answer: null, failure };
  }
}

/**
 * Another booking was sent before and never answered. If it has become a ride, the rider sees that one first: the changed
 * booking would be a second ride. Fails when the server cannot say.
 */
async function findEarlierBooking(
  { get }: RideStoreAccess,
  payload: RideCreateRequest,
  signal?: AbortSignal,
): Promise<BookingAnswer | null> {
  const key = bookingAttempts.heldKey();
  if (!key || !get().bookingUnsettled || bookingAttempts.holds(payload)) return null;
  const answer = await findBooking(key, signal);
  if (!answer || isOver(answer.ride)) return null;
  bookingAttempts.clear(key);
  const message = 'Chuyến bạn đặt trước đó đã được ghi nhận.';
  showRideNotice({ key: `${answer.ride.id}:FOUND`, message, variant: 'info' });
  return { ...answer, recoveredFromCreateResult: true };
}

/** What a booking was answered whose answer was lost; null when the server knows none under this key. */
export async function findBooking(key: string, signal?: AbortSignal): Promise<RideCreateAnswer | null> {
  try {
    return await rideService.createResult(key, signal);
  } catch (failure) {
    if (answerStatus(failure) === 404) return null;
    throw failure;
  }
}

/** A booking that the server took without naming its ride may stand: the rider must not read that it failed. */
const bookingFailureText = (failure: unknown) =>
  failure instanceof UnreadableRide ? ACTION_UNCONFIRMED_MESSAGE : extractFormError(failure, 'Không đặt được chuyến.');

export function takeBookedRide(store: RideStoreAccess, { ride, recoveredFromCreateResult }: BookingAnswer): Ride {
  if (recoveredFromCreateResult) syncBookingFromRide(ride);
  const settled = { booking: false, bookingUnsettled: false, bookingErrorCode: null };
  if (ride.status === 'CANCELLED') {
    leaveRide(store, ride);
    store.set(settled);
    showRideNotice(rideSearchFailureNotice(ride));
  } else {
    useBookingStore.getState().setPendingVoucherCode(null); // a link's code is for one booking
    store.set({ activeRide: ride, bookedRideId: ride.id, ...settled });
  }
  return ride;
}

const signedInAccount = () => useAuthStore.getState().profile?.id;
