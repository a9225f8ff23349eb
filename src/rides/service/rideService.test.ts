/*
 * Runs the calls of rideService against a scripted server, where each answer is stored under its
 * method and path, and checks what is sent and what the app gets from incomplete answers. A test
 * scripts its routes first, makes the call, then compares the result or the recorded requests;
 * `server.answer` replaces one answer halfway through. The earnings of the day are the one state
 * that outlives a call, so their test clears them before it counts.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { aPlace, aPriceSummary, aRide } from '../record/testRides';
import { rideService } from './rideService';
import { invalidateDriverTodayEarnings } from './todayEarnings';

const { id } = aRide();
const place = aPlace();
const trip = { pickup: place, dropoff: place };
const cash = { cashCollected: true, bankTransferReceived: false, expectedTotalVnd: 52_000 };

beforeEach(() => {
  jest.useFakeTimers();
});

afterEach(() => {
  jest.useRealTimers();
});

test('a retired vehicle is refused before anything is sent', async () => {
  const server = scriptServer({ 'POST /rides/estimate-multi': { data: { estimates: [] } } });
  const refusal = 'Dịch vụ đã ngưng hỗ trợ. Vui lòng chọn xe khác.';
  const booking = { ...trip, vehicleType: 'CAR_PRO_6' };
  // One retired key is enough to refuse the whole list, although BIKE itself is available.
  await expect(rideService.estimateMulti({ ...trip, vehicleTypes: ['BIKE', 'CAR_LUX'] })).rejects.toThrow(refusal);
  await expect(rideService.createRide(booking, 'key')).rejects.toThrow(refusal);
  // The vehicle is available here, so `withPet` alone causes the refusal.
  await expect(
    rideService.createRide({ ...booking, vehicleType: 'BIKE', withPet: true } as never, 'key'),
  ).rejects.toThrow(refusal);
  expect(server.calls()).toEqual([]);
  // `withPet: false` passes, because the check looks at the value and not at whether the field is
  // there. The single call also shows that the empty list above was not just a server that records
  // nothing.
  await rideService.estimateMulti({ ...trip, vehicleTypes: ['BIKE'], withPet: false } as never);
  expect(server.calls()).toHaveLength(1);
});

const quote = {
  unchanged: false,
  priceSummary: aPriceSummary(),
  differenceVnd: -2_000,
  previousTotalVnd: 54_000,
  changeFeeVnd: 0,
  quoteToken: 'quote-1',
  expiresAt: '2026-01-31T02:00:00.000Z',
};

// Each row lays its fields over the complete quote, and an undefined field removes the value. A
// quote that changes nothing needs neither token nor expiry. A missing `changeFeeVnd` is accepted
// for the pickup but refused for the drop-off.
test.each<['pickup' | 'dropoff', string, object, boolean]>([
  ['dropoff', 'complete', {}, true],
  ['dropoff', 'that changes nothing', { unchanged: true, quoteToken: undefined, expiresAt: undefined }, true],
  ['pickup', 'without a fee of its own', { changeFeeVnd: undefined }, true],
  ['dropoff', 'without a fee of its own', { changeFeeVnd: undefined }, false],
  ['dropoff', 'with half a price', { priceSummary: { version: 1 } }, false],
  ['pickup', 'without a token', { quoteToken: '' }, false],
  ['pickup', 'that ends some day', { expiresAt: 'mai' }, false],
  ['pickup', 'that does not say whether it changes anything', { unchanged: undefined }, false],
])('a %s quote %s is shown: %s', async (kind, _name, fields, shown) => {
  // The drop-off has a path of its own for previews. The pickup uses the path of the real change,
  // with `preview: true` in the body.
  const call = kind === 'pickup' ? 'change-pickup' : 'change-dropoff/preview';
  scriptServer({ [`POST /rides/${id}/${call}`]: { data: { ...quote, ...fields } } });
  const preview = rideService.previewLocationChange(id, kind, place);
  if (shown) expect(await preview).toMatchObject({ priceSummary: aPriceSummary(), differenceVnd: -2_000 });
  else await expect(preview).rejects.toThrow('Chưa có tổng tiền đổi điểm hợp lệ. Vui lòng thử lại.');
});

test('a rider’s history leaves out searches that they stopped, but not failed ones', async () => {
  const stopped = aRide({ id: 'stopped', status: 'CANCELLED', cancelledBy: 'RIDER' });
  const failed = aRide({ id: 'failed', status: 'CANCELLED', cancelReason: 'NO_DRIVER_FOUND' });
  // Both histories come from the same route, so the app itself must drop the stopped search for
  // riders. The empty row is dropped for both roles, and a cursor that is not text, such as 42,
  // becomes null.
  const server = scriptServer({
    'GET /rides/history': { data: { rides: [stopped, null, failed], nextCursor: 42 } },
    'GET /rides/open': { data: '' },
  });
  expect(await rideService.riderHistory({ filter: 'ALL', take: 15 })).toEqual({ rides: [failed], nextCursor: null });
  expect((await rideService.driverHistory({ take: 15, cursor: 'c' })).rides).toEqual([stopped, failed]);
  expect(server.requests.map(({ query }) => query)).toEqual([
    { filter: 'ALL', take: 15 },
    { take: 15, cursor: 'c' },
  ]);
  expect(await rideService.openRide()).toBeNull();
});

// Without `rides`, a page only counts as empty if it has a `nextCursor`. Any other answer must
// fail, or a broken connection would look like an empty history.
test.each([
  ['a last page without rides', { nextCursor: null }, true],
  ['an empty record', {}, false],
  ['nothing', '', false],
  ['the page of a Wi-Fi', '<html></html>', false],
])('%s says that there are no rides: %s', async (_name, data, says) => {
  scriptServer({ 'GET /rides/history': { data } });
  const page = rideService.driverHistory({ take: 15 });
  if (says) expect(await page).toEqual({ rides: [], nextCursor: null });
  else await expect(page).rejects.toThrow();
});

test('only drivers with a position are on the map', async () => {
  const marker = { lat: 10.7, lng: 106.6, heading: 90 };
  // Coordinates are not converted: '10.7' is text, so that marker is dropped like the null one.
  // The 7 is not text either, and `scannedAt` becomes empty.
  const server = scriptServer({
    [`GET /rides/${id}/nearby-map`]: { data: { markers: [marker, null, { lat: '10.7', lng: 106.6 }], scannedAt: 7 } },
  });
  expect(await rideService.nearbyDriverMap(id)).toEqual({ markers: [marker], scannedAt: '' });
  server.answer(`GET /rides/${id}/nearby-map`, { data: {} });
  expect(await rideService.nearbyDriverMap(id)).toEqual({ markers: [], scannedAt: '' });
});

test('fees are not shown without a complete total', async () => {
  const preview = `POST /rides/${id}/pass-through-fees/preview`;
  const server = scriptServer({ [preview]: { data: { priceSummary: null, lines: [] } } });
  await expect(rideService.previewPassThroughFees(id, [])).rejects.toThrow('Chưa tải được tổng thanh toán. Thử lại.');
  const answer = { priceSummary: aPriceSummary(), lines: [{ id: 'toll', amountVnd: 35_000 }] };
  server.answer(preview, { data: answer });
  expect(await rideService.previewPassThroughFees(id, answer.lines)).toEqual(answer);
});

test('the earnings of the day are read again after a completed ride, but not before', async () => {
  // The earnings are kept in the module, so an earlier read could otherwise hide the first request
  // counted here.
  invalidateDriverTodayEarnings();
  const EARNINGS = 'GET /rides/driver/today-earnings';
  const COMPLETE = `POST /rides/${id}/complete`;
  const server = scriptServer({ [EARNINGS]: { data: { total: 1 } }, [COMPLETE]: { status: 400 } });
  const reads = () => server.calls().filter((call) => call === EARNINGS).length;

  // Two reads at the same time share one request, even though the second is forced.
  await Promise.all([rideService.driverTodayEarnings(), rideService.driverTodayEarnings({ force: true })]);
  // The 400 means that the ride was not completed, so the stored earnings stay valid and the next
  // read sends nothing.
  await rideService.complete(id, cash).catch(() => {});
  await rideService.driverTodayEarnings();
  expect(reads()).toBe(1);
  await rideService.driverTodayEarnings({ force: true });
  expect(reads()).toBe(2);

  // Now the completion succeeds and drops the stored earnings, so an unforced read goes to the
  // server: the third request.
  server.answer(COMPLETE, { data: aRide({ status: 'COMPLETED' }) });
  await rideService.complete(id, cash);
  await rideService.driverTodayEarnings();
  expect(reads()).toBe(3);
});

test('a rating without an answer only counts as sent if the ride has it', async () => {
  const disliked = { liked: false, tags: ['Xe không giữ vệ sinh'] };
  // The ride names the fields differently from the request, and its `comment: null` matches a
  // rating sent without a comment.
  const rating = { riderToDriverLiked: false, riderToDriverTags: disliked.tags, comment: null };
  const server = scriptServer({
    [`POST /rides/${id}/rate`]: 'lost',
    [`GET /rides/${id}`]: { data: aRide({ status: 'COMPLETED', rating }) },
  });
  await rideService.rateDriver(id, disliked);
  // The ride was read, but it holds a dislike. The error therefore says that the rating is
  // missing, not that the connection failed.
  await expect(rideService.rateDriver(id, { liked: true, tags: [] })).rejects.toThrow('The rating has not arrived.');
  // A 409 is a refusal here, so the ride is not read. If it were, its matching rating would turn
  // the refusal into a success.
  server.answer(`POST /rides/${id}/rate`, { status: 409 });
  await expect(rideService.rateDriver(id, disliked)).rejects.toThrow('409');
});

// Either a QR code or an account number is enough, and the number may come as a number. A bank
// name alone is not. Missing text is filled with an empty string.
test.each<[string, object | string, boolean]>([
  ['an account without a name', { qrAvailable: false, bankAccount: 970422 }, true],
  ['only a QR code', { qrAvailable: true }, true],
  ['no account', { qrAvailable: false, bankName: 'VCB' }, false],
  ['nothing', '', false],
])('a transfer with %s can be made: %s', async (_name, data, possible) => {
  scriptServer({ [`GET /rides/${id}/bank-transfer-details`]: { data } });
  const details = rideService.bankTransferDetails(id);
  if (possible) expect(await details).toMatchObject({ bankAccountHolder: '' });
  else await expect(details).rejects.toThrow();
});
