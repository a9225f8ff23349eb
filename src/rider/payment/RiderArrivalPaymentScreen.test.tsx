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

const press = async (role: 'button' | 'radio' | 'tab', name: string) => {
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

test('the next ride is followed while the rider still reads what the last one cost', async () => {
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

test('an empty answer is a failed load, which can be repeated', async () => {
  useRideStore.setState({ activeRide: null });
  server.answer(READ, { data: '' }, { data: ride });
  await openPage();
  await press('button', 'Thử lại');
  screen.getByText('Chuyến đi hoàn thành');
});
