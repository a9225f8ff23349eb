import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { appIs, later, openScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { RiderArrivalPaymentScreen } from './RiderArrivalPaymentScreen';

const ride = aRide({ status: 'COMPLETED' });
const READ = `GET /rides/${ride.id}`;
const RATE = `POST /rides/${ride.id}/rate`;
const MINUTE = 60_000;

let server: ReturnType<typeof scriptServer>;

afterEach(() => later(1_000)); // the thanks leave the screen

beforeEach(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 0, 31) });
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  useRideStore.getState().clear();
  useRideStore.setState({ activeRide: ride });
  useBookingStore.setState({ riderNote: 'Cổng sau' });
  server = scriptServer({ [READ]: { data: ride }, [RATE]: {} });
});

async function openPage() {
  await openScreen('RiderArrivalPayment', RiderArrivalPaymentScreen, {
    params: { rideId: ride.id },
    leadsTo: ['RiderTabs', 'RiderBooking', 'RiderTripDetails'],
  });
  await later(100);
}

const press = async (role: 'button' | 'radio' | 'tab', name: string | RegExp) => {
  await fireEvent.press(screen.getByRole(role, { name }));
  await later(100);
};
const isHome = () => screen.queryByText('RiderTabs') !== null;

test('the rider likes their driver, is thanked and goes home, where nothing is left of the ride', async () => {
  await openPage();
  await press('radio', 'Thích');
  await press('button', 'Đánh giá');
  expect(screen.getByRole('button', { name: 'Đã đánh giá', disabled: true })).toBeTruthy();
  expect(shownAlert()?.message).toBe('Đánh giá của bạn giúp bác tài phục vụ tốt hơn.');
  await later(11 * MINUTE);
  expect(isHome()).toBe(false); // nobody is sent home from under a dialog

  await act(() => pressAlert('Về trang chủ'));
  await later(100);
  expect(isHome()).toBe(true);
  expect(shownParams()).toEqual({ screen: 'RiderHome' });
  expect([useRideStore.getState().activeRide, useBookingStore.getState().riderNote]).toEqual([null, '']);
});

test('an answer that set out before the rating does not take it back', async () => {
  server.answer(READ, { data: ride, afterMs: 5_000 });
  await openPage();
  await press('radio', 'Thích');
  await press('button', 'Đánh giá');
  await later(6_000);
  screen.getByRole('button', { name: 'Đã đánh giá' });
  await act(() => pressAlert('Về trang chủ'));
});

test('a rider who leaves while their rating is on its way is not called back by the thanks', async () => {
  server.answer(RATE, { afterMs: 2_000 });
  await openPage();
  await press('radio', 'Thích');
  await press('button', 'Đánh giá');
  await press('tab', 'Tin tức');
  expect(shownParams()).toEqual({ screen: 'NotificationInbox', params: { tab: 'news' } });
  await later(3_000);
  expect(shownAlert()).toBeNull();
});

test('ten minutes without a touch lead home, those in another app included', async () => {
  await openPage();
  await later(9 * MINUTE);
  await press('radio', 'Thích');
  await later(9 * MINUTE);
  await appIs('background');
  await later(2 * MINUTE);
  expect(isHome()).toBe(false);
  await appIs('active');
  expect(isHome()).toBe(true);
});

const next = aRide({ id: 'next', status: 'ACCEPTED' });
const nextIsDue = async (due = next) => {
  server.answer('GET /rides/open', { data: due });
  server.answer(`GET /rides/${due.id}`, { data: due });
  await openPage();
  expect(useRideStore.getState().activeRide?.id).toBe(due.id);
};

test('a next ride is followed at once, and the rider still reads what they paid and rates before they go to it', async () => {
  await nextIsDue();
  screen.getByText('Chuyến đi hoàn thành');
  for (const choice of ['Không thích', 'Thích', 'Không thích', 'Thích']) {
    await press('radio', choice);
    await later(MINUTE / 2);
  }
  await press('button', 'Đánh giá');
  screen.getByRole('button', { name: 'Đã đánh giá', disabled: true });
  await act(() => pressAlert('Về trang chủ'));
  await later(100);
  expect(isHome()).toBe(true);
  expect(useRideStore.getState().activeRide?.id).toBe('next');
});

test('whoever pockets the phone under the thanks finds their next ride when they take it out', async () => {
  await nextIsDue();
  await press('radio', 'Thích');
  await press('button', 'Đánh giá');
  expect(shownAlert()).not.toBeNull();
  await appIs('background');
  await later(2 * MINUTE);
  await appIs('active');
  screen.getByText('RiderBooking');
  expect(shownAlert()).toBeNull();
});

test('a next ride that ended under the thanks shows what it cost before the home does', async () => {
  await nextIsDue();
  await press('radio', 'Thích');
  await press('button', 'Đánh giá');
  await act(async () => useRideStore.getState().takeRecord({ ...next, status: 'COMPLETED' }));
  await act(() => pressAlert('Về trang chủ'));
  await later(100);
  expect(shownParams()).toEqual({ rideId: 'next' });
  screen.getByText('Chuyến đi hoàn thành');
});

const happens = (change: Partial<typeof next>) =>
  act(async () => useRideStore.getState().takeRecord({ ...next, ...change }));
const PAYMENT_DUE = {
  status: 'ARRIVED_DROPOFF',
  paymentSummaryReadyAt: '2026-01-31T00:10:00Z',
  paymentMethod: 'BANK_TRANSFER',
} as const;

test('nobody who has begun to rate is led away to their next ride, not even to pay it', async () => {
  await nextIsDue();
  await press('radio', 'Không thích');
  await later(2 * MINUTE);
  await appIs('background');
  await later(11 * MINUTE);
  await appIs('active');
  await happens(PAYMENT_DUE);
  await later(2 * MINUTE);
  screen.getByRole('radio', { name: 'Không thích', checked: true });
  await press('button', /Thanh toán · .*₫ · Chuyển khoản/);
  screen.getByText('RiderBooking');
});

test('the minute before a next ride begins with the word of it, and again with the return to the page', async () => {
  await openPage();
  await later(5 * MINUTE);
  await act(async () => useRideStore.setState({ activeRide: next }));
  await later(MINUTE / 2);
  await press('button', 'Xem chi tiết chuyến');
  screen.getByText('RiderTripDetails');
  await later(2 * MINUTE);
  await act(async () => rootNavigationRef.goBack());
  await later(MINUTE / 2);
  screen.getByText('Chuyến đi hoàn thành');
  await later(MINUTE);
  screen.getByText('RiderBooking');
});

test('a reservation that is still to come leaves the rider their ten minutes', async () => {
  await nextIsDue(aRide({ id: 'next', status: 'RESERVED', scheduledPhase: 'OWNER_LOCKED' }));
  await later(9 * MINUTE);
  screen.getByText('Chuyến đi hoàn thành');
});

test('whoever has to pay their next ride sees its total, not that of the one before', async () => {
  await nextIsDue();
  await happens(PAYMENT_DUE);
  await later(100);
  screen.getByText('RiderBooking');
});

test('a ride that ended in the pocket shows what it cost before the next one comes up', async () => {
  await appIs('background');
  await nextIsDue();
  await later(2 * MINUTE);
  await appIs('active');
  screen.getByText('Chuyến đi hoàn thành');
  await press('button', /Xem chuyến/);
  screen.getByText('RiderBooking');
});

test.each([
  ['an unknown ride', { status: 404 }, 'RiderTabs'],
  ['a cancelled ride', { data: aRide({ status: 'CANCELLED' }) }, 'RiderTabs'],
  ['a running ride', { data: aRide({ status: 'ON_RIDE' }) }, 'RiderBooking'],
])('the page of %s leads on', async (_name, answer, route) => {
  useRideStore.setState({ activeRide: null });
  server.answer(READ, answer);
  await openPage();
  screen.getByText(route);
});

test('an empty answer is a failed load, which can be repeated', async () => {
  useRideStore.setState({ activeRide: null });
  server.answer(READ, { data: '' }, { data: ride });
  await openPage();
  await press('button', 'Thử lại');
  screen.getByText('Chuyến đi hoàn thành');
});
