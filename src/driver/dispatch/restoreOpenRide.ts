import { answerStatus } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { useAuthStore } from '@/core/session/authStore';
import type { Ride, RideStatus } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverHomeSchedules } from '@/rides/schedule/tripTexts';
import { rideService } from '@/rides/service/rideService';
import { tellOfCancellation } from './cancellationNotice';
import { type DispatchAccess, type DispatchState, without, withoutRide } from './dispatchState';
import { tellOfHeldRide } from './heldRideNotice';
import { syncOffers } from './syncOffers';

const AGAIN_AFTER_MS = 5_000;

let moment = 0;

/** Call this when the driver's rides have changed: lists that were requested earlier are outdated. */
export function nextMoment(): number {
  moment += 1;
  return moment;
}

const NONE = { askedAt: 0, found: Promise.resolve<Ride | null>(null) };
let newest = NONE;
let nextTry: ReturnType<typeof setTimeout> | undefined;
/** False until the rides have been read once: the driver may know them from before a restart, so they are not announced. */
let areRidesKnown = false;

/** Reads the driver's rides and returns the active one. Never fails: it tries again every few seconds until it succeeds. */
export function restoreOpenRide(store: DispatchAccess, isRepeated = false): Promise<Ride | null> {
  clearTimeout(nextTry);
  const askedAt = nextMoment();
  newest = { askedAt, found: restore(store, askedAt, isRepeated) };
  return newest.found;
}

/** Drops the readings that are running, and plans no further ones. */
export function endRestores(): void {
  clearTimeout(nextTry);
  nextMoment();
  newest = NONE;
  areRidesKnown = false;
}

async function restore(store: DispatchAccess, askedAt: number, isRepeated: boolean): Promise<Ride | null> {
  const { get, set } = store;
  const isSameSession = captureApiAuthSession();
  const before = get();
  const isCurrent = () => isSameSession() && askedAt === moment && ridesAndStatuses(get()) === ridesAndStatuses(before);
  const tryAgain = () => {
    set({ isActiveRideRead: false });
    nextTry = setTimeout(restoreOpenRide, AGAIN_AFTER_MS, store, true);
  };
  /** The rides have changed since the list was requested: reads them again, or waits for a newer reading. */
  const startOver = () => {
    if (!isSameSession()) return null;
    return newest.askedAt === askedAt ? restoreOpenRide(store, isRepeated) : newest.found;
  };

  const options = { skipNetworkNotice: isRepeated, skipTransientReadRetry: isRepeated };
  const history = await rideService.history(options).catch(() => null);
  if (!isCurrent()) return startOver();
  if (!history) {
    tryAgain();
    return null;
  }
  const own = history.filter(isOwnRide);
  set({ homeScheduledRides: driverHomeSchedules(own) });
  tellOfCancellations(before, own);

  const { primary, next, locked } = openRidesIn(own, before);
  const present = await (primary ? readAgain(primary) : readUnlisted(before.activeRide, history));
  if (!isCurrent()) return startOver();
  if (!present || !isDriverActiveStatus(present.status)) {
    if (present) tellOfCancellations(before, [present]);
    return settleWithoutRide(store, primary ? null : locked);
  }
  const following = next && (await readAgain(next));
  if (!isCurrent()) return startOver();

  const isNext = following && (isDriverActiveStatus(following.status) || isLockedNext(following));
  settleWithRide(store, before, present, isNext ? following : null);
  void syncOffers(store);
  return get().activeRide;
}

const ridesAndStatuses = ({ activeRide, heldRelayRide }: DispatchState) =>
  [activeRide, heldRelayRide].map((ride) => ride && `${ride.id} ${ride.status}`).join();

const readAgain = (ride: Ride) => rideService.getRide(ride.id).catch(() => ride);

/** A list may lack the active ride. That does not end it, because drivers are paid by the positions recorded during it. */
async function readUnlisted(ride: Ride | null, listed: readonly Ride[]): Promise<Ride | null> {
  if (!ride || listed.some(({ id }) => id === ride.id)) return null;
  const present = await rideService.getRide(ride.id).catch((error) => (answerStatus(error) === 404 ? null : ride));
  return present && isOwnRide(present) ? present : null;
}

function settleWithRide({ get, set }: DispatchAccess, before: DispatchState, ride: Ride, next: Ride | null): void {
  const state = get();
  const { activeRide, heldRelayRide, offerCache, presentedOfferId } = state;
  const isKnown = activeRide?.id === ride.id;
  const nextId = next?.id ?? '';
  /** An event may have brought a newer record since the request. The next sync reads the active ride again. */
  const unlessReplaced = (read: Ride | null, lane: 'activeRide' | 'heldRelayRide') =>
    state[lane] !== before[lane] && state[lane]?.id === read?.id ? state[lane] : read;
  set({
    ...(isKnown // the ride is known: keep what was offered during it
      ? { offerCache: without(offerCache, nextId), ...withoutRide(state, nextId, ['pendingRelayOffer']) }
      : { offerCache: {}, pendingRelayOffer: null, presentedOfferId: ride.id }),
    ...(!isKnown && presentedOfferId !== ride.id && { foundRideId: ride.id }),
    activeRide: unlessReplaced(ride, 'activeRide'),
    isActiveRideRead: true,
    heldRelayRide: unlessReplaced(next, 'heldRelayRide'),
    incomingRequest: null,
  });
  const isNew = isKnown && areRidesKnown && heldRelayRide?.id !== nextId;
  const wasReserved = next?.scheduledPhase === 'OWNER_LOCKED';
  if (isNew && !wasReserved && isDriverActiveStatus(next?.status)) tellOfHeldRide(nextId);
  areRidesKnown = true;
}

async function settleWithoutRide(store: DispatchAccess, heldRelayRide: Ride | null): Promise<null> {
  areRidesKnown = true;
  store.set({ activeRide: null, isActiveRideRead: true, pendingRelayOffer: null, heldRelayRide });
  await syncOffers(store);
  return null;
}

/**
 * The ride under way and the one after it. If a reservation falls due while the driver is on the way to another rider,
 * they go on to that rider, and the reservation comes next.
 */
function openRidesIn(rides: readonly Ride[], { activeRide, heldRelayRide }: DispatchState) {
  const known = rides.filter(({ id }) => id === activeRide?.id);
  const first = (...statuses: RideStatus[]) =>
    [...known, ...rides].find(({ status }) => statuses.includes(status)) ?? null;
  const locked = rides.find(isLockedNext) ?? null;
  const withRider = first('ARRIVED_DROPOFF') ?? first('ON_RIDE');
  const toPickup = first('ACCEPTED', 'ARRIVED');
  const primary = withRider ?? toPickup;
  const held = rides.find(({ id }) => id === heldRelayRide?.id && id !== primary?.id) ?? null;
  return { primary, next: withRider ? (toPickup ?? locked) : held, locked };
}

const isLockedNext = ({ status, scheduledPhase, driverId }: Ride) =>
  status === 'RESERVED' && scheduledPhase === 'OWNER_LOCKED' && Boolean(driverId);

/** The list may contain rides that were offered to this driver but accepted by another. */
function isOwnRide({ driverId }: Ride): boolean {
  const { profile } = useAuthStore.getState();
  return !driverId || !profile || driverId === profile.id;
}

/** The events of these cancellations may have been lost while the phone was offline. */
function tellOfCancellations(before: DispatchState, rides: readonly Ride[]): void {
  for (const ride of rides) tellOfCancellation(before, ride);
}
