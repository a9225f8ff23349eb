import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { extractApiErrorCode } from '@/core/api/apiErrors';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import type { RideCreateRequest } from '../record/bookingTypes';
import { aPlace, aRide } from '../record/testRides';
import { rideService } from '../service/rideService';
import { createRideCreateAttemptTracker, rideCreateRequestIdentity, runRideCreateAttempt } from './rideCreateAttempt';

const CREATE = 'POST /rides/';
const RESULT = 'GET /rides/create-result';

const booking: RideCreateRequest = {
  vehicleType: 'BIKE',
  pickup: aPlace(),
  dropoff: aPlace({ lat: 10.81 }),
  paymentMethod: 'CASH',
  scheduledAt: '2026-01-31T08:30:00+07:00',
  riderNote: 'Cổng sau',
  shareLiveLocation: true,
  voucherCodes: ['TET'],
  expectedTotalVnd: 52_000,
};

/**
 * Makes one ride for each key, as the real server does. `onBooking` may lose the answer before or after the ride is
 * made.
 */
function bookingServer(onBooking: (book: () => ScriptedAnswer) => ScriptedAnswer) {
  const rides = new Map<unknown, ScriptedAnswer>();
  const keyOf = ({ headers }: ReceivedRequest) => headers['Idempotency-Key'];
  const server = scriptServer({
    [CREATE]: (request) =>
      onBooking(() => {
        const key = keyOf(request);
        const made = rides.get(key) ?? { data: { ride: aRide({ id: `ride-${rides.size + 1}` }), candidates: [] } };
        rides.set(key, made);
        return made;
      }),
    [RESULT]: (request) => rides.get(keyOf(request)) ?? { status: 404 },
  });
  return { rides, server, sentKeys: () => server.requests.filter(({ call }) => call === CREATE).map(keyOf) };
}

function aRider() {
  const tracker = createRideCreateAttemptTracker();
  return async (payload = booking) => {
    const attempt = runRideCreateAttempt({
      payload,
      tracker,
      createRide: rideService.createRide,
      findCreateResult: rideService.createResult,
      errorCode: extractApiErrorCode,
    }).then(
      ({ id }) => id,
      (error) => extractApiErrorCode(error) ?? 'failed',
    );
    await jest.advanceTimersByTimeAsync(60_000);
    return attempt;
  };
}

beforeEach(() => {
  jest.useFakeTimers();
});

afterEach(() => {
  jest.useRealTimers();
});

test('if the answer is lost after the ride was made, the ride is found', async () => {
  const { rides } = bookingServer((book) => {
    book();
    return 'lost';
  });
  const press = aRider();
  expect(await press()).toBe('ride-1');
  expect(await press()).toBe('ride-2'); // the first booking is settled, so this is a new one
  expect(rides.size).toBe(2);
});

test('until the outcome is known, another press is the same booking; a changed booking is a new one', async () => {
  let online = false;
  const { rides, sentKeys } = bookingServer((book) => (online ? book() : 'lost'));
  const press = aRider();
  expect(await press()).toBe('failed');
  expect(await press({ ...booking, riderNote: ' Cổng sau ' })).toBe('failed');
  expect(await press({ ...booking, riderNote: 'Cổng trước' })).toBe('failed');
  online = true;
  expect(await press({ ...booking, riderNote: 'Cổng trước' })).toBe('ride-1');
  const [first, second, third, fourth] = sentKeys();
  expect([second === first, third === first, fourth === third]).toEqual([true, false, true]);
  expect(rides.size).toBe(1);
});

test('the next press gets the ride that was made while no answer arrived', async () => {
  let answersArrive = false;
  const { rides, server } = bookingServer((book) => {
    const made = book();
    return answersArrive ? made : 'lost';
  });
  server.answer(RESULT, 'lost');
  const press = aRider();
  expect(await press()).toBe('failed');
  answersArrive = true;
  expect(await press()).toBe('ride-1');
  expect(rides.size).toBe(1);
});

test.each<[string, ScriptedAnswer, boolean]>([
  ['an open ride', { status: 409, data: { code: 'RIDE_OPEN' } }, false],
  ['a changed price', { status: 409, data: { code: 'RIDE_FARE_CHANGED' } }, false],
  ['a slow request', { status: 408, data: { code: 'SLOW' } }, false],
  ['the same booking under way', { status: 409, data: { code: 'IDEMPOTENCY_IN_PROGRESS' } }, true],
  ['trouble in the server', { status: 500, data: { code: 'TROUBLE' } }, true],
])('refused for %s, the booking keeps its key: %s', async (_why, answer, keepsKey) => {
  const { sentKeys, server } = bookingServer(() => answer);
  const press = aRider();
  await press();
  await press();
  expect(sentKeys()[0] === sentKeys()[1]).toBe(keepsKey);
  expect(server.calls().includes(RESULT)).toBe(keepsKey);
});

test.each<[string, Partial<RideCreateRequest>, boolean]>([
  ['the same time written otherwise', { scheduledAt: '2026-01-31T01:30:00.000Z' }, true],
  ['blanks around the note', { riderNote: 'Cổng sau  ' }, true],
  ['the one voucher in the other field', { voucherCodes: undefined, voucherCode: 'TET' }, true],
  ['defaults written out', { serviceKey: 'RIDE', passengerCount: 1, passengerList: [] }, true],
  ['another time', { scheduledAt: '2026-01-31T02:00:00.000Z' }, false],
  ['another vehicle', { vehicleType: 'CAR_GAS_4' }, false],
  ['another drop-off', { dropoff: aPlace({ lat: 10.82 }) }, false],
  ['a stop on the way', { intermediateDestination: aPlace() }, false],
  ['another way to pay', { paymentMethod: 'BANK_TRANSFER' }, false],
  ['another voucher', { voucherCodes: ['TET', 'MOI'] }, false],
  ['somebody who rides along', { passengerCount: 2, passengerList: [{ fullName: 'An' }] }, false],
  ['another price', { expectedTotalVnd: 57_000 }, false],
])('%s: the same booking %s', (_name, change, same) => {
  expect(rideCreateRequestIdentity({ ...booking, ...change }) === rideCreateRequestIdentity(booking)).toBe(same);
});

test('clearing an old key late does not clear the new one', () => {
  const tracker = createRideCreateAttemptTracker();
  const old = tracker.keyFor(booking);
  const key = tracker.keyFor({ ...booking, vehicleType: 'CAR_GAS_4' });
  tracker.clear(old);
  expect(tracker.keyFor({ ...booking, vehicleType: 'CAR_GAS_4' })).toBe(key);
  tracker.clear();
  expect(tracker.keyFor({ ...booking, vehicleType: 'CAR_GAS_4' })).not.toBe(key);
});
