// Random shifts, on connections that lose and delay messages. Each run has a seed. `RUNS=2000` plays more runs. To repeat
// run 17, use `SEED=16 RUNS=2`: the first run of a process differs from later ones with the same seed.
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { Unconfirmed } from '@/core/api/apiErrors';
import { connectSocket } from '@/core/api/connectSocket';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { serverNow } from '@/core/api/serverClock';
import { testSocket } from '@/core/api/testSocket';
import { useAuthStore } from '@/core/session/authStore';
import type { DispatchOffer, Ride, RideStatus } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { aRide } from '@/rides/record/testRides';
import { rideService } from '@/rides/service/rideService';
import { isOlderRecord } from '@/rides/store/recordOrder';
import { useDriverStore } from './driverStore';
import { offerSecondsLeft } from './offerTiming';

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
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

let seed = 1;
const random = () => {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed / 2_147_483_647;
};
const happens = (share: number) => random() < share;

let named = 0;
const newId = (kind: string) => {
  named += 1;
  return `${kind}-${named}`;
};

type Server = ReturnType<typeof startServer>;

/** `line.trouble` is the share of messages that are lost or late. */
function startServer(line: { trouble: number; isUp: boolean }) {
  const rides: Ride[] = [];
  let offers: DispatchOffer[] = [];
  const ownRides = () => rides.filter(({ driverId, status }) => driverId === ME && isDriverActiveStatus(status));

  const travel = () => pause(happens(line.trouble) ? 8_000 * random() : 300 * random());
  const overTheLine = (answer: (request: ReceivedRequest) => ScriptedAnswer) => {
    return async (request: ReceivedRequest): Promise<ScriptedAnswer> => {
      await travel();
      if (!line.isUp || happens(line.trouble / 2)) return happens(0.3) ? 'silent' : 'lost';
      const sent = structuredClone(answer(request));
      await travel();
      return !line.isUp || happens(line.trouble / 2) ? 'lost' : sent;
    };
  };
  const tell = (event: string, payload: object) => {
    const sent = structuredClone(payload);
    if (!happens(line.trouble)) setTimeout(() => line.isUp && testSocket.emit(event, sent), 100);
  };

  const change = (ride: Ride, status: RideStatus, more: Partial<Ride> = {}) => {
    Object.assign(ride, { status, ...more });
    ride.statusHistory = [...(ride.statusHistory ?? []), { status }];
    tell('ride:updated', ride);
  };
  const endOffer = (offer: DispatchOffer, event: string) => {
    if (!offers.includes(offer)) return;
    offers = offers.filter((other) => other !== offer);
    tell(event, { rideId: offer.id, offerId: offer.offerId });
  };
  /** A driver with a ride gets no other offer, unless a rider is on board. */
  const give = (ride: Ride) => {
    offers = offers.filter(({ id }) => id !== ride.id);
    for (const other of offers) endOffer(other, 'ride:offerExpired');
    rides.push(...rides.splice(rides.indexOf(ride), 1)); // the list keeps the order in which the driver got the rides
    change(ride, 'ACCEPTED', { driverId: ME });
  };

  const search = () => {
    const id = newId('ride');
    const ride = aRide({ id, statusHistory: [{ status: 'SEARCHING' }] });
    rides.push(ride);
    server.answer(
      `GET /rides/${id}`,
      overTheLine(() => (ride.driverId && ride.driverId !== ME ? { status: 404 } : { data: ride })),
    );
    server.answer(
      `POST /rides/${id}/skip`,
      overTheLine(({ body }) => {
        const skipped = offers.filter(({ offerId }) => offerId === (body as DispatchOffer).offerId);
        offers = offers.filter((offer) => !skipped.includes(offer));
        return { data: { skipped: ride.driverId !== ME } };
      }),
    );
    return ride;
  };
  const offer = (ride: Ride) => {
    const offerId = newId('offer');
    const lifeMs = 8_000 + 8_000 * random();
    const offerExpiresAt = new Date(serverNow() + lifeMs).toISOString();
    const source = ownRides().length > 0 ? 'RELAY' : 'NEARBY';
    const made: DispatchOffer = { ...ride, offerId, offerExpiresAt, source };
    offers.push(made);
    tell('ride:new', made);
    setTimeout(endOffer, lifeMs, made, 'ride:offerExpired');
    server.answer(
      `POST /offers/${offerId}/accept`,
      overTheLine(() => {
        if (offers.includes(made)) give(ride);
        return ride.driverId === ME ? { data: ride } : { status: 409 };
      }),
    );
  };

  const server = scriptServer({
    'GET /drivers/me/offers': overTheLine(() => ({ data: { offers } })),
    'GET /rides/': overTheLine(() => ({ data: rides.filter(({ driverId }) => driverId === ME).reverse() })),
  });
  return { rides, openOffers: () => offers, ownRides, change, endOffer, give, search, offer };
}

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

/** One thing that may happen in a second. */
function happenSomething({ rides, openOffers, ownRides, change, endOffer, give, search, offer }: Server) {
  const [ride, next] = ownRides();
  const mayGet = !ride || (ride.status === 'ON_RIDE' && !next);
  const unanswered = rides.find(
    ({ id, status }) => status === 'SEARCHING' && openOffers().every((one) => one.id !== id),
  );
  const [oldest] = openOffers();
  if (mayGet && happens(0.25)) offer(unanswered && happens(0.5) ? unanswered : search());
  else if (mayGet && happens(0.03)) give(search());
  else if (oldest && happens(0.1)) {
    const taken = rides.find(({ id }) => id === oldest.id);
    if (taken) Object.assign(taken, { driverId: 'driver-2', status: 'ACCEPTED' });
    endOffer(oldest, 'ride:taken');
  } else if (next && happens(0.05)) change(next, 'CANCELLED', { cancelledBy: 'RIDER' });
  else if (ride?.status === 'ACCEPTED' && happens(0.05)) change(ride, 'CANCELLED', { cancelledBy: 'RIDER' });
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
      const server = startServer(line);
      const phone = startPhone(server);
      const connect = (isUp: boolean) => {
        line.isUp = isUp;
        testSocket.emit(isUp ? 'connect' : 'disconnect', 'transport close');
      };
      store().subscribe();
      void store().restoreOpenRide();

      let awayUntil = 0; // another app is in front until then
      for (let second = 1; second <= 90; second += 1) {
        happenSomething(server);
        if (happens(0.03)) connect(!line.isUp);
        else if (!line.isUp && happens(0.2)) connect(true);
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
      connect(true);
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
