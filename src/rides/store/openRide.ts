import { answerStatus } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { createEarlyAnswer } from '@/core/api/earlyAnswer';
import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { resolveWithin } from '@/platform/resolveWithin';
import { UnreadableRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { isOpenRideStatus } from '../record/rideStatus';
import { rideService } from '../service/rideService';
import { driverLocationPatch } from './driverMapPosition';
import { isRideUnderWay, takesPlaceOf } from './rideAtHand';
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

/** Reads the ride at hand again. Answers false when that has failed. `isRepeated`: the caller repeats it by itself. */
export const refreshActive =
  (store: RideStoreAccess) =>
  async ({ isRepeated = false } = {}): Promise<boolean> =>
    (await readAtHand(store, isRepeated)) !== 'failed';

async function readAtHand(store: RideStoreAccess, isRepeated = false): Promise<RideRead> {
  const { activeRide } = store.get();
  return activeRide ? rideReads.get(() => readRide(store, activeRide.id, isRepeated)) : 'read';
}

async function readRide(store: RideStoreAccess, rideId: string, isRepeated: boolean): Promise<RideRead> {
  const askedAt = thisMoment();
  try {
    const options = { skipTransientReadRetry: isRepeated, skipNetworkNotice: isRepeated };
    takeRecord(store)(await rideService.getRide(rideId, options), askedAt);
    return 'read';
  } catch (failure) {
    return [403, 404, 410].includes(answerStatus(failure) ?? 0) ? 'unknown' : 'failed';
  }
}

interface RestoreOptions {
  /** No screen shows the ride at hand: the next reservation may replace it, and it goes if the server does not know it. */
  isOffScreen?: boolean;
}

/** Another ride, whose driver may be on the way, does not wait longer than this for news of the one at hand. */
const LAST_WORD_MS = 2_000;

/** Asks the server which ride the rider has. Answers the ride that the app follows afterwards. */
export const restoreOpenRide =
  (store: RideStoreAccess) =>
  async ({ isOffScreen = false }: RestoreOptions = {}): Promise<Ride | null> => {
    const { get, set } = store;
    const isSameSession = captureApiAuthSession();
    const mayLook = () => isSameSession() && !isBusy(get()); // after a booking or a cancellation the store looks again
    askAboutBooking(store);
    if (!mayLook()) return get().activeRide;

    // The ride at hand may have ended unheard: its rider hears of that first.
    const outcome = await resolveWithin(readAtHand(store), LAST_WORD_MS, 'failed');
    const known = isOffScreen && outcome === 'unknown' ? null : get().activeRide;
    if (!mayLook() || isRideUnderWay(known)) return get().activeRide;

    const answer = await openRideReads.get(() => early.take() ?? readOpenRide()).catch(() => null);
    if (!answer || !mayLook()) return get().activeRide;
    const { ride: found, askedAt } = answer;
    if (askedAt < get().rideAsOf) return restoreOpenRide(store)({ isOffScreen }); // the ride it names may have ended since

    if (found && takesPlaceOf(known, found, isOffScreen)) {
      const driver = { driverLocation: null, ...driverLocationPatch(found) };
      set({ activeRide: found, rideAsOf: nextMoment(), cancelledRideId: null, ...driver });
    } else if (!known) set({ activeRide: null, rideAsOf: askedAt });
    return get().activeRide;
  };

/** For everything that tells of no new record, only that there may be one. */
export function lookAgain(store: RideStoreAccess): void {
  nextMoment();
  void restoreOpenRide(store)();
}

const early = createEarlyAnswer<OpenRide>();

/** Asks for the rider's ride before there are screens. Whoever first restores it gets the answer. */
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
    if (failure instanceof UnreadableRide) throw failure; // there is a ride, and the list would be without it
    const rides = await rideService.history({ skipTransientReadRetry: true });
    return rides.find(({ status }) => isOpenRideStatus(status)) ?? null;
  }
}
