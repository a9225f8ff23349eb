/*
 * Tests the home as a whole, with scripted server answers and a real navigation, and the status
 * text of the ride card by itself. Most tests put a ride on the server, open the home, let fake
 * time pass and then look at the route or the text on screen. The ride, booking and session stores
 * are shared by all tests, so they are set up again before each one.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { type AppUpdateEntry, AppUpdateEntryProvider, useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, returnToScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aPlace, aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { HomeScreen } from './HomeScreen';
import { HomeServices } from './HomeServices';
import { rideCardStatus } from './rideCardStatus';

// Keeps the real component but wraps it in a mock function, so that its calls can be counted as
// draws.
jest.mock('./HomeServices', () => ({
  HomeServices: jest.fn(jest.requireActual<typeof import('./HomeServices')>('./HomeServices').HomeServices),
}));

const shownRoute = () => rootNavigationRef.getCurrentRoute()?.name;
/**
 * The async `act` lets promises started by the press settle before the test goes on. `getByRole`
 * fails if no button or more than one has the name.
 */
const press = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })));

/**
 * Filled whenever `UpdateCheck` is drawn, so that a test can change the provider's state from
 * outside the tree.
 */
let updates: AppUpdateEntry;
function UpdateCheck() {
  updates = useAppUpdateEntry();
  return null;
}

const Home = () => (
  <AppUpdateEntryProvider account="an">
    <UpdateCheck />
    <HomeScreen />
  </AppUpdateEntryProvider>
);

/**
 * The answers must be in place before the screen opens, because the home asks for the open ride by
 * itself. The second that follows gives it time to react.
 */
async function openHome(openRide: Ride | null) {
  scriptServer({ 'GET /rides/open': { data: openRide }, 'GET /rides/ride-1': { data: openRide } });
  await openScreen('RiderTabs', Home, { leadsTo: ['RiderBooking', 'RiderLocationPicker', 'RiderTripDetails'] });
  await later(1_000);
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  // `true` replaces the whole state instead of merging, so nothing an earlier test has added
  // survives.
  useRideStore.setState(useRideStore.getInitialState(), true);
  useBookingStore.setState(useBookingStore.getInitialState(), true);
  useAuthStore.setState({ token: 'token', role: 'rider' });
});

test('the update check does not redraw the home', async () => {
  // Drops the calls of earlier tests. The one call expected below is the draw on opening; a second
  // would mean that the update check had reached the home.
  jest.mocked(HomeServices).mockClear();
  await openHome(null);
  await act(async () => updates.setClearedAudience('rider'));
  expect(HomeServices).toHaveBeenCalledTimes(1);
});

test('a ride that the app did not know opens automatically, but only once', async () => {
  await openHome(aRide({ status: 'ON_RIDE' }));
  expect(shownRoute()).toBe('RiderBooking');
  await returnToScreen();
  // Gives the home time to open the ride a second time, if it were going to.
  await later(1_000);
  expect(shownRoute()).toBe('RiderTabs');
  expect(screen.getByText('● Đang di chuyển')).toBeTruthy();
  await press('Đặt xe ngay, nhận quà liền tay'); // the banner shows the ride instead of a new booking
  expect(shownRoute()).toBe('RiderBooking');
});

test.each([
  ['Xem chuyến', 'RiderBooking'],
  ['Xem chi tiết chuyến', 'RiderTripDetails'],
])('a screen reader finds "%s" on the card of the ride', async (name, route) => {
  await openHome(aRide({ status: 'ON_RIDE' }));
  // The unknown ride has opened its own screen by now, so the test must first go back to the card.
  await returnToScreen();
  await later(1_000);
  const button = screen.getByRole('button', { name });
  // An ancestor with `accessible` set to true would merge its contents into one element and hide
  // the button, so the walk goes up to the root.
  for (let around = button.parent; around; around = around.parent) expect(around.props.accessible).not.toBe(true);
  await press(name);
  expect(shownRoute()).toBe(route);
});

test('a new booking contains nothing of a reservation, but keeps the code from a link', async () => {
  const reserved = aRide({ status: 'RESERVED', scheduledAt: '2027-01-02T08:00:00Z', riderNote: 'Hành lý lớn' });
  // Set before the home opens: the code must survive both the opening and the new booking.
  useBookingStore.getState().setPendingVoucherCode('TET');
  await openHome(reserved);
  await returnToScreen();
  useBookingStore.getState().setIntermediateDestination(aPlace()); // as after a change of the reservation
  await press('Chọn Ô tô');
  expect(shownRoute()).toBe('RiderLocationPicker');
  expect(shownParams()).toMatchObject({ source: 'home', activeField: 'pickup', bookingPreset: 'car' });
  // Compares the whole state, so any field left over from the reservation fails the test, not just
  // the intermediate destination.
  expect(useBookingStore.getState()).toEqual({ ...useBookingStore.getInitialState(), pendingVoucherCode: 'TET' });
});

test('the home removes a completed ride, and shows the next one', async () => {
  // The store already knows this ride, so the home does not open it and the card can be checked at
  // once.
  useRideStore.setState({ activeRide: aRide({ status: 'ARRIVED_DROPOFF' }) });
  await openHome(aRide({ status: 'ARRIVED_DROPOFF' }));
  expect(screen.getByText('● Đang di chuyển')).toBeTruthy();
  // The next ride must be on the server before the current one completes, since the home then asks
  // again.
  scriptServer({ 'GET /rides/open': { data: aRide({ id: 'next', status: 'ACCEPTED' }) } });
  await act(async () => useRideStore.setState({ activeRide: aRide({ status: 'COMPLETED' }) }));
  expect(screen.getByText('● Đã ghép tài xế')).toBeTruthy();
});

test.each<[Partial<Ride>, string]>([
  [{ status: 'SEARCHING' }, 'Đang tìm tài xế'],
  [{ status: 'SEARCHING', scheduledAt: '2027-01-01T14:30:00' }, 'Đã đặt trước · 14:30 hôm nay'],
  [{ status: 'RESERVED', scheduledAt: '2027-01-02T07:00:00' }, 'Đã đặt trước · 07:00 ngày mai'],
  [
    { status: 'RESERVED', scheduledAt: '2027-01-02T07:00:00', scheduledContractWaiting: true },
    'Lịch đón đang chờ xử lý · 07:00 ngày mai',
  ],
  [{ status: 'ACCEPTED', scheduledAt: '2027-01-01T14:30:00' }, 'Đã ghép tài xế'],
  [{ status: 'ARRIVED_DROPOFF' }, 'Đang di chuyển'],
  [{ status: 'ARRIVED_DROPOFF', paymentSummaryReadyAt: '2027-01-01T12:00:00Z' }, 'Thanh toán'],
])('%j: %s', (ride, text) => {
  // With noon on 1 January as the present, 14:30 that day is "hôm nay" and 07:00 on 2 January is
  // "ngày mai". These times have no zone and are read as local, so the result is the same
  // everywhere.
  expect(rideCardStatus(aRide(ride), new Date('2027-01-01T12:00:00'))).toBe(text);
});

test('after midnight, a pickup "tomorrow" becomes one "today"', async () => {
  // Two minutes before midnight: the three minutes that pass below lead into 5 March, the day of
  // the pickup.
  jest.setSystemTime(new Date('2031-03-04T23:58:00'));
  await openHome(aRide({ status: 'RESERVED', scheduledAt: '2031-03-05T07:00:00' }));
  await returnToScreen();
  expect(screen.getByText('● Đã đặt trước · 07:00 ngày mai')).toBeTruthy();
  await later(3 * 60_000);
  expect(screen.getByText('● Đã đặt trước · 07:00 hôm nay')).toBeTruthy();
});
