/*
 * Drives the booking controls through the screen, as a rider would, and then checks the texts and
 * the booking store. The server's answers are scripted and time is faked, so delays and the
 * current hour are exact. Each test starts from an empty cache, a signed-in rider and the store's
 * initial state. What a test presses moves the clock on a little, which matters where times are
 * compared.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen, within } from '@testing-library/react-native';
import { Dimensions, StyleSheet } from 'react-native';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { assumeServerClock } from '@/core/api/serverClock';
import { later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import { aPriceSummary } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { BookingAction } from '../booking/useBookingAction';
import type { BookingCatalog } from '../booking/useBookingCatalog';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import { NoteControl } from './NoteControl';
import { CapacityWarning, PassengerControl } from './PassengerControl';
import { PaymentControl } from './PaymentControl';
import { ScheduleControl } from './ScheduleControl';
import { useReferralBalance } from './useReferralBalance';

/**
 * An action that blocks nothing, so a press in these tests is stopped only by the control's own
 * rules.
 */
const idle: BookingAction = { busy: false, isBlocked: () => false, run: async () => {} };
/**
 * Reads the store anew at each call; a state kept from before a press would be out of date.
 */
const draft = () => useBookingStore.getState();

beforeEach(() => {
  // Without a zone this is local time, like the pickup times expected below, so the tests don't
  // depend on the machine's time zone.
  jest.useFakeTimers({ now: new Date('2026-03-02T10:10:00') });
  testDevice.reset();
  clearAllMemoryReadCaches();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  // `true` replaces the whole state instead of merging into it, so nothing that an earlier test
  // added remains.
  useBookingStore.setState(useBookingStore.getInitialState(), true);
});

const press = async (name: string | RegExp, role: 'button' | 'radio' = 'button') => {
  await fireEvent.press(screen.getByRole(role, { name }));
  // Lets 100 ms of fake time pass for what the press sets off. Answers that take longer, such as
  // those after 500 or 2,000 ms, are still pending afterwards.
  await later(100);
};
/**
 * `index` picks one of several fields with the same label: 1 is the name of the second companion.
 */
const type = (label: string, text: string, index = 0) =>
  fireEvent.changeText(screen.getAllByLabelText(label)[index], text);

test('a chosen pickup time stays when the limits arrive, as far as they allow it', async () => {
  // The answer takes two seconds, so the rider can choose a time before the limits are known.
  const limits = (scheduleMinLeadMinutes: number) => ({
    data: { scheduleMinLeadMinutes, scheduleMaxLeadDays: 7 },
    afterMs: 2_000,
  });
  // The first opening gets a lead of 60 minutes, the second one of 300.
  scriptServer({ 'GET /platform/booking-policy': [limits(60), limits(300)] });
  await openScreen('RiderBooking', () => <ScheduleControl action={idle} />);
  await press('Đặt trước');
  await press('13:30', 'radio');
  await later(2_000);
  // 60 minutes from 10:10 is 11:10, so 13:30 is still allowed and must not be replaced by the
  // earliest time.
  expect(screen.getByText('Đón lúc: 13:30 hôm nay')).toBeTruthy();
  await press('Xác nhận');
  expect(draft().scheduledAt).toEqual(new Date('2026-03-02T13:30:00'));

  // The policy is cached for 30 seconds and only a few have passed. The second opening would
  // otherwise get the 60 minutes again.
  clearAllMemoryReadCaches();
  await press('Đặt trước, đón lúc 13:30');
  await later(2_000);
  const scrolling = screen.container.queryAll(({ type }) => type === 'RCTScrollView');
  // Without a match the loop below would check nothing and pass.
  expect(scrolling.length).toBeGreaterThan(0);
  // The buttons stay in view with the largest text.
  for (const area of scrolling) expect(within(area).queryByText('Xác nhận')).toBeNull();
  // 300 minutes from 10:10 is 15:10. The next half hour is 15:30, so the stored 13:30 moves there.
  expect(screen.getByText('Đón lúc: 15:30 hôm nay')).toBeTruthy();
  await press('Đi ngay');
  expect(draft().scheduledAt).toBeNull();
});

test('a pickup time that is too soon by now is refused with a text, and the rider can choose another', async () => {
  scriptServer({ 'GET /platform/booking-policy': { status: 404 } }); // the usual limits apply
  await openScreen('RiderBooking', () => <ScheduleControl action={idle} />, { params: { openSchedulePicker: true } });
  // The picker opened at 10:10 with 11:00 chosen. At 10:35 the earliest time is 11:05, so 11:00 is
  // now too soon.
  await later(25 * 60_000);
  await press('Xác nhận');
  expect(screen.getByText('Chọn giờ cách hiện tại ít nhất 30 phút (tối đa 7 ngày).')).toBeTruthy();
  expect(draft().scheduledAt).toBeNull();
  // Choosing the day again works out its times from the present hour, which makes 11:30 the first.
  await press('Hôm nay', 'radio');
  await press('Xác nhận');
  expect(draft().scheduledAt).toEqual(new Date('2026-03-02T11:30:00'));
});

test('with the largest text, the list of days shows that it can be scrolled', async () => {
  // Kept so that the real size can be put back; the dimensions are shared by all tests in this
  // file.
  const window = Dimensions.get('window');
  Dimensions.set({ window: { width: 360, height: 640, scale: 2, fontScale: 2 } });
  scriptServer({ 'GET /platform/booking-policy': { status: 404 } });
  useBookingStore.setState({ scheduledAt: new Date('2026-03-02T13:30:00') });
  await openScreen('RiderBooking', () => <ScheduleControl action={idle} />, { params: { openSchedulePicker: true } });
  const { height } = StyleSheet.flatten(screen.getByLabelText('Ngày').props.style);
  // Comes after the height is read, as a new window size may change the layout, and before the
  // check, so that a failed check doesn't leave the small window to later tests.
  await act(async () => Dimensions.set({ window }));
  const dayOfTwoLines = 2 * 44 + 8;
  // The list must be higher than 96 + 22 = 118, so that one day of two lines doesn't fill it and
  // part of what follows shows.
  expect(height).toBeGreaterThan(dayOfTwoLines + 22);
});

test('on a phone that is a day fast, the rider books for the right day', async () => {
  // Minus one day in milliseconds: the phone says 2 March, the server 1 March. "Hôm nay" must mean
  // the server's day.
  assumeServerClock(-86_400_000);
  scriptServer({ 'GET /platform/booking-policy': { status: 404 } });
  await openScreen('RiderBooking', () => <ScheduleControl action={idle} />);
  await press('Đặt trước');
  await press('13:30', 'radio');
  expect(screen.getByText('Đón lúc: 13:30 hôm nay')).toBeTruthy();
  await press('Xác nhận');
  expect(draft().scheduledAt).toEqual(new Date('2026-03-01T13:30:00'));
  expect(screen.getByRole('button', { name: 'Đặt trước, đón lúc 13:30' })).toBeTruthy();
  // Puts the offset back for the tests that follow.
  assumeServerClock(0);
});

/**
 * Holds just the fields given here. The cast hides this from the compiler, so a control that reads
 * more of the catalog gets undefined.
 */
const car = (seats: number) =>
  ({ selected: { key: 'CAR_GAS_4', category: 'car', seats } }) as unknown as BookingCatalog;

test('a birth year that is not valid is refused with a text, and the entries stay', async () => {
  draft().setVehicleType('CAR_GAS_4');
  await openScreen('RiderBooking', () => <PassengerControl action={idle} catalog={car(4)} />);
  await press('Số người, 1 khách');
  await press('Tăng số hành khách');
  await press('Tăng số hành khách');
  await type('Họ và tên', ' Lan ');
  await type('Họ và tên', 'Hùng', 1);
  // The clock says 2026 and the earliest year is 1900, so these are too early, too early by one
  // and too late by one.
  for (const year of ['198', '1899', '2027']) {
    await type('Năm sinh', `${year}x`);
    await press('Xong');
    expect(screen.getByText('Năm sinh không hợp lệ.')).toBeTruthy();
  }
  await type('Năm sinh', '1988');
  // Going from 3 people to 2 and back must not lose the second companion: `withRoomFor` adds forms
  // but removes none.
  await press('Giảm số hành khách');
  await press('Tăng số hành khách');
  await press('Xong');
  expect(draft()).toMatchObject({
    passengerCount: 3,
    passengerList: [{ fullName: 'Lan', birthYear: 1988 }, { fullName: 'Hùng' }],
  });
});

test('seven people do not fit into a car for four', async () => {
  draft().setVehicleType('CAR_GAS_4');
  // Seven people with one named companion: the form has to fill up the other five itself.
  draft().setPassengers(7, [{ fullName: 'Lan' }]);
  await openScreen('RiderBooking', () => (
    <>
      <PassengerControl action={idle} catalog={car(4)} />
      <CapacityWarning catalog={car(4)} />
    </>
  ));
  expect(screen.getByText('Xe tối đa 4 người. Chọn xe khác hoặc chỉnh số người.')).toBeTruthy();
  await press('Số người, 7 khách');
  expect(screen.getByText('Xe tối đa 4 người.')).toBeTruthy();
  // Three presses, from 7 to 4. The rider is not in the list, so three companions remain, with the
  // named one first.
  for (let people = 7; people > 4; people -= 1) await press('Giảm số hành khách');
  await press('Xong');
  expect(draft()).toMatchObject({ passengerCount: 4, passengerList: [{ fullName: 'Lan' }, {}, {}] });
});

test('a note keeps 200 characters without blanks around it; a dialog that is closed changes nothing', async () => {
  await openScreen('RiderBooking', () => <NoteControl action={idle} />);
  await press('Lựa chọn chuyến');
  // One blank and 250 letters are cut to 200 characters, the blank and 199 letters. Trimming then
  // leaves 199.
  await type('Ghi chú cho tài xế', ` ${'ô'.repeat(250)}`);
  await press('Áp dụng');
  expect(draft().riderNote).toBe('ô'.repeat(199));
  await press('Lựa chọn chuyến');
  await type('Ghi chú cho tài xế', 'khác');
  await press('Hủy');
  expect(draft().riderNote).toHaveLength(199);
});

/**
 * A component of its own, because `useReferralBalance` is a hook and can't be called from the test
 * body.
 */
function Payment({ hasQuote = true }) {
  const estimates = { hasQuote, selected: { priceSummary: aPriceSummary() } } as BookingEstimates;
  return <PaymentControl action={idle} estimates={estimates} wallet={useReferralBalance()} />;
}

// The rows show a price of 52,000: one less is short by 1, the exact amount is enough. Without a
// quote even enough money isn't accepted, and a balance of null counts as not read.
test.each([
  [51_999, true, /Thiếu 1\s₫ · Chọn phương thức khác/, false],
  [52_000, true, /Khả dụng 52\.000\s₫/, true],
  [52_000, false, /Đang chờ báo giá/, false],
  [null, true, /Không tải được số dư/, false],
])('a reward wallet that holds %s, with a price: %s', async (availableBalance, hasQuote, hint, takesIt) => {
  scriptServer({ 'GET /wallet/referral-wallet': { data: { availableBalance }, afterMs: 500 } });
  await openScreen('RiderBooking', () => <Payment hasQuote={hasQuote} />);
  await press('Tiền mặt');
  // The press has used 100 of the 500 ms, so the balance is still being read.
  expect(screen.getByText('Đang kiểm tra số dư…')).toBeTruthy();
  await later(500);
  expect(screen.getByText(hint)).toBeTruthy();
  await press(/^Ví thưởng/, 'radio');
  // A refused choice leaves the payment method at cash, the one set before the press.
  expect(draft().paymentMethod).toBe(takesIt ? 'REFERRAL_WALLET' : 'CASH');
});
