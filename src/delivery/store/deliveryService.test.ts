/*
 * Drives the parcel service against a scripted server and checks what a caller gets after clear,
 * lost and unreadable answers. A write whose outcome is unclear is followed by a read that settles
 * it, and the recorded calls show whether that read was made and that the write was not repeated.
 * The last tests follow failures on to the text for the user, and check that other builds send
 * nothing. Fake timers stand in for the waits between retries.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { answerStatus } from '@/core/api/apiErrors';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { appInfo } from '@/platform/appInfo';
import { aCod, aDelivery, aDeliveryOffer, aDeliveryRequest, aDeliveryRun } from '../model/testDeliveries';
import { deliveryFailureText, isDeliveryResultUncertain } from './deliveryFailures';
import { deliveryService } from './deliveryService';

const order = aDelivery();
const BOOK = 'POST /deliveries';
const RESULT = 'GET /deliveries/create-result';
const ACCEPT = 'POST /deliveries/offers/offer-1/accept';
const READ = `GET /deliveries/${order.id}`;
const busy = { status: 503 };

beforeEach(() => {
  jest.useFakeTimers();
});

afterEach(() => {
  jest.useRealTimers();
});

/** The outcome in one word: of an order its status, of a failure its status or name. */
async function outcome(sent: Promise<{ status: string }>): Promise<unknown> {
  // Both handlers are attached before the clock moves, so a rejection during the 90 seconds
  // already has one. The result is a status of the order, the number of an HTTP answer or the name
  // of the error class.
  const settled = sent.then(
    ({ status }) => status,
    (error) => answerStatus(error) ?? error.constructor.name,
  );
  await jest.advanceTimersByTimeAsync(90_000); // reads are retried for a while
  return settled;
}

// An unclear booking leads to a look-up by key. A found order replaces the failure; a 404 there
// means that no order exists, and the 503 of the booking itself comes out. The 409 is a clear
// refusal, so nothing is looked up although the script has an order ready.
test.each<[string, ScriptedAnswer, ScriptedAnswer, unknown, boolean]>([
  ['busy, but has booked', busy, { data: order }, 'SEARCHING', true],
  ['lost, but it was booked', 'lost', { data: order }, 'SEARCHING', true],
  ['unreadable, but it was booked', { data: { id: order.id } }, { data: order }, 'SEARCHING', true],
  ['busy, and nothing was booked', busy, { status: 404 }, 503, true],
  ['busy, and nobody knows', busy, { data: '' }, 503, true],
  ['a changed fee', { status: 409 }, { data: order }, 409, false],
])('a booking that is answered with %s', async (_, answer, result, end, isAsked) => {
  const server = scriptServer({ [BOOK]: answer, [RESULT]: result });
  expect(await outcome(deliveryService.create(aDeliveryRequest(), 'key-1'))).toBe(end);
  // The whole list is compared, so a second booking request would fail the test.
  expect(server.calls()).toEqual(isAsked ? [BOOK, RESULT] : [BOOK]);
  // The look-up needs the same key as the booking, because the phone has no id of the order yet.
  for (const { headers } of server.requests) {
    expect(headers).toMatchObject({ 'Idempotency-Key': 'key-1', 'X-Delivery-Version': '4' });
  }
});

/**
 * The two orders differ only in their driver, which is what decides whether an acceptance counts
 * as done.
 */
const mine = { data: aDelivery({ status: 'ACCEPTED', driverId: 'me' }) };
const theirs = { data: aDelivery({ status: 'ACCEPTED', driverId: 'other' }) };

// A conflict with another's parcel stays a 409, as the server has clearly refused. After a 503 the
// same read proves nothing, so the driver gets `Unconfirmed`. A 400 is final: the parcel is
// scripted as the driver's own, yet that read does not turn the refusal into a success.
test.each<[string, ScriptedAnswer, ScriptedAnswer, unknown]>([
  ['lost, the parcel is mine', 'lost', mine, 'ACCEPTED'],
  ['a conflict, the parcel is mine after all', { status: 409 }, mine, 'ACCEPTED'],
  ['a conflict, the parcel is another’s', { status: 409 }, theirs, 409],
  ['busy, the parcel is another’s', busy, theirs, 'Unconfirmed'],
  ['silence, the parcel cannot be read', 'silent', busy, 'Unconfirmed'],
  ['a refusal', { status: 400 }, mine, 400],
])('an accepted offer, answered with %s', async (_, answer, read, end) => {
  const server = scriptServer({ [ACCEPT]: answer, [READ]: read });
  expect(await outcome(deliveryService.accept('offer-1', order.id, 'me', () => true))).toBe(end);
  // However unclear the answer, the acceptance goes out once; only the read may be repeated.
  expect(server.calls().filter((call) => call === ACCEPT)).toHaveLength(1);
});

test('the outcome of an acceptance is not looked up for a driver who no longer waits', async () => {
  const server = scriptServer({ [ACCEPT]: busy, [READ]: mine });
  expect(await outcome(deliveryService.accept('offer-1', order.id, 'me', () => false))).toBe(503);
  expect(server.calls()).toEqual([ACCEPT]);

  // Here the driver stops waiting while the read is being answered. The order turns out to be the
  // driver's, but the result is still the 503, so `isCurrent` has to be asked again after the
  // read.
  let waits = true;
  server.answer(READ, () => {
    waits = false;
    return mine;
  });
  expect(await outcome(deliveryService.accept('offer-1', order.id, 'me', () => waits))).toBe(503);
});

test('an order whose money cannot be read is not taken for an order without money', async () => {
  // The pending step has an id and nothing else, so it is there but cannot be read.
  const cod = { ...aCod(), pending: { id: 'intent-1' } };
  scriptServer({
    [READ]: { data: { ...order, cod } },
    'GET /deliveries/driver/run': { data: aDeliveryRun([order, { ...order, feeVnd: Number.NaN }]) },
    'GET /deliveries/history': { data: { items: [{ ...order, cod }, order], nextCursor: 7 } },
    'GET /deliveries/open': { data: null },
    'GET /deliveries/driver/state': [
      { data: { enabled: true, offers: [{ id: 'offer-2' }, aDeliveryOffer()] } },
      { data: { enabled: true } },
    ],
  });
  // A single order and a run fail as a whole, the run because of one fee that is no number. The
  // history drops the bad order and keeps the good one, and its cursor 7 becomes null because it
  // is no text.
  await expect(deliveryService.read(order.id)).rejects.toThrow();
  await expect(deliveryService.driverRun()).rejects.toThrow();
  expect(await deliveryService.history()).toEqual({ items: [order], nextCursor: null });
  expect(await deliveryService.open()).toBeNull();
  // A missing `eligible` reads as false, and the offer with only an id is dropped.
  expect(await deliveryService.driverState()).toEqual({ eligible: false, enabled: true, offers: [aDeliveryOffer()] });
  // a missing list does not mean that there are no offers
  await expect(deliveryService.driverState()).rejects.toThrow();
});

test('every failed write has its text, unless it was cancelled', async () => {
  const server = scriptServer({});
  const textAfter = async (answer: ScriptedAnswer) => {
    server.answer('POST /deliveries/offers/offer-1/skip', answer);
    // The failure is caught at once and becomes the value, so it can be awaited after the clock
    // has moved.
    const failure = deliveryService.skip('offer-1').catch((error) => error);
    await jest.advanceTimersByTimeAsync(20_000);
    return deliveryFailureText(await failure, 'Chưa bỏ qua được đơn.');
  };
  expect(await textAfter({ status: 503, data: { error: 'Đơn đang được đối soát.' } })).toBe('Đơn đang được đối soát.');
  // None of these answers carries a readable reason, so the fallback appears, even for the 422
  // whose body is plain text.
  for (const answer of [{ status: 408 }, busy, 'lost', 'silent', { status: 422, data: 'Not JSON' }] as const) {
    expect(await textAfter(answer)).toBe('Chưa bỏ qua được đơn.');
  }
  // A cancelled estimate gives null, not the fallback: the user should see no message for a
  // request that the app itself has dropped.
  const stop = new AbortController();
  const estimate = deliveryService.estimate(aDeliveryRequest(), stop.signal).catch((error) => error);
  stop.abort();
  expect(deliveryFailureText(await estimate, 'Chưa lấy được cước.')).toBeNull();

  server.answer(ACCEPT, busy);
  server.answer(READ, theirs);
  const accepted = deliveryService.accept('offer-1', order.id, 'me', () => true).catch((error) => error);
  await jest.advanceTimersByTimeAsync(20_000);
  // The fallback is empty here, so the text can only come from the `Unconfirmed` error.
  expect(deliveryFailureText(await accepted, '')).toContain('Tải lại chuyến giao');
});

test('other builds send nothing', async () => {
  // Changes the shared `appInfo` in place, and nothing in these tests puts it back. Keep this test
  // last, or restore the values after it.
  Object.assign(appInfo, { applicationId: 'com.kivra.rider', settings: {} });
  const server = scriptServer({});
  const failure = await deliveryService.create(aDeliveryRequest(), 'key-1').catch((error) => error);
  expect(deliveryFailureText(failure, '')).toBe('Giao hàng chỉ có trong bản Test.');
  // The refusal happens before anything is sent, so the booking is certain not to exist and needs
  // no look-up.
  expect(isDeliveryResultUncertain(failure)).toBe(false);
  await expect(deliveryService.capabilities()).rejects.toThrow('Giao hàng chỉ có trong bản Test.');
  expect(server.requests).toEqual([]);
});
