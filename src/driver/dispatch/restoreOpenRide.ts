import { answerStatus } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { useAuthStore } from '@/core/session/authStore';
import type { Ride, RideStatus } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverHomeSchedules } from '@/rides/schedule/tripTexts';
import { rideService } from '@/rides/service/rideService';
import { tellOfCancellation } from './cancellationNotice';
import { type DispatchAccess, type DispatchState, leaving, without } from './dispatchState';
import { tellOfHeldRide } from './heldRideNotice';
import { syncOffers } from './syncOffers';

const AGAIN_AFTER_MS = 5_000;

let moment = 0;

/** Something has happened to the driver's rides: a list that was asked for before this moment is too old. */
export function nextMoment(): number {
  moment += 1;
  return moment;
}

const NONE = { askedAt: 0, found: Promise.resolve<Ride | null>(null) };
let newest = NONE;
let nextTry: ReturnType<typeof setTimeout> | undefined;
/** Until then, a ride that the app finds may be known to the driver from its last run. */
let areRidesKnown = false;

/** Finds the driver's rides on the server. Answers the active one; never fails, but tries again until it knows them. */
export function restoreOpenRide(store: DispatchAccess, isRepeated = false): Promise<Ride | null> {
  clearTimeout(nextTry);
  const askedAt = nextMoment();
  newest = { askedAt, found: restore(store, askedAt, isRepeated) };
  return newest.found;
}

/** Nobody waits for the driver's rides any more. */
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
  const isCurrent = () => isSameSession() && askedAt === moment && standingOf(get()) === standingOf(before);
  const tryAgain = () => {
    set({ isActiveRideRead: false });
    nextTry = setTimeout(restoreOpenRide, AGAIN_AFTER_MS, store, true);
  };
  /** The rides have gone on since they were asked for: asks again, unless somebody else has done so. */
  const startOver = () => {
    if (!isSameSession()) return null;
    return newest.askedAt === askedAt ? restoreOpenRide(store, isRepeated) : newest.found;
  };

  const history = await rideService.history({ skipNetworkNotice: isRepeated }).catch(() => null);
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

/** Which rides the driver has, and how far they are. */
const standingOf = ({ activeRide, heldRelayRide }: DispatchState) =>
  [activeRide, heldRelayRide].map((ride) => ride && `${ride.id} ${ride.status}`).join();

const readAgain = (ride: Ride) => rideService.getRide(ride.id).catch(() => ride);

/** A list without the ride under way does not end it: the driver is paid by the positions that are taken meanwhile. */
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
  /** What came while the rides were read may be newer. The sync that follows reads the active ride again. */
  const unlessNews = (read: Ride | null, lane: 'activeRide' | 'heldRelayRide') =>
    state[lane] !== before[lane] && state[lane]?.id === read?.id ? state[lane] : read;
  set({
    ...(isKnown // what was offered during the ride stays
      ? { offerCache: without(offerCache, nextId), ...leaving(state, nextId, ['pendingRelayOffer']) }
      : { offerCache: {}, pendingRelayOffer: null, presentedOfferId: ride.id }),
    ...(!isKnown && presentedOfferId !== ride.id && { foundRideId: ride.id }),
    activeRide: unlessNews(ride, 'activeRide'),
    isActiveRideRead: true,
    heldRelayRide: unlessNews(next, 'heldRelayRide'),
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
 * Of the driver's rides the one under way, and the one that follows it. On the way to a rider, the pickup of a reservation
 * may fall due: both rides wait for their driver then, who stays with the first and keeps the other.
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

/** A list may hold rides that were offered to this driver and went to another one. */
function isOwnRide({ driverId }: Ride): boolean {
  const { profile } = useAuthStore.getState();
  return !driverId || !profile || driverId === profile.id;
}

/** Rides of the driver were cancelled while nobody could say so. */
function tellOfCancellations(before: DispatchState, rides: readonly Ride[]): void {
  for (const ride of rides) tellOfCancellation(before, ride);
}
