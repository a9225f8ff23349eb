// For random tests: the server's side of a driver's day.
import { happens, type Line, overTheLine, tell } from '@/core/api/poorLine';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { serverNow } from '@/core/api/serverClock';
import type { DispatchOffer, Ride, RideStatus } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { aRide } from '@/rides/record/testRides';

let named = 0;
const newId = (kind: string) => {
  named += 1;
  return `${kind}-${named}`;
};

/** What the driver does during a ride: the status before and after it. */
const STEPS: Record<string, [RideStatus, RideStatus]> = {
  arrived: ['ACCEPTED', 'ARRIVED'],
  start: ['ARRIVED', 'ON_RIDE'],
  'arrived-dropoff': ['ON_RIDE', 'ARRIVED_DROPOFF'],
  complete: ['ARRIVED_DROPOFF', 'COMPLETED'],
};

export type Server = ReturnType<typeof startServer>;

/** The rides and offers of one driver. */
export function startServer(driver: string, line: Line) {
  const rides: Ride[] = [];
  let offers: DispatchOffer[] = [];
  const ownRides = () => rides.filter(({ driverId, status }) => driverId === driver && isDriverActiveStatus(status));

  const change = (ride: Ride, status: RideStatus, more: Partial<Ride> = {}) => {
    Object.assign(ride, { status, ...more });
    ride.statusHistory = [...(ride.statusHistory ?? []), { status }];
    tell(line, 'ride:updated', ride);
  };
  const endOffer = (offer: DispatchOffer, event: string) => {
    if (!offers.includes(offer)) return;
    offers = offers.filter((other) => other !== offer);
    tell(line, event, { rideId: offer.id, offerId: offer.offerId });
  };
  /** A driver with a ride gets no other offer, unless a rider is on board. */
  const give = (ride: Ride) => {
    offers = offers.filter(({ id }) => id !== ride.id);
    for (const other of offers) endOffer(other, 'ride:offerExpired');
    rides.push(...rides.splice(rides.indexOf(ride), 1)); // the list keeps the order in which the driver got the rides
    change(ride, 'ACCEPTED', { driverId: driver });
  };

  const search = () => {
    const id = newId('ride');
    const ride = aRide({ id, statusHistory: [{ status: 'SEARCHING' }] });
    rides.push(ride);
    answer(`GET /rides/${id}`, () => (ride.driverId && ride.driverId !== driver ? { status: 404 } : { data: ride }));
    answer(`POST /rides/${id}/skip`, ({ body }) => {
      const skipped = offers.filter(({ offerId }) => offerId === (body as DispatchOffer).offerId);
      offers = offers.filter((offer) => !skipped.includes(offer));
      return { data: { skipped: ride.driverId !== driver } };
    });
    for (const [step, [from, to]] of Object.entries(STEPS)) {
      answer(`POST /rides/${id}/${step}`, () => {
        if (ride.driverId === driver && ride.status === from) change(ride, to);
        return ride.status === to ? { data: ride } : { status: 409 };
      });
    }
    const fees = `/rides/${id}/pass-through-fees`;
    answer(`GET ${fees}/options`, () => ({ data: [] }));
    answer(`POST ${fees}/preview`, () => ({ data: { priceSummary: ride.priceSummary, lines: [] } }));
    answer(`PUT ${fees}`, () => ({ data: Object.assign(ride, { paymentSummaryReadyAt: ride.createdAt }) }));
    return ride;
  };
  const offer = (ride: Ride) => {
    const offerId = newId('offer');
    const lifeMs = 8_000 + 8_000 * Math.random();
    const offerExpiresAt = new Date(serverNow() + lifeMs).toISOString();
    const source = ownRides().length > 0 ? 'RELAY' : 'NEARBY';
    const made: DispatchOffer = { ...ride, offerId, offerExpiresAt, source };
    offers.push(made);
    tell(line, 'ride:new', made);
    setTimeout(endOffer, lifeMs, made, 'ride:offerExpired');
    answer(`POST /offers/${offerId}/accept`, () => {
      if (offers.includes(made)) give(ride);
      return ride.driverId === driver ? { data: ride } : { status: 409 };
    });
  };

  const server = scriptServer({});
  const answer = (call: string, how: (request: ReceivedRequest) => ScriptedAnswer) =>
    server.answer(call, overTheLine(line, how));
  answer('GET /drivers/me', () => ({ data: { id: driver, isOnline: true, eligibility: { canReceiveRides: true } } }));
  answer('GET /drivers/me/offers', () => ({ data: { offers } }));
  answer('GET /rides/', () => ({ data: rides.filter(({ driverId }) => driverId === driver).reverse() }));
  return { rides, openOffers: () => offers, ownRides, change, endOffer, give, search, offer };
}

/** One thing that may happen in a second. */
export function happenSomething({ rides, openOffers, ownRides, change, endOffer, give, search, offer }: Server) {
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
