import { answerStatus } from '@/core/api/apiErrors';
import { createEarlyAnswer } from '@/core/api/earlyAnswer';
import { createMemoryReadCache, registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { resolveWithin } from '@/platform/resolveWithin';
import { showRideNotice } from '../live/rideNoticeStore';
import { rideSearchFailureNotice, tellRiderOfTransition } from '../live/rideTransitionNotices';
import { UnreadableRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { blocksRiderNewBooking, isOpenRideStatus } from '../record/rideStatus';
import { rideService } from '../service/rideService';
import { useBookingStore } from './bookingDraft';
import { syncBookingFromRide } from './draftFromRide';
import { driverLocationPatch, resetDriverHeading } from './driverMapPosition';
import { leaveRide } from './leaveRide';
import { isOlderRecord, isOver } from './recordOrder';
import { isKeptReservation, takesPlaceOf } from './rideAtHand';
import {
  bookingAttempts,
  newsRevision,
  noteBookingFound,
  type RideState,
  type RideStoreAccess,
  readRevision,
  writeRevision,
} from './rideState';
import { withKnownPlaces } from './withKnownPlaces';

interface RestoreOptions {
  /** A reservation does not take the place of the booking that the rider puts together. */
  preserveBookingDraft?: boolean;
  /** No screen shows the ride at hand: of several reservations it may become the next one. */
  isUnseen?: boolean;
}

let isLookPutOff = false;

/** Whether a look for the rider's ride came to nothing because they were booking or cancelling. Tells of it once. */
export function takePutOffLook(): boolean {
  const wasPutOff = isLookPutOff;
  isLookPutOff = false;
  return wasPutOff;
}

/**
 * Finds the rider's ride on the server, which follows the one at hand only where `takesPlaceOf` says so. Answers the ride
 * that the store holds afterwards; whatever the rider or the socket did meanwhile counts more than the answer.
 */
export const restoreOpenRide =
  (store: RideStoreAccess) =>
  async (options: RestoreOptions = {}): Promise<Ride | null> => {
    const { preserveBookingDraft = false, isUnseen = false } = options;
    const { get, set } = store;
    const before = get().activeRide;
    const draftBefore = useBookingStore.getState();
    const revision = writeRevision();
    const isBusy = () => get().booking || get().cancelling;
    const hasRiderActed = () => writeRevision() !== revision || isBusy();
    const isOvertaken = () => get().activeRide !== before || hasRiderActed();
    if (isBusy()) {
      isLookPutOff = true;
      return before;
    }

    const ride = await (before ? readOpenRide() : readOpenRideTogether()).catch(() => undefined);
    if (ride === undefined) return null;

    const isAnother = before !== null && ride !== null && before.id !== ride.id;
    if (isAnother) {
      const known = get().activeRide; // perhaps read again meanwhile, which says nothing about the other ride
      if (known?.id !== before.id || hasRiderActed()) return known;
      if (!takesPlaceOf(known, ride, isUnseen)) {
        if (!isOver(known)) await refreshActive(store)(); // it may have ended without the app hearing of it
        return get().activeRide || !isUnseen ? get().activeRide : restoreOpenRide(store)(options);
      }
    } else if (isOvertaken()) return get().activeRide;

    if (!ride) {
      const isEndKnown = !isOpenRideStatus(before?.status) || (await refreshActive(store)());
      if (!isEndKnown || isOvertaken()) return get().activeRide; // the rider has yet to hear how it ended
      if (before && before.status !== 'COMPLETED') leaveRide(store, before);
      else resetDriverHeading();
      return null;
    }

    if (!isOpenRideStatus(ride.status)) {
      if (before?.id === ride.id) takeAnswer(store, ride, before, revision);
      else {
        showRideNotice(rideSearchFailureNotice(ride));
        leaveRide(store, ride);
      }
      return get().activeRide;
    }

    const leavesRoomForDraft = !blocksRiderNewBooking(ride.status, ride.scheduledPhase);
    const keepsDraft = preserveBookingDraft || useBookingStore.getState() !== draftBefore;
    // Beside a reservation the rider may be choosing places for another booking, which must not become those of this ride.
    const isBesideReservation = isAnother && isKeptReservation(before);
    if (!isBesideReservation && !(leavesRoomForDraft && keepsDraft)) syncBookingFromRide(ride);
    const settled = leavesRoomForDraft ? {} : settleBookingBy(ride, get()); // beside a reservation it may still be open
    set({
      activeRide: ride,
      cancelledRideId: null,
      ...settled,
      ...(before?.id !== ride.id && { driverLocation: null }),
      ...driverLocationPatch(ride),
    });
    if (!readRecords.has(ride)) void refreshActive(store)();
    return ride;
  };

/** An unsettled booking of another trip may still become a ride of its own, and keeps its key. */
function settleBookingBy(ride: Ride, { bookingUnsettled }: RideState): Partial<RideState> {
  if (bookingUnsettled && !bookingAttempts.mayHaveMade(ride)) return {};
  bookingAttempts.clear();
  if (!bookingUnsettled) return {};
  useBookingStore.getState().setPendingVoucherCode(null); // it was for this booking
  noteBookingFound();
  return { bookingUnsettled: false, bookedRideId: ride.id };
}

/** Records that a read has brought with their details, and no event came since it began. */
const readRecords = new WeakSet<Ride>();

/** Whether the ride at hand has just been read: then nobody has to read it again at once. */
export const isActiveRideRead =
  ({ get }: Pick<RideStoreAccess, 'get'>) =>
  (): boolean => {
    const { activeRide } = get();
    return activeRide !== null && readRecords.has(activeRide);
  };

const early = createEarlyAnswer<Ride | null>();

/** Asks for the rider's ride before there are screens. Whoever first restores it gets the answer. */
export function askForOpenRideEarly(): void {
  registerAccountCacheClearer(early.take);
  early.ask(readOpenRide);
}

/** Whether the first draw already knows that the rider has none. */
export const isKnownWithoutRide = (): boolean => early.peek() === null;

const openRideReads = createMemoryReadCache<Ride | null>(0);
let revisionOfReads = -1;

/** So long the rider waits for the details of their ride before they see it without. */
const DETAILS_MS = 2_000;

/** With everything that is known of it: the first answer may hold less. */
async function readOpenRide(): Promise<Ride | null> {
  const newsBefore = newsRevision();
  const found = await findOpenRide();
  if (!found) return null;
  const reading = new AbortController();
  const ride = await resolveWithin(rideService.getRide(found.id, { signal: reading.signal }), DETAILS_MS, null);
  reading.abort();
  if (ride && newsRevision() === newsBefore) readRecords.add(ride);
  return ride ?? found;
}

async function findOpenRide(): Promise<Ride | null> {
  try {
    return await rideService.openRide();
  } catch (failure) {
    if (failure instanceof UnreadableRide) throw failure; // there is a ride, and the list would be without it
    const rides = await rideService.history();
    return rides.find(({ status }) => isOpenRideStatus(status)) ?? null;
  }
}

/** Screens that open together share one read. */
function readOpenRideTogether(): Promise<Ride | null> {
  if (revisionOfReads !== readRevision()) openRideReads.clear();
  revisionOfReads = readRevision();
  return openRideReads.get(() => early.take() ?? readOpenRide());
}

interface RideRead {
  /** The record that its answer takes the place of. */
  start: Ride;
  revision: number;
  request: AbortController;
  done: Promise<boolean>;
}

/** Those of the ride at hand that are under way, the latest one last. */
let rideReads: RideRead[] = [];

/**
 * Reads the ride at hand again, or joins a read that began from the same record and after the last news. An earlier one may
 * hang on a lost connection, or still be answered first: it goes on beside the latest. Failures leave the ride as it is.
 * Answers false when it has still to be read.
 */
export const refreshActive = (store: RideStoreAccess) => async (): Promise<boolean> => {
  const { activeRide, cancelling } = store.get();
  if (!activeRide) return true;
  if (cancelling) return false;
  const revision = readRevision();
  const [earliest, latest = earliest] = rideReads;
  if (latest?.start === activeRide && latest.revision === revision) return latest.done;

  const writesBefore = writeRevision();
  const request = new AbortController();
  const read = async () => {
    const answer = await readIfKnown(activeRide.id, request.signal).catch(() => 'unread' as const);
    if (request.signal.aborted) return rideReads.at(-1)?.done ?? true; // a later one is answered, or will be
    const place = rideReads.indexOf(own);
    if (answer === 'unread') {
      rideReads.splice(place, 1);
      return false;
    }
    // Before the store changes: that may wake somebody who asks again and must not be given this answer.
    for (const { request: outdated } of rideReads.splice(0, place + 1)) outdated.abort();
    if (answer) takeAnswer(store, answer, own.start, writesBefore);
    return writeRevision() === writesBefore; // else the answer was dropped
  };
  const own: RideRead = { start: activeRide, revision, request, done: read() };
  if (latest !== earliest) latest.request.abort();
  rideReads = earliest ? [earliest, own] : [own];
  return own.done;
};

/** null when the server knows no such ride of this rider. */
async function readIfKnown(rideId: string, signal: AbortSignal): Promise<Ride | null> {
  try {
    return await rideService.getRide(rideId, { signal });
  } catch (failure) {
    if ([403, 404, 410].includes(answerStatus(failure) ?? 0)) return null;
    throw failure;
  }
}

function takeAnswer(store: RideStoreAccess, answer: Ride, start: Ride, revision: number): void {
  const { activeRide: known, cancelling } = store.get();
  if (known?.id !== start.id || writeRevision() !== revision || cancelling) return;
  if (isOlderRecord(answer, known)) return; // reads may overtake each other
  if (known !== start && !isOver(answer)) return; // an event was faster

  tellRiderOfTransition(known, answer);
  if (answer.status === 'CANCELLED') {
    leaveRide(store, answer);
    return;
  }
  const activeRide = withKnownPlaces(answer, known);
  // The answers to later reads still count, unless the ride is over.
  for (const later of rideReads) if (later.start === known && !isOver(answer)) later.start = activeRide;
  store.set({ activeRide, ...driverLocationPatch(answer) });
}
