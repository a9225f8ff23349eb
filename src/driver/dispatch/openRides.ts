import { captureApiAuthSession } from '@/core/api/apiToken';
import { useAuthStore } from '@/core/session/authStore';
import { showRideNotice } from '@/rides/live/rideNoticeStore';
import { driverRideTransitionNotice } from '@/rides/live/rideTransitionNotices';
import type { Ride, RideStatus } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverHomeSchedules } from '@/rides/schedule/tripTexts';
import { rideService } from '@/rides/service/rideService';
import type { DispatchAccess } from './dispatchState';
import { syncOffers } from './offerSync';

let updates = 0;

/** The driver's rides have changed: a list that was asked for before is history. */
export function noteRideUpdate(): number {
  updates += 1;
  return updates;
}

let restores = 0;
let newest: Promise<Ride | null> = Promise.resolve(null);

/** Finds the driver's rides on the server. Answers the active one; never fails. */
export const restoreOpenRide = (store: DispatchAccess) => (): Promise<Ride | null> => {
  restores += 1;
  newest = restore(store, restores);
  return newest;
};

async function restore(store: DispatchAccess, number: number): Promise<Ride | null> {
  const { get, set } = store;
  const isSameSession = captureApiAuthSession();
  const update = noteRideUpdate();
  const before = get();
  const isNewest = () => restores === number;
  const isCurrent = () =>
    isSameSession() &&
    isNewest() &&
    get().activeRide === before.activeRide &&
    get().heldRelayRide === before.heldRelayRide;
  const whatIsKnown = () => {
    if (!isSameSession()) return null;
    return isNewest() ? get().activeRide : newest;
  };

  const history = await rideService.history().catch(() => null);
  if (!isCurrent()) return whatIsKnown();
  if (!history) return null;
  const own = history.filter(isOwnRide);
  if (update === updates) set({ homeScheduledRides: driverHomeSchedules(own) });
  tellOfCancellation(store, before.activeRide, own);

  const { primary, next, locked } = openRidesIn(own);
  if (!primary) return settleWithoutRide(store, locked);
  const present = await readAgain(primary);
  if (!isCurrent()) return whatIsKnown();
  if (!isDriverActiveStatus(present.status)) {
    tellOfCancellation(store, before.activeRide, [present]);
    return settleWithoutRide(store, null);
  }
  const following = next && (await readAgain(next));
  if (!isCurrent()) return whatIsKnown();

  set({
    activeRide: present,
    isActiveRideRead: true,
    heldRelayRide: following && (isDriverActiveStatus(following.status) || isLockedNext(following)) ? following : null,
    incomingRequest: null,
    pendingRelayOffer: null,
    offerCache: {},
    presentedOfferId: present.id,
  });
  void syncOffers(store)();
  return present;
}

const readAgain = (ride: Ride) => rideService.getRide(ride.id).catch(() => ride);

async function settleWithoutRide(store: DispatchAccess, heldRelayRide: Ride | null): Promise<null> {
  store.set({ activeRide: null, isActiveRideRead: true, pendingRelayOffer: null, heldRelayRide });
  await syncOffers(store)();
  return null;
}

/** Of the driver's rides the one under way, and the one that follows it. */
function openRidesIn(rides: readonly Ride[]) {
  const first = (...statuses: RideStatus[]) => rides.find(({ status }) => statuses.includes(status)) ?? null;
  const locked = rides.find(isLockedNext) ?? null;
  const withRider = first('ARRIVED_DROPOFF') ?? first('ON_RIDE');
  const toPickup = first('ACCEPTED', 'ARRIVED');
  return { primary: withRider ?? toPickup, next: withRider && (toPickup ?? locked), locked };
}

const isLockedNext = ({ status, scheduledPhase, driverId }: Ride) =>
  status === 'RESERVED' && scheduledPhase === 'OWNER_LOCKED' && Boolean(driverId);

/** A list may hold rides that were offered to this driver and went to another one. */
function isOwnRide({ driverId }: Ride): boolean {
  const { profile } = useAuthStore.getState();
  return !driverId || !profile || driverId === profile.id;
}

/** The ride that the driver was on was cancelled while nobody could say so. */
function tellOfCancellation({ set }: DispatchAccess, known: Ride | null, rides: readonly Ride[]): void {
  const ended = rides.find(({ id, status }) => id === known?.id && status === 'CANCELLED');
  if (!ended) return;
  showRideNotice(driverRideTransitionNotice(known, ended));
  set({ recoveredCancellationRideId: ended.id });
}
