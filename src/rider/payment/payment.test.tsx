/*
 * Checks what the rider reads while paying and afterwards, by rendering RiderTripClosingCard and
 * RiderRidePaymentSummary and comparing their texts. Requests are answered by a scripted server,
 * and alerts and device are fakes. Time is faked too, so a test has to call later before it looks
 * at the result of a request or popup. An open alert is closed with pressAlert before the test
 * goes on.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { fireEvent, render, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { PriceSummary } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { aPriceSummary, aRide } from '@/rides/record/testRides';
import { RiderRidePaymentSummary } from './RiderRidePaymentSummary';
import { RiderTripClosingCard } from './RiderTripClosingCard';

/**
 * A ride at the drop-off whose payment summary is ready, which the closing card needs to draw
 * anything. Fields passed in override these defaults.
 */
const dueRide = (ride: Partial<Ride> = {}) =>
  aRide({ status: 'ARRIVED_DROPOFF', paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z', ...ride });
const DETAILS = `GET /rides/${aRide().id}/bank-transfer-details`;
/**
 * Has no QR code by default; tests that need one set qrAvailable themselves.
 */
const account = { qrAvailable: false, bankName: 'VCB', bankAccount: '0071', bankAccountHolder: 'NGUYEN VAN HUNG' };

// The store and the device outlive a single test, so both are put back to a known state each time.
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
});

afterEach(() => later(1_000)); // lets the pause after a popup end, which would delay the next test

/** The texts on the screen, without the sign of the currency and the blank before it. */
const texts = () => screen.queryAllByText(/./).map((text) => textOf(lineOf(text)).replace(/\s*₫/, ''));
/** A highlighted amount is part of a longer line. */
const lineOf = (text: Drawn): Drawn => (text.parent?.type === 'Text' ? text.parent : text);
type Drawn = ReturnType<typeof screen.getByText>;
/**
 * Joins nested texts in reading order, so a line with a highlighted amount compares as one string,
 * such as 'Cần trả tiền mặt: 10.000'.
 */
const textOf = (text: Drawn | Drawn['children'][number]): string =>
  typeof text === 'string' ? text : text.children.map(textOf).join('');

const showDue = async (ride: Ride) => {
  await render(<RiderTripClosingCard ride={ride} onDetailsPress={() => {}} onRetry={() => {}} />, {
    wrapper: OnScreen,
  });
  // Gives the effects, the scripted answer and a possible popup time to finish.
  await later(50);
};

// The split always adds up to 52,000. Each list holds exactly one text that starts with neither
// 'Ví thưởng' nor 'Cần trả', which the count in the test relies on.
test.each<[string, Partial<PriceSummary>, string[]]>([
  ['covers it', { walletPaidVnd: 52_000, cashDueVnd: 0 }, ['52.000', 'Ví thưởng', 'Ví thưởng: 52.000']],
  ['is empty', { walletPaidVnd: 0, cashDueVnd: 52_000 }, ['Tiền mặt', 'Cần trả tiền mặt: 52.000']],
  [
    'leaves a rest',
    { walletPaidVnd: 42_000, cashDueVnd: 10_000 },
    ['Tổng thanh toán: 52.000', 'Ví thưởng + tiền mặt', 'Ví thưởng: 42.000', 'Cần trả tiền mặt: 10.000'],
  ],
])('a reward wallet that %s', async (_name, summary, expected) => {
  await showDue(dueRide({ paymentMethod: 'REFERRAL_WALLET', priceSummary: aPriceSummary(summary) }));
  expect(texts()).toEqual(expect.arrayContaining(expected));
  // arrayContaining would accept extra lines. The count rules them out: for the mixed case, four
  // expected texts less the total leave three.
  expect(texts().filter((text) => /^(Ví thưởng|Cần trả)/.test(text))).toHaveLength(expected.length - 1);
});

test('when the rider returns from the chat, the bank account is read again, even after a failure', async () => {
  // The answers are used in order: the first read fails, the retry gets 0071, and the read after
  // the return gets 0072.
  const server = scriptServer({
    [DETAILS]: [{ status: 500 }, { data: account }, { data: { ...account, bankAccount: '0072' } }],
  });
  await showDue(dueRide({ paymentMethod: 'BANK_TRANSFER' }));
  expect(shownAlert()?.message).toBe('Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.');
  pressAlert();
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  await later(50);
  screen.getByText('0071');
  // Nothing is pressed from here on, so the new number can only come from a read that the return
  // itself has started.
  await leaveScreen();
  await returnToScreen();
  await later(50);
  screen.getByText('0072');
  // One call each for the first read, the retry and the return; more would mean a needless reload.
  expect(server.calls()).toHaveLength(3);
});

test('a missing detail of the account only hides its row; without QR code and number, loading has failed', async () => {
  // Bank name and QR code only: the rows for number and holder have to be absent, not empty.
  const server = scriptServer({ [DETAILS]: { data: { qrAvailable: true, bankName: 'VCB' } } });
  await showDue(dueRide({ paymentMethod: 'BANK_TRANSFER' }));
  expect(texts()).toContain('Ngân hàng');
  expect(texts().filter((text) => /^(Số|Chủ) tài khoản$/.test(text))).toEqual([]);

  // The picture fails and there is no number to fall back on, so the details are dropped and the
  // failure is announced.
  await fireEvent(screen.getByLabelText('Mã QR chuyển khoản'), 'error');
  await later(50);
  expect(shownAlert()?.message).toBe('Không tải được thông tin chuyển khoản.');
  pressAlert();
  expect(texts()).not.toContain('Ngân hàng');

  // The same picture error again, but this time with a number: the account stays on screen and the
  // line about it replaces the QR code.
  server.answer(DETAILS, { data: { ...account, qrAvailable: true } });
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  await later(50);
  await fireEvent(screen.getByLabelText('Mã QR chuyển khoản'), 'error');
  screen.getByText('Chuyển theo thông tin tài khoản bên dưới.');
  screen.getByText('0071');
});

test('if the total is missing, the rider can ask for it again, and sees no account', async () => {
  const server = scriptServer({ [DETAILS]: { data: account } });
  // Without a price summary the total is not a number, so the account panel is never mounted.
  await showDue(dueRide({ paymentMethod: 'BANK_TRANSFER', priceSummary: null }));
  screen.getByText('Chưa có tổng thanh toán.');
  screen.getByRole('button', { name: 'Thử lại' });
  // No request at all, although the server would have had an answer ready.
  expect(server.calls()).toEqual([]);
});

test('a payment method that no longer exists is explained once', async () => {
  const ride = dueRide({ paymentMethod: 'WALLET' });
  await showDue(ride);
  expect(shownAlert()?.message).toMatch(/^MoMo chưa có xác nhận thanh toán/);
  pressAlert();
  // A new object with the same id and method, as a fresh read of the ride would bring. The popup
  // must not open a second time for it.
  await screen.rerender(<RiderTripClosingCard ride={{ ...ride }} onDetailsPress={() => {}} />);
  await later(50);
  expect(shownAlert()).toBeNull();
});

// The rows are listed as label and amount in turn, in the order in which they are drawn. In the
// last case a discount of 8,000 is set but has no fare to belong to, so no row is expected.
test.each<[string, Partial<PriceSummary>, string[]]>([
  ['no discount', {}, ['Cước chuyến', '52.000']],
  [
    'a discount',
    { routeFareListVnd: 60_000, discountVnd: 8_000 },
    ['Cước sau ưu đãi', '52.000', 'Giá niêm yết', '60.000', 'Giảm giá', '\u22128.000'],
  ],
  [
    'fees',
    {
      dropoffChangeFeeTotalVnd: 5_000,
      otherFeesVnd: 1_000,
      displayFees: [{ id: 'n', label: 'Phí đêm', kind: 'N', amountVnd: 2_000 }],
    },
    ['Cước chuyến', '52.000', 'Phí đổi điểm đến', '5.000', 'Phí đêm', '2.000', 'Phí thu hộ', '1.000'],
  ],
  ['no route fare', { routeFareAmountVnd: undefined, discountVnd: 8_000 }, []],
])('what a ride with %s cost', async (_name, summary, rows) => {
  await render(<RiderRidePaymentSummary ride={aRide({ status: 'COMPLETED', priceSummary: aPriceSummary(summary) })} />);
  const shown = texts();
  // Skips the heading at index 0. The four texts after it are the same in all cases, so the cost
  // rows begin at index 5.
  expect(shown.slice(1, 5)).toEqual(['Thanh toán', '52.000', 'Phương thức', 'Tiền mặt']);
  expect(shown.slice(5, 5 + rows.length)).toEqual(rows);
  // The pickup address has to follow at once, which proves that there are no further rows: for the
  // empty list it is at index 5, for a discount at 11.
  expect(shown[5 + rows.length]).toMatch(/^Điểm đón/);
});
