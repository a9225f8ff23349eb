/*
 * Runs `useAppliedVouchers` against a scripted server and the stores of the app, with fake timers
 * so that waits of many seconds cost no real time. A test scripts the answers by route, opens the
 * hook with a price, lets time pass with `later`, and then reads the codes from the draft and
 * `settled` or `error` from the hook. A rerender with another estimate stands for a new price,
 * while a new way to pay is written straight to the draft. The draft outlives a single test, so it
 * is reset before each one.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { later } from '@/core/screen/testScreen';
import { aPriceSummary } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import { useRideStore } from '@/rides/store/rideStore';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import { useAppliedVouchers } from './useAppliedVouchers';

const draft = () => useBookingStore.getState();
const codes = () => draft().vouchers.map(({ code }) => code);
const toast = { show: jest.fn(), hide: jest.fn() };

beforeEach(() => {
  jest.useFakeTimers();
  clearAllMemoryReadCaches();
  toast.show.mockClear();
  // `true` replaces the whole state instead of merging into it, so no field of the last test can
  // stay behind.
  useBookingStore.setState(useBookingStore.getInitialState(), true);
});

/** A price with a token of its own. */
const aPrice = (fareQuoteToken: string): RideEstimate => ({
  vehicleType: 'BIKE',
  priceSummary: aPriceSummary(),
  distanceKm: 8.4,
  durationMin: 20,
  durationSource: 'ROUTE',
  surgeMultiplier: 1,
  fareAmount: 52_000,
  fareQuoteToken,
});

/**
 * The hook reads only `selected`, so the cast can leave out the other estimates. `toast` is one
 * object for all renders because the check depends on it: a new one with each render would abort
 * and restart the check.
 */
async function openBooking(price = aPrice('first')) {
  const hook = await renderHook(
    (selected: RideEstimate) => useAppliedVouchers({ selected } as BookingEstimates, toast),
    { initialProps: price },
  );
  // Long enough for answers without a delay, but far below the limit of 2,500 ms. If `settled` is
  // true right after this, an answer has settled it and not the timer.
  await later(100);
  return { ...hook, vouchers: () => hook.result.current };
}

/** Answers a discount of 10,000 dong for any code. */
const discounted = ({ body }: ReceivedRequest): ScriptedAnswer => ({
  data: {
    discountAmount: 10_000,
    items: (body as { codes: string[] }).codes.map((code) => ({ code, discountType: 'FIXED', discountAmount: 10_000 })),
    priceSummary: aPriceSummary({ customerPaysTotalVnd: 42_000 }),
  },
});
/**
 * The automatic search takes the first of these codes, and only if neither an earlier choice nor a
 * link gives one.
 */
const OWN = { data: [{ id: '1', code: 'RIENG', discountType: 'FIXED', discountValue: 10_000 }] };
const refused = { status: 400, data: { error: 'Mã đã hết hạn.' } };

// The last two columns are the code from the link that is still pending after the first check, and
// the codes applied with the second price. Only a refusal gives up LINK, and then RIENG gets its
// turn. After the other failures LINK is kept and tried again.
test.each<[string, ScriptedAnswer, string | null, string[]]>([
  ['got no answer', 'lost', 'LINK', ['LINK']],
  ['met the end of the session', { status: 401 }, 'LINK', ['LINK']],
  ['met a server in trouble', { status: 500 }, 'LINK', ['LINK']],
  ['found a discount without its price', { data: { discountAmount: 10_000, priceSummary: null } }, 'LINK', ['LINK']],
  ['was refused', refused, null, ['RIENG']],
])('a code from a link whose check %s', async (_name, answer, pending, appliedLater) => {
  const server = scriptServer({ 'GET /vouchers/mine': OWN, 'POST /vouchers/preview': answer });
  draft().setPendingVoucherCode('LINK');
  const booking = await openBooking();
  // Far beyond the limit of 2,500 ms, so a code that took the place of LINK late would show up in
  // the checks below.
  await later(30_000);
  expect(draft().pendingVoucherCode).toBe(pending);
  // The rider can book although the code was not applied.
  expect([codes(), booking.vouchers().settled]).toEqual([[], true]);

  // The search depends on the estimate object, so the second price starts it again, now with a
  // server that grants a discount.
  server.answer('POST /vouchers/preview', discounted);
  await booking.rerender(aPrice('second'));
  await later(100);
  expect(codes()).toEqual(appliedLater);
  expect(booking.vouchers().settled).toBe(true);
});

test('a quick booking waits for the search for codes, but not longer than the limit', async () => {
  // The list of codes never arrives, so only the timer can end the wait.
  scriptServer({ 'GET /vouchers/mine': 'silent' });
  const booking = await openBooking();
  expect(booking.vouchers().settled).toBe(false);
  // Together with the 100 ms in `openBooking` this makes 2,600 ms, just over the limit.
  await later(2_500);
  expect(booking.vouchers().settled).toBe(true);
});

test('a code that is found during the booking does not change its price, but can be used by the next try', async () => {
  // The answer takes 4,000 ms: too late for the limit of 2,500 ms, but within each wait of 5,000
  // ms below.
  const late = async (request: ReceivedRequest) => {
    await new Promise((resolve) => setTimeout(resolve, 4_000));
    return discounted(request);
  };
  scriptServer({ 'GET /vouchers/mine': OWN, 'POST /vouchers/preview': late });
  const booking = await openBooking();
  await later(2_500);
  expect(booking.vouchers().settled).toBe(true);

  // The start of the booking aborts the running search. Its answer arrives during the next wait
  // and must be dropped.
  await act(async () => useRideStore.setState({ booking: true }));
  await later(5_000);
  expect(codes()).toEqual([]);
  // The end of the booking starts a new search, and its answer after 4,000 ms may be applied.
  await act(async () => useRideStore.setState({ booking: false }));
  await later(5_000);
  expect(codes()).toEqual(['RIENG']);
});

// The delay of 50 ms leaves a moment after the new price in which the check is still open and has
// no error yet.
test.each<[string, ScriptedAnswer, string]>([
  ['an answer', { status: 500, afterMs: 50 }, 'Máy chủ'],
  ['a price in the answer', { data: {}, afterMs: 50 }, 'Chưa kiểm tra được mã giảm giá.'],
])(
  'codes are checked for one price and one way to pay, and a check without %s keeps them',
  async (_what, answer, text) => {
    const server = scriptServer({ 'GET /vouchers/mine': OWN, 'POST /vouchers/preview': discounted });
    const booking = await openBooking();
    expect([codes(), booking.vouchers().settled]).toEqual([['RIENG'], true]);

    server.answer('POST /vouchers/preview', answer);
    await booking.rerender(aPrice('second'));
    // The codes were confirmed for the first estimate, so the second one unsettles them at once,
    // before the server has answered.
    expect(booking.vouchers()).toMatchObject({ settled: false, error: null });
    await later(100);
    expect(booking.vouchers()).toMatchObject({ settled: false, error: expect.stringContaining(text) });
    expect(codes()).toEqual(['RIENG']);

    server.answer('POST /vouchers/preview', discounted);
    // The price is still the second one. Without this call the failed check would not be repeated
    // for it.
    await act(async () => booking.vouchers().checkAgain());
    await later(100);
    expect(booking.vouchers()).toMatchObject({ settled: true, error: null });

    // The estimate stays the same here. Another way to pay must be enough for the codes to be sent
    // to the server again.
    await act(async () => draft().setPaymentMethod('BANK_TRANSFER'));
    await later(100);
    expect(server.requests.at(-1)?.body).toMatchObject({ codes: ['RIENG'], paymentMethod: 'BANK_TRANSFER' });
    expect(booking.vouchers().settled).toBe(true);
  },
);

test.each<[ScriptedAnswer, string]>([
  [refused, 'Mã đã hết hạn. Đã bỏ mã.'],
  [{ data: { discountAmount: 0 } }, 'Mã giảm giá không còn hợp lệ, đã bỏ chọn.'],
])('codes that are no longer valid are removed with a text, and no others are applied', async (answer, text) => {
  const server = scriptServer({ 'GET /vouchers/mine': OWN, 'POST /vouchers/preview': discounted });
  const booking = await openBooking();
  // The first answer is for the check of RIENG, the second for anything asked after it. A search
  // for other codes would therefore find a discount and be noticed below.
  server.answer('POST /vouchers/preview', answer, discounted);
  await booking.rerender(aPrice('second'));
  await later(100);
  expect(toast.show.mock.calls).toEqual([[text]]);
  // A new price usually starts a search if there are no codes. After a removal it must not.
  await booking.rerender(aPrice('third'));
  await later(100);
  expect([codes(), booking.vouchers().settled]).toEqual([[], true]);
});

test('with the reward wallet there are no codes; another way to pay brings them back', async () => {
  scriptServer({ 'GET /vouchers/mine': OWN, 'POST /vouchers/preview': discounted });
  draft().setPendingVoucherCode('LINK');
  await openBooking();
  // The hook takes the codes off with `releaseVoucher` and not with `clearVoucher`, which is used
  // when codes are dropped. That LINK comes back below, and not RIENG, shows that the choice was
  // remembered.
  await act(async () => draft().setPaymentMethod('REFERRAL_WALLET'));
  await later(100);
  expect(codes()).toEqual([]);
  await act(async () => draft().setPaymentMethod('BANK_TRANSFER'));
  await later(100);
  expect(codes()).toEqual(['LINK']);
});
