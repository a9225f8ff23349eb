/*
 * Checks what a driver is told after accepting a ride when the server's answer is lost, busy or a
 * conflict. A scripted server answers the acceptance and the later read of the ride separately, so
 * each case pairs one answer with one state of the ride. Fake timers let the waiting for those
 * reads pass at once.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { extractApiErrorCode, Unconfirmed } from '@/core/api/apiErrors';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import type { Ride } from '../record/ride';
import { aRide } from '../record/testRides';
import { rideService } from './rideService';

/**
 * The rides that the scripted server returns share this id; a ride with another id would count as
 * unread.
 */
const { id } = aRide();
const ACCEPT = 'POST /offers/offer-1/accept';
const READ = `GET /rides/${id}`;
const busy = { status: 503, data: { code: 'BUSY' } };
const taken = { status: 409, data: { code: 'RIDE_TAKEN' } };

beforeEach(() => {
  jest.useFakeTimers();
});

afterEach(() => {
  jest.useRealTimers();
});

/**
 * Reduces each outcome to one text: the status of the ride, 'unconfirmed', or the error code of
 * the refusal.
 */
async function accept(isCurrent = () => true): Promise<string | undefined> {
  // Both handlers are attached before the timers advance, so a rejection on the way is already
  // handled.
  const accepted = rideService.acceptAndConfirm(id, 'offer-1', 'me', isCurrent).then(
    (ride) => ride.status,
    (error) => (error instanceof Unconfirmed ? 'unconfirmed' : extractApiErrorCode(error)),
  );
  await jest.advanceTimersByTimeAsync(60_000); // long enough for all reads of the ride
  return accepted;
}

// After a busy answer the ride decides: it is the driver's, it is gone and the refusal stands, or
// it is open or unreadable and the outcome stays unconfirmed. A conflict is looked up too, but if
// the ride is still open its own code is kept. A 403 is final, even though the ride read would
// name this driver.
test.each<[string, ScriptedAnswer, Partial<Ride> | null, string]>([
  ['lost, the ride is mine', 'lost', { status: 'ACCEPTED', driverId: 'me' }, 'ACCEPTED'],
  ['busy, the reservation is mine', busy, { status: 'RESERVED', driverId: 'me' }, 'RESERVED'],
  ['busy, the ride was mine and has ended', busy, { status: 'CANCELLED', driverId: 'me' }, 'CANCELLED'],
  ['busy, the ride is another’s', busy, { status: 'ACCEPTED', driverId: 'him' }, 'BUSY'],
  ['busy, the rider has cancelled', busy, { status: 'CANCELLED' }, 'BUSY'],
  ['busy, the ride is still open', busy, { status: 'SEARCHING' }, 'unconfirmed'],
  ['busy, the invitation is still open', busy, { status: 'RESERVED', activityStatus: 'SCHEDULED' }, 'unconfirmed'],
  ['busy, the invitation has been taken', busy, { status: 'RESERVED', activityStatus: 'TAKEN' }, 'BUSY'],
  ['busy, the ride cannot be read', busy, null, 'unconfirmed'],
  ['a conflict, the ride is mine after all', taken, { status: 'ARRIVED', driverId: 'me' }, 'ARRIVED'],
  ['a conflict, the ride is still open', taken, { status: 'SEARCHING' }, 'RIDE_TAKEN'],
  ['a refusal', { status: 403, data: { code: 'NO' } }, { status: 'ACCEPTED', driverId: 'me' }, 'NO'],
])('an accepted offer, answered with %s', async (_name, answer, ride, end) => {
  const server = scriptServer({ [ACCEPT]: answer, [READ]: ride ? { data: aRide(ride) } : 'lost' });
  expect(await accept()).toBe(end);
  // However the outcome is found, the acceptance itself must not be sent twice.
  expect(server.calls().filter((call) => call === ACCEPT)).toHaveLength(1);
});

test('a lost answer shows no network notice, because the caller tells the driver', async () => {
  useNetworkNoticeStore.setState({ lastShownAt: null });
  scriptServer({ [ACCEPT]: 'lost', [READ]: 'silent' });
  const accepting = rideService.acceptAndConfirm(id, 'offer-1', 'me', () => true);
  // The expectation is attached before time advances, because the promise rejects while the timers
  // run.
  const unconfirmed = expect(accepting).rejects.toThrow(Unconfirmed);
  // Longer than the 4 seconds that `acceptAndConfirm` allows for reading the ride.
  await jest.advanceTimersByTimeAsync(5_000);
  await unconfirmed;
  expect(useNetworkNoticeStore.getState().notice).toBeNull();
});

// Covers both moments: signed out before the ride is read, so no read is sent, and signed out
// while the read is being answered, so its ride is discarded. Both times the driver gets the
// original refusal.
test('a driver who has signed out before the answer gets no ride', async () => {
  let signedIn = true;
  const server = scriptServer({ [ACCEPT]: busy, [READ]: { data: aRide({ status: 'ACCEPTED', driverId: 'me' }) } });
  expect(await accept(() => false)).toBe('BUSY');
  expect(server.calls()).toEqual([ACCEPT]);
  server.answer(READ, () => {
    signedIn = false;
    return { data: aRide({ status: 'ACCEPTED', driverId: 'me' }) };
  });
  expect(await accept(() => signedIn)).toBe('BUSY');
});

// A null offer selects the ride's own path. The successful answer is taken as it is, so no read
// follows.
test('without an offer the ride itself is accepted', async () => {
  const server = scriptServer({ [`POST /rides/${id}/accept`]: { data: aRide({ status: 'ACCEPTED' }) } });
  await rideService.acceptAndConfirm(id, null, 'me', () => true);
  expect(server.calls()).toEqual([`POST /rides/${id}/accept`]);
});
