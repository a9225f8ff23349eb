import { answerStatus } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { createEarlyAnswer } from '@/core/api/earlyAnswer';
import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { resolveWithin } from '@/platform/resolveWithin';
import { UnreadableRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { isOpenRideStatus } from '../record/rideStatus';
import { rideService } from '../service/rideService';
import type { ReadOptions } from '../service/sharedRideOperations';
import { isRideUnderWay, replacesCurrentRide } from './currentRide';
import { driverLocationPatch } from './driverMapPosition';
import {
  isBusy,
  nextMoment,
  type OpenRide,
  openRideReads,
  type RideRead,
  type RideStoreAccess,
  rideReads,
  thisMoment,
} from './rideState';
import { askAboutBooking } from './settleBooking';
import { takeRecord } from './takeRecord';

/** Reads the current ride again. Answers false if that fails. */
export const refreshActive =
  (store: RideStoreAccess) =>
  async (options?: ReadOptions): Promise<boolean> =>
    (await readCurrentRide(store, options)) === 'read';

async function readCurrentRide(store: RideStoreAccess, options?: ReadOptions): Promise<RideRead> {
  const { activeRide } = store.get();
  return activeRide ? rideReads.get(() => readRide(store, activeRide.id, options)) : 'read';
}

async function readRide(store: RideStoreAccess, rideId: string, options?: ReadOptions): Promise<RideRead> {
  const askedAt = thisMoment();
  try {
    takeRecord(store)(await rideService.getRide(rideId, options), askedAt);
    return 'read';
  } catch (failure) {
    return answerStatus(failure) || failure instanceof UnreadableRide ? 'unreadable' : 'lost';
  }
}

interface RestoreOptions {
  /**
   * No screen shows the current ride. So another reservation may replace it, and it is removed if the server cannot show
   * it and does not name it as open either.
   */
  isOffScreen?: boolean;
}

/** How long to wait for the current ride before looking for another one, whose driver may already be on the way. */
const CURRENT_RIDE_WAIT_MS = 2_000;
/** A server in trouble often answers the next time. Otherwise the rider would not learn how their ride has ended. */
const SECOND_LOOK_AFTER_MS = 5_000;

/** Asks the server which ride the rider has. Answers the ride that the app follows afterwards. */
export const restoreOpenRide =
  (store: RideStoreAccess) =>
  async ({ isOffScreen = false }: RestoreOptions = {}): Promise<Ride | null> => {
    const { get, set } = store;
    const isSameSession = captureApiAuthSession();
    // After a booking or a cancellation, the store looks again by itself.
    const mayLook = () => isSameSession() && !isBusy(get());
    askAboutBooking(store);
    if (!mayLook()) return get().activeRide;

    // The event of its end may be lost. So the current ride is read first: the rider must learn of its end before
    // another ride replaces it.
    const look = () => resolveWithin(readCurrentRide(store), CURRENT_RIDE_WAIT_MS, 'lost');
    let outcome = await look();
    if (isOffScreen && outcome === 'unreadable') {
      await new Promise((resolve) => setTimeout(resolve, SECOND_LOOK_AFTER_MS));
      outcome = await look();
    }
    const known = isOffScreen && outcome === 'unreadable' ? null : get().activeRide;
    if (!mayLook() || isRideUnderWay(known)) return get().activeRide;

    const answer = await openRideReads.get(() => early.take() ?? readOpenRide()).catch(() => null);
    if (!answer || !mayLook()) return get().activeRide;
    const { ride: found, askedAt } = answer;
    // Ask again: the ride in this answer may have ended since.
    if (askedAt < get().rideAsOf) return restoreOpenRide(store)({ isOffScreen });

    if (found && replacesCurrentRide(known, found, isOffScreen)) {
      const driver = { driverLocation: null, ...driverLocationPatch(found) };
      set({ activeRide: found, rideAsOf: nextMoment(), cancelledRideId: null, ...driver });
    } else if (!known) set({ activeRide: null, rideAsOf: askedAt });
    return get().activeRide;
  };

/** To be called when a ride may have changed, but its new record is not known. */
export function lookForRideAgain(store: RideStoreAccess): void {
  nextMoment();
  void restoreOpenRide(store)();
}

const early = createEarlyAnswer<OpenRide>();

/**
 * Asks for the rider's ride during the start, before there are screens. The first `restoreOpenRide` gets the answer.
 */
export function askForOpenRideEarly(): void {
  registerAccountCacheClearer(early.take);
  early.ask(readOpenRide);
}

async function readOpenRide(): Promise<OpenRide> {
  const askedAt = thisMoment();
  return { ride: await findOpenRide(), askedAt };
}

async function findOpenRide(): Promise<Ride | null> {
  try {
    return await rideService.openRide();
  } catch (failure) {
    if (failure instanceof UnreadableRide) throw failure; // there is a ride, but the list would leave it out
    const rides = await rideService.history({ skipTransientReadRetry: true });
    return rides.find(({ status }) => isOpenRideStatus(status)) ?? null;
  }
}
