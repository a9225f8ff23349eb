import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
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

afterEach(() => later(1_000)); // lets the dialog with the thanks close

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

const press = async (role: 'button' | 'radio' | 'tab', name: string) => {
  await fireEvent.press(screen.getByRole(role, { name }));
  await later(100);
};
const isHome = () => screen.queryByText('RiderTabs') !== null;

test('after the rating, the rider is thanked and returns to the home, which no longer has the ride', async () => {
  await openPage();
  await press('radio', 'Thích');
  await press('button', 'Đánh giá');
  expect(screen.getByRole('button', { name: 'Đã đánh giá', disabled: true })).toBeTruthy();
  expect(shownAlert()?.message).toBe('Đánh giá của bạn giúp bác tài phục vụ tốt hơn.');
  await later(11 * MINUTE);
  expect(isHome()).toBe(false); // the idle return waits while a dialog is open

  await act(() => pressAlert('Về trang chủ'));
  await later(100);
  expect(isHome()).toBe(true);
  expect(shownParams()).toEqual({ screen: 'RiderHome' });
  expect([useRideStore.getState().activeRide, useBookingStore.getState().riderNote]).toEqual([null, '']);
});

test('an older answer does not undo the rating', async () => {
  server.answer(READ, { data: ride, afterMs: 5_000 });
  await openPage();
  await press('radio', 'Thích');
  await press('button', 'Đánh giá');
  await later(6_000);
  screen.getByRole('button', { name: 'Đã đánh giá' });
  await act(() => pressAlert('Về trang chủ'));
});

test('a rider who leaves while the rating is being sent is not interrupted by the thanks', async () => {
  server.answer(RATE, { afterMs: 2_000 });
  await openPage();
  await press('radio', 'Thích');
  await press('button', 'Đánh giá');
  await press('tab', 'Tin tức');
  expect(shownParams()).toEqual({ screen: 'NotificationInbox', params: { tab: 'news' } });
  await later(3_000);
  expect(shownAlert()).toBeNull();
});

test('ten minutes without a touch lead to the home, time in another app included', async () => {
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

test('the app already follows the next ride while the rider reads the costs of the last one', async () => {
  const next = { data: aRide({ id: 'next', status: 'ACCEPTED' }) };
  server.answer('GET /rides/open', next);
  server.answer('GET /rides/next', next);
  await openPage();
  screen.getByText('Chuyến đi hoàn thành');
  expect(useRideStore.getState().activeRide?.id).toBe('next');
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

test('an empty answer counts as a failure, and can be repeated', async () => {
  useRideStore.setState({ activeRide: null });
  server.answer(READ, { data: '' }, { data: ride });
  await openPage();
  await press('button', 'Thử lại');
  screen.getByText('Chuyến đi hoàn thành');
});
