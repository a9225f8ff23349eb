/*
 * Runs the driver's payment screen against a scripted server, a test socket and fake timers. The
 * variable "ride" is the server's record: the handlers read and replace it when a request comes
 * in, and tests change it directly to act as the operator or the server. The app learns of such a
 * change only from its next answer or from tell(). Each test starts with openPayment, and openRide
 * opens the same record again, as after leaving the screen.
 */
import { afterEach, beforeAll, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, renderHook, screen } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { type ReceivedRequest, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { appIs, later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { useDriverIncomingOfferNavigation } from '@/driver/dispatch/useDriverIncomingOfferNavigation';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { touch } from '@/platform/testTouch';
import type { Ride } from '@/rides/record/ride';
import { aPriceSummary, aRide } from '@/rides/record/testRides';
import { RideRequestScreen } from '../screens';
import { clearDriverPayment } from './driverPaymentResume';
import { forgetEnteredFees } from './enteredFees';

// Jest moves this call above the imports, so the factory has to require the fake itself.
jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const FARE_VND = 200_000;
const OPTIONS = 'GET /rides/r/pass-through-fees/options';
/**
 * With the amount 0 this fee has no suggestion.
 */
const TOLL = { id: 'toll', label: 'Phí cầu đường', amountVnd: 0, locked: false };
/** No longer offered, and shown only for rides that have it. */
const OLD_FEE = { id: 'old', label: 'Phí phà', amountVnd: 7_000, locked: true };
const PREVIEWED = 450; // the pause after typing, and the answer
/**
 * Waited out after a step has changed, because a touch right after the change is not accepted.
 */
const PRESS_PAUSE_MS = 500;

interface Line {
  id: string;
  amountVnd: number;
}

/** The ride as the server has it. */
let ride: Ride;
/**
 * Made anew before each test, so that answers scripted in one test do not reach the next.
 */
let server: ReturnType<typeof scriptServer>;

/**
 * Reads the payment method from "ride", which must therefore be set first. Lines of 15,000 and
 * 7,000 give a total of 222,000 and driver earnings of 182,000. With the reward wallet and no
 * fees, 150,000 is covered and 50,000 is due in cash.
 */
const summaryWith = (lines: Line[]) => {
  const feesVnd = lines.reduce((sum, { amountVnd }) => sum + amountVnd, 0);
  const totalVnd = FARE_VND + feesVnd;
  const walletPaidVnd = ride.paymentMethod === 'REFERRAL_WALLET' ? 150_000 : 0;
  return aPriceSummary({
    routeFareAmountVnd: FARE_VND,
    passThroughTotalVnd: feesVnd,
    customerPaysTotalVnd: totalVnd,
    walletPaidVnd,
    cashDueVnd: totalVnd - walletPaidVnd,
    driverNetVnd: 160_000 + feesVnd,
    requiresCashConfirmation: ride.paymentMethod !== 'BANK_TRANSFER',
  });
};
const linesOf = ({ body }: ReceivedRequest) => (body as { lines: Line[] }).lines;

/**
 * Makes the total final on the server without telling the app. The time is set by the first call
 * and then kept, so enteredFees takes a later correction for the same final total.
 */
const publish = (lines: Line[]) => {
  const paymentSummaryReadyAt = ride.paymentSummaryReadyAt ?? '2026-01-31T02:00:00.000Z';
  ride = { ...ride, passThroughFees: lines, priceSummary: summaryWith(lines), paymentSummaryReadyAt };
  return { data: ride };
};
/**
 * Refuses a total other than the current one and leaves the ride as it was, so a driver cannot
 * complete with an outdated amount.
 */
const complete = ({ body }: ReceivedRequest) => {
  const { expectedTotalVnd } = body as { expectedTotalVnd: number };
  if (expectedTotalVnd !== ride.priceSummary?.customerPaysTotalVnd) {
    return { status: 409, data: { code: 'RIDE_PAYMENT_TOTAL_CHANGED', error: 'Tổng tiền vừa thay đổi.' } };
  }
  ride = { ...ride, status: 'COMPLETED' };
  return { data: ride };
};

/**
 * Fails only after 1,500 ms, which leaves time for an event or a switch to the background to come
 * first.
 */
const lostLater = async () => {
  await new Promise((resolve) => setTimeout(resolve, 1_500));
  return 'lost' as const;
};

/**
 * The bodies of one kind of request, in the order in which they were sent.
 */
const sent = (call: string) => server.requests.filter((request) => request.call === call).map(({ body }) => body);
/**
 * Sends the record as it is at this moment, so it has to follow the change that it reports.
 */
const tell = () => act(async () => void testSocket.emit('ride:updated', ride));
const press = async (name: string) => {
  await fireEvent.press(screen.getByRole('button', { name }));
  await later(0);
};
/**
 * False for a disabled button and also for one that is not on the screen.
 */
const canPress = (name: string) => screen.queryByRole('button', { name, disabled: false }) !== null;
const type = (fee: string, text: string) => fireEvent.changeText(screen.getByLabelText(`Số tiền ${fee}`), text);
/**
 * The text as the field shows it, with dots: "15000" is read back as "15.000".
 */
const typed = (fee: string) => screen.getByLabelText(`Số tiền ${fee}`).props.value;
/** Matches an amount as it is written, with any kind of space before the "₫". */
const vnd = (text: string) => new RegExp(`^${text.replace(/\./g, '\\.')}\\s₫$`);
/**
 * Accepts several matches, because one amount may stand in more than one row.
 */
const shows = (text: string) => screen.queryAllByText(vnd(text)).length > 0;

/**
 * The summary is worked out last, from the changed payment method and fees. Without
 * paymentSummaryReadyAt the ride opens before the payment step; with it, the ride opens at the
 * payment.
 */
async function openPayment(change: Partial<Ride> = {}) {
  ride = aRide({ id: 'r', status: 'ARRIVED_DROPOFF', driverId: 'me', vehicleType: 'CAR_4', passThroughFees: [] });
  ride = { ...ride, ...change };
  ride.priceSummary = summaryWith(ride.passThroughFees ?? []);
  await openRide();
}
/**
 * Leaves the server's record alone, so a second call shows what the app has kept and what it reads
 * again.
 */
async function openRide() {
  await openScreen('DriverRideRequest', RideRequestScreen, { params: { rideId: 'r' }, leadsTo: ['DriverDashboard'] });
  await later(PRESS_PAUSE_MS);
  await later(PREVIEWED);
}

beforeAll(() => void jest.useFakeTimers());
// The remembered payment and the typed fees live in module variables. Since the tests share the
// ride "r", one test would otherwise find the fees of another.
beforeEach(async () => {
  testDevice.reset();
  clearDriverPayment('r');
  forgetEnteredFees();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  server = scriptServer({
    'GET /rides/r': () => ({ data: ride }),
    'GET /drivers/me': { data: { id: 'd' } },
    'GET /drivers/me/offers': { data: { offers: [] } },
    // The null entry checks that one unusable item does not spoil the list. The old fee is added
    // only while the ride has it, and the function looks that up for each request.
    [OPTIONS]: () => ({
      data: [
        null,
        TOLL,
        { id: 'airport', label: 'Phí sân bay', amountVnd: 10_000, locked: false },
        ...(ride.passThroughFees?.some(({ id }) => id === 'old') ? [OLD_FEE] : []),
      ],
    }),
    'POST /rides/r/pass-through-fees/preview': (request) => ({
      data: { priceSummary: summaryWith(linesOf(request)), lines: linesOf(request) },
    }),
    'PUT /rides/r/pass-through-fees': (request) => publish(linesOf(request)),
    'POST /rides/r/complete': complete,
  });
  // The id matches the ride's driverId, which makes this driver the one who carries out the ride.
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'me' } as never });
  // Without a connection the events from tell() would not reach the app.
  await connectSocket('token');
});
afterEach(async () => {
  await later(500); // the pause after an alert
  // The store outlives the screen, so its active ride has to be dropped before the next test.
  await act(async () => useDriverStore.getState().reset());
});

test('fees are entered, collected in cash with the fare, and the summary stays until it was seen', async () => {
  await openPayment({ passThroughFees: [{ id: 'old', amountVnd: 7_000 }] });
  expect([typed('Phí phà'), screen.getByLabelText('Số tiền Phí phà').props.editable]).toEqual(['7.000', false]);
  await type('Phí cầu đường', '1');
  await type('Phí cầu đường', '');
  expect(typed('Phí cầu đường')).toBe(''); // with a "0" left in it, the next digits would make ten times as much
  await type('Phí cầu đường', '15.000');
  // Twenty digits are too many for an amount; the field stays empty instead of keeping a part of
  // them.
  await type('Phí sân bay', '99999999999999999999');
  expect([typed('Phí cầu đường'), typed('Phí sân bay')]).toEqual(['15.000', '']);
  // The total for the new amounts is not known yet, so the driver cannot go on with an old one.
  expect(canPress('Tiếp tục')).toBe(false);
  await later(PREVIEWED);
  // 15,000 that was typed and 7,000 from the locked fee.
  expect(shows('22.000')).toBe(true);

  await press('Tiếp tục');
  // The empty airport fee is left out, while the locked fee is sent along; without its line the
  // 7,000 would be lost from the total.
  expect(sent('PUT /rides/r/pass-through-fees')).toEqual([
    {
      lines: [
        { id: 'toll', amountVnd: 15_000 },
        { id: 'old', amountVnd: 7_000 },
      ],
      publishBankTransferTotal: false,
      publishPaymentSummary: true,
      allowPublishedFeeEdit: true,
    },
  ]);
  expect(shows('222.000')).toBe(true);
  expect(touch()).toBe(false); // the second half of a double tap

  await later(PRESS_PAUSE_MS);
  await press('Hoàn thành');
  // The total that the driver saw goes with the request, so the server can compare it: 200,000 +
  // 15,000 + 7,000.
  expect(sent('POST /rides/r/complete')).toEqual([
    { cashCollected: true, bankTransferReceived: false, expectedTotalVnd: 222_000 },
  ]);
  // The rider's rating arrives as an event for a finished ride. Neither it nor the passing of time
  // may close the summary.
  ride = { ...ride, rating: { riderToDriverLiked: true } };
  await tell();
  await later(10_000);
  // The earnings are 160,000 for the ride and the 22,000 of fees that the driver had paid.
  expect([screen.queryByText('Chuyến đi hoàn tất') !== null, shows('182.000')]).toEqual([true, true]);
  await press('Xong');
  await later(100);
  // Only now is the ride let go; until the press the summary still needs it.
  expect(useDriverStore.getState().activeRide).toBeNull();
  expect(screen.queryByText('Chuyến đi hoàn tất')).toBeNull();
});

test('after an offer that covered the earnings, the driver can still see them', async () => {
  // This hook opens incoming offers over the current screen, so it has to be mounted beside the
  // payment.
  const { unmount } = await renderHook(useDriverIncomingOfferNavigation);
  await openPayment({ paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' });
  await press('Hoàn thành');
  expect(screen.getByText('Chuyến đi hoàn tất')).toBeTruthy();
  // The offer lasts 10 seconds: after one second it covers the summary, and after ten more it has
  // run out and the summary is back.
  const offerExpiresAt = new Date(Date.now() + 10_000).toISOString();
  const offer = aRide({ id: 'next', offerId: 'o', offerExpiresAt, source: 'NEARBY' });
  server.answer('GET /rides/next', { data: offer });
  await act(async () => useDriverStore.getState().ingestOffer(offer));
  await later(1_000);
  expect([rootNavigationRef.getCurrentRoute()?.params, screen.queryByText('Chuyến đi hoàn tất')]).toMatchObject([
    { rideId: 'next' },
    null,
  ]);
  await later(10_000);
  expect(screen.getByText('Chuyến đi hoàn tất')).toBeTruthy();
  await unmount();
});

test('the fee step shows what the rider will pay', async () => {
  await openPayment();
  await type('Phí cầu đường', '4000');
  // While the new total is worked out, two places show that it is pending, and the sum is not
  // shown early.
  expect([screen.queryAllByLabelText('Đang tính').length, shows('204.000')]).toEqual([2, false]);
  await later(PREVIEWED);
  expect([screen.queryByText('Thu khách:') !== null, shows('204.000')]).toEqual([true, true]);
});

test('fees that are not final are kept for a driver who goes home; final ones do not come back', async () => {
  await openPayment();
  await type('Phí cầu đường', '15000');
  // The screen is left before the pause after typing is over, so the amount must have been kept
  // without waiting for the preview.
  await screen.unmount();
  await openRide();
  expect([typed('Phí cầu đường'), shows('215.000')]).toEqual(['15.000', true]);

  // Makes the 15,000 final, after which the kept entry is dropped.
  await press('Tiếp tục');
  publish([{ id: 'toll', amountVnd: 20_000 }]); // by the operator
  await screen.unmount();
  await openRide();
  await press('Chỉnh lại phụ phí');
  await later(PREVIEWED);
  // The field follows the ride's record, with the operator's 20,000, and not the 15,000 typed
  // earlier.
  expect(typed('Phí cầu đường')).toBe('20.000');

  // A correction that was begun goes on, because the total without it would cost the driver the difference.
  await type('Phí cầu đường', '35000');
  await screen.unmount();
  await openRide();
  // The ride reopens at the fees although its total is final, and 200,000 + 35,000 is what the
  // rider would pay.
  expect([typed('Phí cầu đường'), shows('235.000'), canPress('Hoàn thành')]).toEqual(['35.000', true, false]);
});

test.each<[string, Partial<Ride>, string]>([
  ['typed', {}, '15000'],
  ['saved with the ride', { passThroughFees: [{ id: 'toll', amountVnd: 15_000 }] }, ''],
])('an answer without the kinds of fee loses none that were %s', async (_, change, amount) => {
  await openPayment(change);
  if (amount) await type('Phí cầu đường', amount);
  await screen.unmount();
  // The first answer has no list and the next one has, so "Thử lại" succeeds.
  server.answer(OPTIONS, { data: {} }, { data: [TOLL] });
  await openRide();
  // Going on without the list could send a total that lacks the 15,000, so the step stays blocked
  // until the list is there.
  expect([shownAlert()?.message, canPress('Tiếp tục')]).toEqual(['Không tải được danh mục phụ phí.', false]);
  await act(async () => pressAlert('Đóng'));
  await press('Thử lại');
  await later(PREVIEWED);
  expect([typed('Phí cầu đường'), shows('215.000'), canPress('Tiếp tục')]).toEqual(['15.000', true, true]);
});

test('without kinds of fee, and without any entered, the ride can be ended', async () => {
  // The same kind of failure as above, but no amount can be lost here, so it does not hold up the
  // ride.
  server.answer(OPTIONS, { data: null });
  await openPayment();
  await press('Tiếp tục');
  expect(shows('200.000')).toBe(true);
});

test('a driver who goes back to the fees finds what they entered', async () => {
  await openPayment();
  await type('Phí sân bay', '10000');
  await later(PREVIEWED);
  await press('Tiếp tục');
  await press('Chỉnh lại phụ phí');
  await later(PREVIEWED);
  expect(typed('Phí sân bay')).toBe('10.000');
  // Emptying a fee that was already part of the total has to take it out again: 210,000 goes back
  // to 200,000.
  await type('Phí sân bay', '');
  await later(PREVIEWED);
  await press('Tiếp tục');
  expect([shows('200.000'), shows('210.000')]).toEqual([true, false]);
});

test('a transfer is confirmed for the total that was sent to the rider, and for no other', async () => {
  await openPayment({ paymentMethod: 'BANK_TRANSFER', bankTransferFlowVersion: 1 });
  await press('Tiếp tục');
  await later(PRESS_PAUSE_MS);
  expect(sent('PUT /rides/r/pass-through-fees')).toMatchObject([{ publishBankTransferTotal: true }]);
  // The rest is ready, but a transfer also needs the driver's tick.
  expect(canPress('Hoàn thành')).toBe(false);
  await fireEvent.press(screen.getByRole('checkbox'));
  expect(canPress('Hoàn thành')).toBe(true);

  publish([{ id: 'toll', amountVnd: 5_000 }]); // by the operator
  await tell();
  // The tick was given for 200,000. With a total of 205,000 it no longer counts and has to be set
  // again.
  expect([shows('205.000'), canPress('Hoàn thành')]).toEqual([true, false]);
  await fireEvent.press(screen.getByRole('checkbox'));
  await later(PRESS_PAUSE_MS);
  await press('Hoàn thành');
  expect(sent('POST /rides/r/complete')).toEqual([
    { cashCollected: false, bankTransferReceived: true, expectedTotalVnd: 205_000 },
  ]);
});

test('what the reward wallet does not cover is collected in cash, and a motorbike has no fees', async () => {
  await openPayment({ paymentMethod: 'REFERRAL_WALLET', vehicleType: 'BIKE' });
  // A motorbike has no fee step, so no numbered step is shown either.
  expect(screen.queryByText(/^Bước/)).toBeNull();
  // Of 200,000 the wallet pays 150,000, which leaves 50,000 in cash.
  expect([screen.queryByText('Cần thu tiền mặt') !== null, shows('150.000'), shows('50.000')]).toEqual([
    true,
    true,
    true,
  ]);
  // The kinds of fee are not even asked for.
  expect(server.calls()).not.toContain(OPTIONS);
});

test('a total that has changed without an event is shown before it can be confirmed', async () => {
  await openPayment({ paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' });
  // No tell() follows, so the app still shows 200,000 while the server has 205,000, and the
  // completion is refused.
  publish([{ id: 'toll', amountVnd: 5_000 }]);
  await press('Hoàn thành');
  await later(100);
  expect([shownAlert()?.message, shows('205.000')]).toEqual(['Tổng tiền vừa thay đổi.', true]);
  await act(async () => pressAlert('Đóng'));
  // The new total is on the screen, but the failure blocks the button until the driver presses
  // "Thử lại".
  expect(canPress('Hoàn thành')).toBe(false);
  await press('Thử lại');
  await later(PRESS_PAUSE_MS);
  await press('Hoàn thành');
  expect(screen.getByText('Chuyến đi hoàn tất')).toBeTruthy();
});

test('an answer that is lost before the total is final leaves the fees as they were typed', async () => {
  await openPayment();
  await type('Phí cầu đường', '35000');
  await later(PREVIEWED);
  // The first request is lost without publish being called, so the total is not final on the
  // server. The second request goes through.
  server.answer('PUT /rides/r/pass-through-fees', 'lost', (request) => publish(linesOf(request)));
  await press('Tiếp tục');
  await later(100);
  expect(shownAlert()?.message).toBe('Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.');
  await act(async () => pressAlert('Đóng'));
  expect(canPress('Tiếp tục')).toBe(false);
  await press('Kiểm tra lại');
  await later(PREVIEWED);
  // The check finds no final total, so the typed amount is still the only copy and has to stay in
  // the field.
  expect(typed('Phí cầu đường')).toBe('35.000');
  await press('Tiếp tục');
  expect(shows('235.000')).toBe(true);
});

test('a correction whose answer is lost is either part of the total or still to be sent', async () => {
  await openPayment();
  await press('Tiếp tục');
  // Corrects one fee, lets the answer get lost, closes the alert and checks the ride. Reading the
  // ride works again only for that check, so it gets the server's true state.
  const correctUnconfirmed = async (amount: string) => {
    await press('Chỉnh lại phụ phí');
    await later(PREVIEWED);
    await type('Phí cầu đường', amount);
    await later(PREVIEWED);
    await press('Tiếp tục');
    await later(100);
    await act(async () => pressAlert('Đóng'));
    server.answer('GET /rides/r', () => ({ data: ride }));
    await press('Kiểm tra lại');
    await later(PREVIEWED);
  };
  // The server refuses before it changes anything, so the correction still has to be sent and the
  // fee step stays open.
  server.answer('PUT /rides/r/pass-through-fees', { status: 503 }, (request) => publish(linesOf(request)));
  await correctUnconfirmed('35000');
  expect([typed('Phí cầu đường'), canPress('Hoàn thành')]).toEqual(['35.000', false]);
  // The unsent correction also has to outlast leaving the screen.
  await screen.unmount();
  await openRide();
  expect(typed('Phí cầu đường')).toBe('35.000');
  await press('Tiếp tục');
  expect([shows('235.000'), canPress('Hoàn thành')]).toEqual([true, true]);

  server.answer('GET /rides/r', 'lost');
  // Here the server takes the correction and only the answer is lost. The time of the final total
  // is the same in both cases, so the record differs only in its fees and summary.
  server.answer('PUT /rides/r/pass-through-fees', (request) => {
    publish(linesOf(request));
    return 'lost';
  });
  await correctUnconfirmed('45000');
  // The check finds 200,000 + 45,000 on the server, so the driver goes on to the payment and does
  // not send it twice.
  expect([shows('245.000'), canPress('Hoàn thành')]).toEqual([true, true]);
});

test.each([
  ['lost', 'lost'],
  ['without a ride', { data: { ok: true } }],
] as const)('after an answer %s the ride is looked up, and the payment goes on', async (_, answer) => {
  await openPayment();
  // The server does its work, but the app gets an answer that does not show it.
  const afterwards = (change: (request: ReceivedRequest) => unknown) => (request: ReceivedRequest) => {
    change(request);
    return answer;
  };
  server.answer(
    'PUT /rides/r/pass-through-fees',
    afterwards((request) => publish(linesOf(request))),
  );
  server.answer('POST /rides/r/complete', afterwards(complete));
  await press('Tiếp tục');
  await later(PRESS_PAUSE_MS);
  await press('Hoàn thành');
  await later(100);
  // Reading the ride shows that both steps were done, so the driver is not bothered with an alert.
  expect([shownAlert(), screen.queryByText('Chuyến đi hoàn tất') !== null]).toEqual([null, true]);
});

test('a completion without an answer is neither done nor failed until the ride is read', async () => {
  await openPayment({ paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' });
  server.answer('POST /rides/r/complete', 'lost');
  // The lookup after the lost answer fails as well, so the app cannot tell whether the ride has
  // ended.
  server.answer('GET /rides/r', 'lost');
  await press('Hoàn thành');
  await later(100);
  expect(shownAlert()?.message).toBe('Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.');
  await act(async () => pressAlert('Đóng'));

  server.answer('GET /rides/r', () => ({ data: ride }));
  // The server had completed the ride after all; the check has to find this without sending the
  // completion again.
  ride = { ...ride, status: 'COMPLETED' };
  await press('Kiểm tra lại');
  expect(screen.getByText('Chuyến đi hoàn tất')).toBeTruthy();
});

test('a failure in the background is told on the return to the app', async () => {
  await openPayment({ paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' });
  server.answer('POST /rides/r/complete', lostLater);
  server.answer('GET /rides/r', 'lost');
  await press('Hoàn thành');
  await appIs('background');
  // The failure comes after 1,500 ms, well within these five seconds in the background.
  await later(5_000);
  // An alert now would come while the driver is not looking, so it waits for the return.
  expect(shownAlert()).toBeNull();
  await appIs('active');
  await later(1_000);
  expect(shownAlert()?.message).toBe('Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.');
  await act(async () => pressAlert('Đóng'));
});

test('if an event says that the total is final, a failure of its request is not told', async () => {
  await openPayment({ paymentMethod: 'BANK_TRANSFER', bankTransferFlowVersion: 1 });
  server.answer('PUT /rides/r/pass-through-fees', lostLater);
  server.answer('GET /rides/r', 'lost');
  await press('Tiếp tục');
  // Runs within the 1,500 ms before the failure and makes the total final without fees.
  publish([]);
  await tell(); // the event is faster than the failure
  await later(5_000);
  // The event has already shown the result, so the late failure leaves neither an alert nor a
  // button to check again.
  expect([shownAlert(), screen.queryByRole('button', { name: 'Kiểm tra lại' })]).toEqual([null, null]);
  await fireEvent.press(screen.getByRole('checkbox'));
  expect(canPress('Hoàn thành')).toBe(true);
});

test('an event that settles an unclear step closes the alert about it', async () => {
  await openPayment({ paymentMethod: 'BANK_TRANSFER', bankTransferFlowVersion: 1 });
  // Loses the lookup along with the step itself, which leaves the outcome open and brings up the
  // alert.
  const looksUnclear = async (step: string) => {
    server.answer('GET /rides/r', 'lost');
    await press(step);
    await later(1_000);
    expect(shownAlert()?.message).toBe('Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.');
  };
  server.answer('PUT /rides/r/pass-through-fees', 'lost');
  await looksUnclear('Tiếp tục');
  publish([]);
  await tell();
  await later(PRESS_PAUSE_MS);
  // Nobody has pressed the alert: the event answered its question, so it closes by itself.
  expect(shownAlert()).toBeNull();

  server.answer('POST /rides/r/complete', 'lost');
  // The tick is needed again before a transfer can be completed.
  await fireEvent.press(screen.getByRole('checkbox'));
  await looksUnclear('Hoàn thành');
  ride = { ...ride, status: 'COMPLETED' };
  await tell();
  expect([shownAlert(), screen.queryByText('Chuyến đi hoàn tất') !== null]).toEqual([null, true]);
});

test('after a restart the payment goes on where it was', async () => {
  await openPayment();
  await type('Phí cầu đường', '15000');
  await later(PREVIEWED);
  server.answer('PUT /rides/r/pass-through-fees', (request) => {
    publish(linesOf(request));
    // The total is final on the server, but the app gets no answer before the screen is left.
    return 'silent';
  });
  await press('Tiếp tục');
  await screen.unmount();
  // Empties the store, as a restart would, so the step has to come from the ride that is read
  // again.
  await act(async () => useDriverStore.getState().reset());
  await openRide();
  expect([screen.queryByText('Thanh toán') !== null, shows('215.000')]).toEqual([true, true]);
});

test('amounts that cannot be totalled keep the driver from going on, and "Thử lại" keeps the amounts', async () => {
  await openPayment();
  // The body of the first answer is HTML and holds no message for the driver, so the app shows its
  // own. The next answer is a proper total.
  server.answer('POST /rides/r/pass-through-fees/preview', { status: 400, data: '<html>' }, (request) => ({
    data: { priceSummary: summaryWith(linesOf(request)), lines: linesOf(request) },
  }));
  await type('Phí cầu đường', '15000');
  await later(PREVIEWED);
  await later(100);
  expect(shownAlert()?.message).toBe('Chưa tính được tổng phụ phí. Thử lại.');
  await act(async () => pressAlert('Đóng'));
  // Closing the alert does not clear the failure; the total is still unknown.
  expect(canPress('Tiếp tục')).toBe(false);
  await press('Thử lại');
  await later(PREVIEWED);
  // The retry totals the amount that is still in the field, so the driver does not have to type it
  // again.
  expect([typed('Phí cầu đường'), shows('15.000'), canPress('Tiếp tục')]).toEqual(['15.000', true, true]);
});
