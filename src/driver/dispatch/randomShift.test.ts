// Random shifts, on connections that lose and delay messages. Each run has a seed. `RUNS=2000` plays more runs. To repeat
// run 17, use `SEED=16 RUNS=2`: the first run of a process differs from later ones with the same seed.
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { Unconfirmed } from '@/core/api/apiErrors';
import { connectSocket } from '@/core/api/connectSocket';
import { connect, happens } from '@/core/api/poorLine';
import { testSocket } from '@/core/api/testSocket';
import { useAuthStore } from '@/core/session/authStore';
import type { DispatchOffer, Ride, RideStatus } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { rideService } from '@/rides/service/rideService';
import { isOlderRecord } from '@/rides/store/recordOrder';
import { useDriverStore } from './driverStore';
import { offerSecondsLeft } from './offerTiming';
import { happenSomething, type Server, startServer } from './randomServer';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const RUNS = Number(process.env.RUNS ?? 40);
const FIRST_SEED = Number(process.env.SEED ?? 1);
const ME = 'driver-1';
const NEXT: Partial<Record<RideStatus, RideStatus>> = {
  ACCEPTED: 'ARRIVED',
  ARRIVED: 'ON_RIDE',
  ON_RIDE: 'ARRIVED_DROPOFF',
  ARRIVED_DROPOFF: 'COMPLETED',
};

const store = () => useDriverStore.getState();
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

let seed = 1;
const random = () => {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed / 2_147_483_647;
};

let stopWatching = () => {};

/** The driver and their pages: an offer opens one, and its answer closes it. `faults` collects what must never happen. */
function startPhone({ rides, change }: Server) {
  const faults: string[] = [];
  const over = new Set<string | null | undefined>(); // offers and rides whose end the phone knows
  let page: DispatchOffer | null = null;
  let isAnswering = false;

  const showOffer = () => {
    const { incomingRequest: offer, skippingOfferKey, acceptingRideId, activeRide } = store();
    if (!offer || skippingOfferKey || acceptingRideId) return;
    if (activeRide) return store().dismissRequest();
    if (page && page.id !== offer.id) store().markSelfSkipped(page.id);
    open(offer);
  };
  const open = (offer: DispatchOffer) => {
    if (over.has(offer.offerId)) faults.push(`${offer.offerId} came back`);
    page = offer;
    store().markOfferPresented(offer.id);
  };
  const showNextRideOffer = () => {
    const { pendingRelayOffer: offer, activeRide, presentedOfferId } = store();
    if (offer && activeRide && presentedOfferId !== offer.id && offerSecondsLeft(offer) > 0 && !isAnswering)
      open(offer);
  };
  const close = (offer: DispatchOffer) => {
    over.add(offer.offerId);
    if (page?.offerId === offer.offerId) page = null;
  };
  const forget = (offer: DispatchOffer) => {
    close(offer);
    store().dismissOfferLocally(offer.id, offer.offerId);
    store().clearPresentedOffer(offer.id);
  };

  const accept = async (offer: DispatchOffer) => {
    isAnswering = true;
    store().beginAcceptance(offer.id);
    try {
      const ride = await rideService.acceptAndConfirm(offer.id, offer.offerId, ME, () => true);
      if (!isDriverActiveStatus(ride.status)) store().releaseCancelledRide(ride.id);
      else if (!over.has(ride.id)) store().setActiveRide(ride);
      close(offer);
    } catch (failure) {
      if (failure instanceof Unconfirmed) void store().restoreOpenRide();
      else forget(offer);
    }
    store().endAcceptance(offer.id);
    isAnswering = false;
  };
  const skip = async (offer: DispatchOffer) => {
    isAnswering = true;
    over.add(offer.offerId);
    try {
      await store().skipOffer(offer.id, offer.offerId);
      store().clearPresentedOffer(offer.id);
      close(offer);
    } catch {
      over.delete(offer.offerId); // the offer may still be open
    }
    isAnswering = false;
  };
  const lapse = (offer: DispatchOffer) => {
    close(offer);
    store().dismissOfferLocally(offer.id, offer.offerId);
    store().scheduleOfferSyncBurst();
  };

  /** The page of the ride tells the store what it reads, and what the driver has done. */
  const readRide = async () => {
    const rideId = store().activeRide?.id;
    const ride = rideId && (await rideService.getRide(rideId).catch(() => null));
    if (ride) takeRecord(ride);
  };
  const goOn = (ride: Ride) => {
    change(ride, NEXT[ride.status] ?? ride.status);
    takeRecord(structuredClone(ride));
  };
  const takeRecord = (ride: Ride) => {
    const { activeRide } = store();
    if (activeRide?.id !== ride.id || isOlderRecord(ride, activeRide)) return;
    if (isDriverActiveStatus(ride.status)) store().setActiveRide(ride);
    else if (ride.status !== 'COMPLETED') store().releaseCancelledRide(ride.id);
    else if (!store().promoteHeldRelayAfterComplete(ride.id)) store().setActiveRide(null);
    void store().syncOffers();
  };

  const ridesOf = ({ activeRide, heldRelayRide }: ReturnType<typeof store>) => [activeRide?.id, heldRelayRide?.id];
  stopWatching = useDriverStore.subscribe((now, before) => {
    const [has, had] = [ridesOf(now), ridesOf(before)];
    for (const { id, driverId, status } of rides) {
      const isGone = had.includes(id) && !has.includes(id);
      if (isGone && driverId === ME && isDriverActiveStatus(status)) faults.push(`${id} vanished`);
      if (isGone) over.add(id);
      if (!had.includes(id) && has.includes(id) && over.has(id)) faults.push(`${id} came back`);
    }
    setTimeout(showOffer); // screens are drawn after the change
  });
  const hearEnd = ({ offerId }: { offerId: string }) => over.add(offerId);
  const hearRide = ({ id, status }: Ride) => status === 'CANCELLED' && over.add(id);
  testSocket.prependListener('ride:taken', hearEnd).prependListener('ride:offerExpired', hearEnd);
  testSocket.prependListener('ride:updated', hearRide);

  return {
    faults,
    page: () => page,
    /** What the driver does in this second. */
    act() {
      showNextRideOffer();
      if (page && ridesOf(store()).includes(page.id)) page = null; // the page now shows the ride
      const ride = rides.find(({ id, driverId }) => id === store().activeRide?.id && driverId === ME);
      if (isAnswering) return;
      if (!page && ride && isDriverActiveStatus(ride.status) && happens(0.25)) return goOn(ride);
      if (!page) return happens(0.3) ? void readRide() : undefined;
      if (over.has(page.offerId)) forget(page);
      else if (offerSecondsLeft(page) === 0) lapse(page);
      else if (happens(0.2)) void accept(page);
      else if (happens(0.1)) void skip(page);
    },
  };
}

/** Like the home, asks for offers regularly, and more often without a socket. */
function poll(second: number, isUp: boolean) {
  const { activeRide, syncOffers, restoreOpenRide } = store();
  if (activeRide && activeRide.status !== 'ON_RIDE') return;
  if (second % (isUp ? 8 : 3) === 0) void syncOffers();
  if (!isUp && second % 9 === 0) void restoreOpenRide();
}

/** Requests that are still running end before the next run. */
async function endRun() {
  stopWatching();
  store().reset();
  testSocket.removeAllListeners();
  testSocket.io.removeAllListeners();
  await pass(60_000);
}

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(Math, 'random').mockImplementation(random);
  jest.spyOn(console, 'warn').mockImplementation(() => {}); // each lost reading logs one
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: ME, role: 'driver' } as never });
});
afterEach(async () => {
  await endRun();
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test.each([
  ['a good line', 0.02],
  ['a very bad line', 0.3],
])(
  'on %s no ride vanishes, no offer comes back, and in the end the phone knows the rides of the server',
  async (_name, trouble) => {
    const wrong: unknown[] = [];
    for (let run = FIRST_SEED; run < FIRST_SEED + RUNS; run += 1) {
      seed = run;
      const line = { trouble, isUp: true };
      connectSocket(`token ${run}`);
      const server = startServer(ME, line);
      const phone = startPhone(server);
      store().subscribe();
      void store().restoreOpenRide();

      let awayUntil = 0; // another app is in front until then
      for (let second = 1; second <= 90; second += 1) {
        happenSomething(server);
        if (happens(0.03)) connect(line, !line.isUp);
        else if (!line.isUp && happens(0.2)) connect(line, true);
        if (happens(0.02)) awayUntil = second + 20 * random();
        if (second >= awayUntil) {
          if (awayUntil) void store().syncOffers();
          awayUntil = 0;
          phone.act();
          poll(second, line.isUp);
        }
        await pass(1_000);
      }

      line.trouble = 0;
      await pass(60_000);
      connect(line, true);
      await pass(30_000);
      const { activeRide, heldRelayRide, incomingRequest } = store();
      const known = [activeRide, heldRelayRide].map((ride) => ride && `${ride.id} ${ride.status}`);
      const truth = [0, 1]
        .map((at) => server.ownRides()[at])
        .map((ride) => (ride ? `${ride.id} ${ride.status}` : null));
      if (`${known}` !== `${truth}`) phone.faults.push(`knows ${known} in place of ${truth}`);
      if (incomingRequest) phone.faults.push(`${incomingRequest.offerId} waits for nothing`);

      for (const ride of server.ownRides()) server.change(ride, 'COMPLETED');
      await pass(1_000);
      line.isUp = false;
      server.offer(server.search()); // its event is lost
      await pass(1_000);
      line.isUp = true;
      poll(8, true);
      await pass(3_000);
      if (phone.page()?.id !== server.openOffers()[0].id) phone.faults.push('an open offer is not shown');
      if (phone.faults.length > 0) wrong.push([run, ...phone.faults]);
      await endRun();
    }
    expect(wrong).toEqual([]);
  },
  5_000 + RUNS * 200,
);
