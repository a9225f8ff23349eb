import { expect, test } from '@jest/globals';
import type { DispatchOffer, Ride, RideStatus } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { NOTHING_DISPATCHED } from './dispatchState';
import {
  driverOfferPollIntervalMs,
  driverOfferPollIntervalMsSocketAware,
  jitterOfferPollMs,
  shouldPollDriverOffers,
} from './offerPollRules';
import { blocksNearbyWhileActive, decideOfferIngest, shouldIgnoreOfferRemoval } from './offerRules';
import { hasTimedDispatchOffer, offerSecondsLeft, pickNextQueuedOffer, sortOffersFifo } from './offerTiming';

const NOW = Date.parse('2026-01-31T08:00:00.000Z');
const inSeconds = (seconds: number, from = NOW) => new Date(from + seconds * 1_000).toISOString();
const INVITATION: Partial<Ride> = { status: 'RESERVED', source: 'OWNER', offerId: 'i' };

test.each<[string, Partial<DispatchOffer>, number]>([
  ['1.2 s before its end', { offerExpiresAt: inSeconds(1.2) }, 2],
  ['after its end', { offerExpiresAt: inSeconds(-3) }, 0],
  ['without an end', {}, 6],
  ['with an end that is no time', { offerExpiresAt: 'soon' }, 6],
  ['that follows a ride, without an end', { source: 'RELAY', scheduledAt: inSeconds(900) }, 16],
  ['for later, without an end', { scheduledAt: inSeconds(900) }, 8],
  ['that invites, with an end', { ...INVITATION, offerExpiresAt: inSeconds(90), scheduledAt: inSeconds(7_200) }, 90],
  ['that invites, without an end', { ...INVITATION, scheduledAt: inSeconds(1_860) }, 60],
  ['that invites for a pickup within half an hour', { ...INVITATION, scheduledAt: inSeconds(1_700) }, 0],
  ['that invites for no time', INVITATION, 0],
])('seconds left of an offer %s, shown 4 s ago', (_name, offer, seconds) => {
  expect(offerSecondsLeft(aRide(offer), NOW - 4_000, NOW)).toBe(seconds);
});

test('an offer has a countdown, a search for a reservation only when it was offered', () => {
  const later = { scheduledAt: inSeconds(7_200) };
  expect(hasTimedDispatchOffer(aRide())).toBe(true);
  expect(hasTimedDispatchOffer(aRide({ status: 'ACCEPTED' }), 'o')).toBe(false);
  expect(hasTimedDispatchOffer(aRide(later))).toBe(false);
  expect(hasTimedDispatchOffer(aRide(later), 'o')).toBe(true);
  expect(hasTimedDispatchOffer(aRide({ ...later, source: 'NEARBY' }))).toBe(true);
  expect(hasTimedDispatchOffer(aRide({ ...later, source: 'OWNER', offerId: 'o' }))).toBe(false);
});

test('the next offer is the one that lapses first; those that have lapsed or are held are passed over', () => {
  const now = Date.now();
  const queue = (...offers: Partial<DispatchOffer>[]) =>
    Object.fromEntries(offers.map((offer) => [offer.id, aRide(offer)]));
  const held = { id: 'held', status: 'RESERVED', driverId: 'me', source: 'OWNER', offerId: 'h' } as const;
  const lapsed = { id: 'lapsed', offerExpiresAt: inSeconds(-1, now) };
  expect(pickNextQueuedOffer({})).toBeNull();
  expect(pickNextQueuedOffer(queue({ ...held, offerExpiresAt: inSeconds(3, now) }, lapsed))).toBeNull();

  const [long, short] = [30, 5].map((seconds) => ({ id: `${seconds}`, offerExpiresAt: inSeconds(seconds, now) }));
  expect(pickNextQueuedOffer(queue(lapsed, long, { id: 'endless' }, short))?.id).toBe('5');
  expect(pickNextQueuedOffer(queue(long, { id: 'endless' }))?.id).toBe('endless');

  const offers = [aRide({ id: 'endless' }), aRide(long), aRide({ id: 'endless too' }), aRide(short)];
  expect(sortOffersFifo(offers).map(({ id }) => id)).toEqual(['5', '30', 'endless', 'endless too']);
});

test.each<[RideStatus | null, number, boolean, boolean]>([
  // status          poll   polls  blocks
  [null, 2_500, true, false],
  ['COMPLETED', 2_500, true, false],
  ['ACCEPTED', 3_000, false, true],
  ['ARRIVED', 3_000, false, true],
  ['ON_RIDE', 3_000, true, true],
  ['ARRIVED_DROPOFF', 3_000, false, true],
])('how offers are polled with a ride that is %s', (status, pollMs, polls, blocks) => {
  const ride = status && aRide({ status });
  expect(driverOfferPollIntervalMs(ride)).toBe(pollMs);
  expect(driverOfferPollIntervalMsSocketAware(ride, false)).toBe(pollMs);
  expect(driverOfferPollIntervalMsSocketAware(ride, true)).toBe(8_000);
  expect(shouldPollDriverOffers(ride)).toBe(polls);
  expect(blocksNearbyWhileActive(ride)).toBe(blocks);
});

test('polls are spread by a fifth either way', () => {
  expect([-1, 0, 0.5, 1, 2].map((random) => jitterOfferPollMs(8_000, random))).toEqual([
    6_400, 6_400, 8_000, 9_600, 9_600,
  ]);
});

const onRide = { activeRide: aRide({ id: 'active', status: 'ACCEPTED', driverId: 'me' }) };
const other = aRide({ id: 'other' });

test.each<[string, object, Partial<DispatchOffer>, string]>([
  ['a ride that is over', {}, { status: 'CANCELLED' }, 'ignore'],
  ['the ride under way', onRide, { id: 'active' }, 'ignore'],
  ['the next ride', { heldRelayRide: aRide({ status: 'RESERVED', driverId: 'me' }) }, {}, 'ignore'],
  ['an invitation that they took', { offerCache: { a: aRide({ status: 'RESERVED', driverId: 'me' }) } }, {}, 'ignore'],
  ['a relay offer on the way to a rider', onRide, { source: 'RELAY' }, 'set_pending_relay'],
  ['a second relay offer', { ...onRide, pendingRelayOffer: other }, { source: 'RELAY' }, 'cache_only'],
  ['a nearby offer during a ride', onRide, { source: 'NEARBY' }, 'cache_only'],
  ['the offer on screen', { presentedOfferId: 'a' }, {}, 'update_cache_presented'],
  ['an offer beside another one on screen', { presentedOfferId: 'other' }, {}, 'set_incoming'],
  ['an offer while another one waits', { incomingRequest: other }, {}, 'cache_only'],
  ['the offer that waits', { incomingRequest: aRide({ id: 'a' }) }, {}, 'update_incoming'],
  ['an invitation to a driver who waits', {}, INVITATION, 'set_incoming'],
])('a driver is offered %s', (_name, state, offer, action) => {
  const lanes = { ...NOTHING_DISPATCHED, ...state };
  if (lanes.heldRelayRide) lanes.heldRelayRide = { ...lanes.heldRelayRide, id: 'a' };
  if (lanes.offerCache.a) lanes.offerCache = { a: { ...lanes.offerCache.a, id: 'a' } };
  expect(decideOfferIngest(lanes, aRide({ id: 'a', ...offer }))).toEqual({ action });
});

test.each<[string, Partial<Ride> | null, string | undefined, boolean]>([
  ['an unknown ride', null, 'o', false],
  ['the offer at hand', { offerId: 'o' }, 'o', false],
  ['an earlier offer of the ride', { offerId: 'new' }, 'o', true],
  ['the ride, whatever its offer', { offerId: 'new' }, undefined, false],
  ['a ride of the driver', { status: 'ARRIVED', driverId: 'me', offerId: 'o' }, 'o', true],
  ['a reservation of the driver', { status: 'RESERVED', driverId: 'me', scheduledAt: inSeconds(0) }, 'o', true],
  ['an invitation that waits for an answer', { ...INVITATION, scheduledAt: inSeconds(7_200) }, 'i', false],
])('whether the end of %s is ignored', (_name, ride, offerId, ignored) => {
  const known = ride && aRide({ id: 'a', ...ride });
  const event = { rideId: 'a', offerId };
  expect(shouldIgnoreOfferRemoval({ activeRide: null, heldRelayRide: null, currentOffer: known }, event)).toBe(ignored);
  const isHeld = Boolean(known?.driverId);
  expect(shouldIgnoreOfferRemoval({ activeRide: known, heldRelayRide: null, currentOffer: null }, event)).toBe(isHeld);
});
