import { extractApiErrorCode } from '@/core/api/apiErrors';
import { ACTION_UNCONFIRMED_MESSAGE, actionConnectionMessage, outdateFailureOn } from '@/core/network/actionFailures';
import { resolveWithin } from '@/platform/resolveWithin';
import type { RideCreateRequest } from '../record/bookingTypes';
import type { Ride } from '../record/ride';
import { blocksRiderNewBooking } from '../record/rideStatus';
import type { RideCreateAnswer } from '../service/riderRideOperations';
import { bookRide, findBooking, takeBookedRide } from './bookRide';
import { restoreOpenRide } from './openRide';
import { givesWay } from './rideAtHand';
import { bookingAttempts, bookingFound, noteBookingFound, type RideStoreAccess, readRevision } from './rideState';

/** A booking that was cut off may still be on its way to the server. After the last question it is not. */
const PAUSES_MS = [1_000, 2_000, 4_000, 8_000];

/** So long the rider waits for the first answer before they read that nothing is confirmed. */
const FIRST_ANSWER_MS = 2_000;

/** So long the ride that the server has told of waits for what its key says. */
const ONE_ANSWER_MS = 1_000;

/** Each press is asked about anew: the same booking, sent again, may be on its way again. */
let press = 0;
let running: { press: number; ride: Promise<Ride | null> } | null = null;

/** Books. When the connection fails, the rider is told only if their ride is not found at once, and until it is found. */
export const bookAndSettle = (store: RideStoreAccess) => {
  const book = bookRide(store);
  return async (payload: RideCreateRequest, signal?: AbortSignal): Promise<Ride | null> => {
    press += 1;
    try {
      return await book(payload, signal);
    } catch (failure) {
      if (actionConnectionMessage(failure) !== ACTION_UNCONFIRMED_MESSAGE) throw failure; // it was never sent
      const found = bookingFound();
      outdateFailureOn(failure, found);
      const ride = await resolveWithin(settleBooking(store)(), FIRST_ANSWER_MS, null);
      if (ride) return ride;
      if (found.aborted) return store.get().activeRide; // the open ride was read before the key was known
      throw failure;
    }
  };
};

/**
 * Asks what became of a booking whose answer never came, and shows its ride as if it had come. Answers that ride; null
 * when there is none, or when the server cannot be asked: then the booking stays unsettled.
 */
export const settleBooking = (store: RideStoreAccess) => (): Promise<Ride | null> => {
  if (running?.press !== press) running = { press, ride: settle(store) };
  const asking = running;
  return asking.ride.finally(() => {
    if (running === asking) running = null;
  });
};

/**
 * The server tells of a ride that the app does not know: perhaps that of the unsettled booking. Asks about the booking
 * once, whatever `settleBooking` is waiting for.
 */
export async function settleBookingAtOnce(store: RideStoreAccess): Promise<void> {
  const key = bookingAttempts.heldKey();
  if (!key || !isUnsettled(store, key)) return;
  const asking = new AbortController();
  const answer = await resolveWithin(findBooking(key, asking.signal), ONE_ANSWER_MS, null);
  asking.abort();
  if (answer && isUnsettled(store, key)) takeFoundRide(store, key, answer);
}

function isUnsettled({ get }: RideStoreAccess, key: string): boolean {
  const { booking, bookingUnsettled } = get();
  return bookingUnsettled && !booking && bookingAttempts.heldKey() === key;
}

async function settle(store: RideStoreAccess): Promise<Ride | null> {
  const key = bookingAttempts.heldKey();
  if (!key) return null;
  const ofPress = press;
  const isOpen = () => press === ofPress && isUnsettled(store, key);
  for (const pauseMs of [...PAUSES_MS, null]) {
    if (!isOpen()) return null;
    const answer = await ask(key, isOpen);
    if (!isOpen() || answer === 'unknown') return null;
    if (answer) return takeFoundRide(store, key, answer);
    if (pauseMs === PAUSES_MS[0]) findRideInTheWay(store);
    if (pauseMs) await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
  store.set({ bookingUnsettled: false }); // the key stays: the same booking, sent again, is still the same
  findRideInTheWay(store);
  return null;
}

async function ask(key: string, isOpen: () => boolean): Promise<RideCreateAnswer | null | 'unknown'> {
  const revision = readRevision();
  try {
    return await findBooking(key);
  } catch (failure) {
    if (extractApiErrorCode(failure) === 'IDEMPOTENCY_IN_PROGRESS') return null;
    const isOutdated = readRevision() !== revision; // it may have hung on a connection that was lost, and is back
    return isOutdated && isOpen() ? ask(key, isOpen) : 'unknown';
  }
}

/** The server may have refused the booking because of a ride that this phone does not know of, and the refusal was lost. */
function findRideInTheWay(store: RideStoreAccess): void {
  if (givesWay(store.get().activeRide)) void restoreOpenRide(store)({ preserveBookingDraft: true });
}

function takeFoundRide(store: RideStoreAccess, key: string, answer: RideCreateAnswer): Ride | null {
  bookingAttempts.clear(key);
  noteBookingFound();
  const { activeRide } = store.get();
  // The rider follows a ride already. If it is this one, the socket knows it better.
  const isRideShown = blocksRiderNewBooking(activeRide?.status, activeRide?.scheduledPhase);
  if (!isRideShown) return takeBookedRide(store, { ...answer, recoveredFromCreateResult: true });
  store.set({ bookingUnsettled: false });
  return null;
}
