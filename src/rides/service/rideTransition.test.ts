/*
 * Checks how a step of a ride is settled when its answer is lost or is a conflict: the step is
 * sent once, the ride is read, and the record decides. The table `steps` pairs each step with
 * records that prove it and records that do not, and one test runs them all against a scripted
 * server. `outcomeOf` turns every ending into a value that can be compared. The other tests cover
 * cancelling, a change of account, the server's clock and the request bodies. Both the token and
 * the clock offset outlive a test, so they are set again.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { extractApiErrorCode, Unconfirmed } from '@/core/api/apiErrors';
import { setApiAuthToken } from '@/core/api/apiToken';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import type { Ride } from '../record/ride';
import { aPlace, aPriceSummary, aRide } from '../record/testRides';
import { rideService } from './rideService';

/**
 * The ride that is read must have this id, or it confirms nothing.
 */
const { id } = aRide();
const READ = `GET /rides/${id}`;
const at = '2026-01-31T02:00:00.000Z';
const here = { lat: 10.7769, lng: 106.7009, accuracy: 8, sampledAt: 1 };
const place = aPlace();

beforeEach(() => {
  jest.useFakeTimers();
  // Some tests below sign in as someone else, so each test starts again from the same account.
  setApiAuthToken('token-1');
});

afterEach(() => {
  jest.useRealTimers();
});

/** The result of a call: the ride, the code of a refusal, or 'unconfirmed'. */
async function outcomeOf(call: Promise<Ride>): Promise<Ride | string | undefined> {
  try {
    return await call;
  } catch (error) {
    // `Unconfirmed` is checked first. An error that has no code either ends as 'failed', which is
    // what a change of account gives.
    return error instanceof Unconfirmed ? 'unconfirmed' : (extractApiErrorCode(error) ?? 'failed');
  }
}

const movedPickup = { pickupLat: place.lat, pickupLng: place.lng, pickupAddress: place.address };
const movedDropoff = { dropoffLat: place.lat, dropoffLng: place.lng, dropoffAddress: place.address };
const change = (changeNumber: number, next = place) => ({ changeNumber, next });
const published = { status: 'ARRIVED_DROPOFF', paymentSummaryReadyAt: at } as const;
/**
 * A fee of 0 is the same as no fee: `savedFees` has no parking, yet it proves that this list was
 * stored.
 */
const fees = [
  { id: 'toll', amountVnd: 35_000 },
  { id: 'parking', amountVnd: 0 },
];
const savedFees = [{ id: 'toll', amountVnd: 35_000 }];

interface Step {
  name: string;
  path: string;
  /**
   * A function, because the same step is sent again for every combination of answer and record.
   */
  send: () => Promise<Ride>;
  /** Records of the ride after the step was done, and records that can also exist without it. */
  done: Partial<Ride>[];
  /**
   * The first record of `done` and of `notDone` is also used after a 409, so it must give the same
   * verdict there.
   */
  notDone: Partial<Ride>[];
}

const steps: Step[] = [
  {
    name: 'arrival at the pickup',
    path: 'arrived',
    // The driver arrives at the pickup as it was moved at `at`. A ride whose pickup moved a minute
    // later does not prove this arrival. A cancelled ride does settle the step, so the caller gets
    // to see the end of the ride.
    send: () => rideService.arrived(id, here, { pickupChangedAt: at }),
    done: [{ status: 'ARRIVED', arrivedAt: at, pickupChangedAt: at }, { status: 'CANCELLED' }],
    notDone: [
      { status: 'ACCEPTED' },
      { status: 'ARRIVED', arrivedAt: at, pickupChangedAt: '2026-01-31T02:01:00.000Z' },
    ],
  },
  {
    name: 'start of the trip',
    path: 'start',
    send: () => rideService.start(id, here),
    done: [{ status: 'ON_RIDE', startedAt: at }, { status: 'CANCELLED' }],
    notDone: [{ status: 'ARRIVED', arrivedAt: at }],
  },
  {
    name: 'arrival at the stop on the way',
    path: 'arrived-intermediate-destination',
    // An arrival time alone is not enough, since the stop may have been moved: latitude 10.9 is
    // not the expected 10.8. Unlike at the pickup, a cancelled ride does not settle this step.
    send: () =>
      rideService.arrivedIntermediateDestination(id, here, { expectedDestination: { lat: 10.8, lng: 106.7 } }),
    done: [
      { intermediateDestinationArrivedAt: at, intermediateDestinationLat: 10.8, intermediateDestinationLng: 106.7 },
    ],
    notDone: [
      { intermediateDestinationLat: 10.8, intermediateDestinationLng: 106.7 },
      { intermediateDestinationArrivedAt: at, intermediateDestinationLat: 10.9, intermediateDestinationLng: 106.7 },
      { status: 'CANCELLED' },
    ],
  },
  {
    name: 'arrival at the drop-off',
    path: 'arrived-dropoff',
    // The number of changes must match as well as the place. With a count of 2 the drop-off has
    // been moved again since the driver saw it, even if it is back at the same point.
    send: () =>
      rideService.arrivedDropoff(id, here, {
        confirmFarAway: true,
        expectedDestination: { lat: place.lat, lng: place.lng, changeCount: 1 },
      }),
    done: [{ arrivedDropoffAt: at, ...movedDropoff, dropoffChangeCount: 1 }],
    notDone: [{ arrivedDropoffAt: at, ...movedDropoff, dropoffChangeCount: 2 }, { arrivedDropoffAt: at }],
  },
  {
    name: 'publishing of the total',
    path: 'pass-through-fees',
    // Three things must hold together: the total is published, the fees are the ones sent, and the
    // total is the expected one. Each record in `notDone` breaks one of them, for example parking
    // at 5,000 instead of 0, or a total of 57,000 instead of 52,000.
    send: () =>
      rideService.updatePassThroughFees(id, fees, {
        publishPaymentSummary: true,
        allowPublishedFeeEdit: true,
        expectedTotalVnd: 52_000,
      }),
    done: [{ ...published, passThroughFees: savedFees }],
    notDone: [
      { status: 'ARRIVED_DROPOFF', passThroughFees: savedFees },
      { ...published, passThroughFees: [...savedFees, { id: 'parking', amountVnd: 5_000 }] },
      { ...published, passThroughFees: [{ id: 'toll', amountVnd: 30_000 }] },
      { ...published, passThroughFees: savedFees, priceSummary: aPriceSummary({ customerPaysTotalVnd: 57_000 }) },
    ],
  },
  {
    name: 'completion',
    path: 'complete',
    send: () =>
      rideService.complete(id, { cashCollected: true, bankTransferReceived: false, expectedTotalVnd: 52_000 }),
    done: [{ status: 'COMPLETED' }],
    notDone: [{ ...published }],
  },
  {
    name: 'move of the pickup',
    path: 'change-pickup',
    // With a quote, the place alone proves nothing, because the pickup may have been there before.
    // `pickupChangedAt` must be set too.
    send: () => rideService.changePickup(id, place, 'quote-1'),
    done: [{ ...movedPickup, pickupChangedAt: at }],
    notDone: [{ pickupChangedAt: at }, { ...movedPickup }],
  },
  {
    name: 'second move of the drop-off',
    path: 'change-dropoff',
    // One change came before, so this is change number 2. If the ride has moved on to change 3,
    // entry 2 of the history still proves it. Without that entry the present place proves nothing,
    // because change 3 may have led there.
    send: () => rideService.changeDropoff(id, place, 'quote-1', 1),
    done: [
      { ...movedDropoff, dropoffChangeCount: 2 },
      { dropoffChangeCount: 3, dropoffChangeHistory: [change(1), change(2), change(3, aPlace({ lat: 11 }))] },
    ],
    notDone: [
      { ...movedDropoff, dropoffChangeCount: 1 },
      { dropoffChangeCount: 2 },
      { ...movedDropoff, dropoffChangeCount: 3, dropoffChangeHistory: [change(3)] },
    ],
  },
  {
    name: 'move of the drop-off without a quote',
    path: 'change-dropoff',
    // Without a quote only the place is compared, so a higher change count does not help.
    send: () => rideService.changeDropoff(id, place),
    done: [{ ...movedDropoff }],
    notDone: [{ dropoffChangeCount: 1 }],
  },
];

const writeTo = (path: string) => `${path === 'pass-through-fees' ? 'PUT' : 'POST'} /rides/${id}/${path}`;

test.each(steps)(
  '$name without an answer: sent once, and the ride says whether it was done',
  async ({ path, send, done, notDone }) => {
    const write = writeTo(path);
    // Four ways not to know the outcome: no answer, a timeout, a gateway error, and a success
    // without a ride in it.
    for (const answer of ['lost', { status: 408 }, { status: 502 }, { data: '' }] satisfies ScriptedAnswer[]) {
      for (const fields of done) {
        const server = scriptServer({ [write]: answer, [READ]: { data: aRide(fields) } });
        expect(await outcomeOf(send())).toEqual(aRide(fields));
        // One write and one read. A second write could repeat a step that was already done.
        expect(server.calls()).toEqual([write, READ]);
      }
      for (const fields of notDone) {
        scriptServer({ [write]: answer, [READ]: { data: aRide(fields) } });
        expect(await outcomeOf(send())).toBe('unconfirmed');
      }
    }
    // After a conflict the ride is read as well, but if the step was not done, the server's refusal counts.
    const conflict = { status: 409, data: { code: 'RIDE_STATE_CHANGED' } };
    scriptServer({ [write]: conflict, [READ]: { data: aRide(done[0]) } });
    expect(await outcomeOf(send())).toEqual(aRide(done[0]));
    scriptServer({ [write]: conflict, [READ]: { data: aRide(notDone[0]) } });
    expect(await outcomeOf(send())).toBe('RIDE_STATE_CHANGED');
  },
);

const CANCEL = `POST /rides/${id}/cancel`;

// A started trip settles a cancellation only while the outcome is unknown; after a 409 the refusal
// is what counts. The rows with one request are refusals that leave no doubt, so the ride is not
// read.
test.each<[string, ScriptedAnswer, ScriptedAnswer, string, number]>([
  // the answer, the ride that is read → result, requests
  ['lost; the trip had started', 'lost', { data: aRide({ status: 'ON_RIDE' }) }, 'ON_RIDE', 2],
  ['lost; the driver is on their way', 'lost', { data: aRide({ status: 'ACCEPTED' }) }, 'unconfirmed', 2],
  ['lost; the ride cannot be read either', 'lost', 'lost', 'unconfirmed', 2],
  ['lost; another ride is read', 'lost', { data: aRide({ id: 'x', status: 'CANCELLED' }) }, 'unconfirmed', 2],
  [
    'a conflict; the trip had started',
    { status: 409, data: { code: 'X' } },
    { data: aRide({ status: 'ON_RIDE' }) },
    'X',
    2,
  ],
  [
    'a changed search',
    { status: 409, data: { code: 'RIDE_CANCEL_STATE_CHANGED' } },
    'lost',
    'RIDE_CANCEL_STATE_CHANGED',
    1,
  ],
  ['too early for a no-show', { status: 409, data: { code: 'NO_SHOW_TOO_EARLY' } }, 'lost', 'NO_SHOW_TOO_EARLY', 1],
  ['refused', { status: 400, data: { code: 'NO' } }, 'lost', 'NO', 1],
])('cancelling, answered %s', async (_name, answer, readBack, end, requests) => {
  const server = scriptServer({ [CANCEL]: answer, [READ]: readBack });
  const outcome = await outcomeOf(rideService.cancel(id, 'Khách huỷ'));
  // A settled cancellation gives the ride, which is compared by its status; any other outcome is
  // already text.
  expect(typeof outcome === 'object' ? outcome.status : outcome).toBe(end);
  expect(server.calls()).toHaveLength(requests);
});

test('a ride that is read after a change of the account settles nothing', async () => {
  // The account changes while the read is under way. The cancelled ride that comes back would
  // otherwise confirm the step for the wrong account.
  const signInAsAnother = () => {
    setApiAuthToken('token-2');
    return { data: aRide({ status: 'CANCELLED' }) };
  };
  scriptServer({ [CANCEL]: 'lost', [READ]: signInAsAnother });
  expect(await outcomeOf(rideService.cancel(id, 'Khách huỷ'))).toBe('failed');

  const server = scriptServer({
    // Here the account changes during the write itself, so the ride is not even read.
    [CANCEL]: () => {
      setApiAuthToken('token-3');
      return 'lost';
    },
  });
  expect(await outcomeOf(rideService.cancel(id, 'Khách huỷ'))).toBe('failed');
  expect(server.calls()).toEqual([CANCEL]);
});

test('the time of a position follows the server’s clock, even if the phone’s clock is wrong', async () => {
  const AHEAD_MS = 60_000;
  const answerAhead = (aheadMs: number) => ({ headers: { date: new Date(Date.now() + aheadMs).toUTCString() } });
  const server = scriptServer({ [READ]: () => answerAhead(AHEAD_MS) });
  // The answer holds no ride, so the call fails, but its date header is enough to learn the
  // difference between the clocks.
  await rideService.getRide(id).catch(() => {});
  const now = { ...here, sampledAt: Date.now() };
  for (const step of ['arrived', 'start', 'arrivedIntermediateDestination', 'arrivedDropoff'] as const) {
    await rideService[step](id, now).catch(() => {});
    // `arrived` sends the time at the top of the body, `start` inside `position`. If neither is
    // there, the 0 makes the comparison fail.
    const body = server.requests.at(-1)?.body as { sampledAt?: number; position?: { sampledAt: number } };
    const sampledAt = body.sampledAt ?? body.position?.sampledAt ?? 0;
    // The date header has whole seconds, so the measured difference can be off by almost 1,000 ms.
    expect(Math.abs(sampledAt - now.sampledAt - AHEAD_MS)).toBeLessThan(1_100);
  }
  server.answer(READ, () => answerAhead(0)); // the phone has corrected its clock
  // The measured difference outlives this test. Without this read, the next one would find a
  // shifted time instead of its `sampledAt` of 1.
  await rideService.getRide(id).catch(() => {});
});

test('a step sends what the server must check, and no unknown values', async () => {
  // No route is scripted, because only the recorded bodies matter; `sent` ignores how the call
  // ends.
  const server = scriptServer({});
  const sent = async (call: Promise<unknown>) => {
    await call.catch(() => {});
    return server.requests.at(-1)?.body;
  };
  expect(await sent(rideService.cancel(id, 'Khách huỷ'))).toEqual({ reason: 'Khách huỷ' });
  expect(await sent(rideService.cancel(id, 'Khách huỷ', { confirmedSearching: true }))).toEqual({
    reason: 'Khách huỷ',
    confirmedSearching: true,
  });
  expect(await sent(rideService.cancel(id, 'Tài xế huỷ', { confirmedHeld: true }))).toEqual({
    reason: 'Tài xế huỷ',
    confirmedHeld: true,
  });
  expect(await sent(rideService.arrived(id, here))).toEqual({ ...here, confirmFarAway: false, pickupChangedAt: null });
  // Only the four fields of `here` go into the position; the heading is left out.
  expect(await sent(rideService.start(id, { ...here, heading: 90 }, { pickupChangedAt: at }))).toEqual({
    position: here,
    pickupChangedAt: at,
  });
  // A position without accuracy and time is not sent at all, but the start itself still is.
  expect(await sent(rideService.start(id, { lat: 10, lng: 106 }))).toEqual({ pickupChangedAt: null });
  // The later spread wins, so the coordinates are those of `here` with the address of `place`.
  // Accuracy and time do not belong to a pickup and are dropped.
  expect(await sent(rideService.changePickup(id, { ...place, ...here }))).toEqual({
    pickupLat: here.lat,
    pickupLng: here.lng,
    pickupAddress: place.address,
  });
  await rideService.getRide('../me').catch(() => {}); // an id from a link cannot change the path
  // The slash is encoded, so the whole id stays one segment of the path.
  expect(server.calls().at(-1)).toBe('GET /rides/..%2Fme');
});
