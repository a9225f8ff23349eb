/*
 * Runs the details screen on a scripted server, a fake socket and a fake device, but with the
 * app's own stores. A test scripts the answers, opens the screen through `open` or `openScreen`,
 * and moves the fake clock with `later`. Between two steps `server.answer` changes what the next
 * reading finds, often before the press or the socket event that causes it. Where a press leads is
 * read from the shown route name or from `rootNavigationRef`.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { connectSocket } from '@/core/api/connectSocket';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { AppRoutes } from '@/core/screen/routes';
import { later, openScreen, press, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { scriptProvider } from '@/maps/places/scriptedProvider';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { TripDetailsScreen } from './TripDetailsScreen';

// Jest moves this call above the imports. The factory therefore uses `require`, as an imported
// name would not be ready yet.
jest.mock('socket.io-client', () => require('@/core/api/testSocket'));
scriptProvider({}); // finds no addresses

const { id } = aRide();
/**
 * These strings are the keys of the script, and `CANCEL` is also compared with the `call` of the
 * recorded requests.
 */
const READ = `GET /rides/${id}`;
const CANCEL = `POST /rides/${id}/cancel`;
const accepted = aRide({ status: 'ACCEPTED', driverId: 'driver-1', acceptedAt: '2026-01-31T01:32:00.000Z' });
const reserved = aRide({ status: 'RESERVED', scheduledAt: '2026-02-01T01:00:00.000Z', driverId: 'driver-1' });
const completed = aRide({ status: 'COMPLETED', driverId: 'driver-1', driver: { id: 'driver-1', name: 'Hùng' } });

// The fake clock comes first, so that timers started by the connection are under its control too.
// The stores outlive a test and would otherwise carry its ride, role or cancellation into the next
// one.
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  useRideStore.setState({ activeRide: null, cancelledRideId: null, cancelling: false });
  connectSocket('token');
});

/**
 * Opens the page for a rider, the role set in `beforeEach`. The 100 ms at the end let an answer
 * without `afterMs` arrive, while a delayed one is still on its way.
 */
async function open(params: Partial<AppRoutes['RiderTripDetails']> = {}, name = 'RiderTripDetails' as const) {
  await openScreen(name, TripDetailsScreen, {
    params: { rideId: id, ...params },
    leadsTo: ['RiderTabs', 'RiderLocationPicker', 'RiderSupportCenter'],
  });
  await later(100);
}

/**
 * Presses a button of the alert and waits, so that the requests which follow the press can finish.
 * Without `text` the choice of the button is left to `pressAlert`.
 */
async function answerAlert(text?: string) {
  await act(async () => pressAlert(text));
  await later(500);
}

/**
 * Plays the part of the driver app, which passes in the ride it follows.
 */
const DriverOnTheWay = () => <TripDetailsScreen driverRide={accepted} />;

/**
 * The key stays the same as long as the same entry is at the bottom of the stack. A new screen of
 * the same name would have another key.
 */
const firstRouteKey = () => rootNavigationRef.getRootState()?.routes[0].key;

test('the active ride is shown at once, then as the server has it, and stays after a failed reading', async () => {
  const server = scriptServer({ [READ]: { data: { ...accepted, status: 'ARRIVED' }, afterMs: 5_000 } });
  useRideStore.setState({ activeRide: accepted });
  await open();
  // The answer takes 5,000 ms and only 100 have passed, so this text can come only from the store.
  screen.getByText(/Đã ghép tài xế/);
  await later(5_000);
  // The store still says `ACCEPTED`, so the answer of the server has taken its place.
  screen.getByText(/Chờ chở khách/);

  // From here the reading fails while the store moves on to `ON_RIDE`. The page must show that
  // newer status together with the notice.
  server.answer(READ, { status: 400 });
  await act(async () => useRideStore.setState({ activeRide: { ...accepted, status: 'ON_RIDE' } }));
  // The event makes the page read the ride again, and this reading meets the 400.
  await act(async () => void testSocket.emit('ride:updated', { id }));
  await later(100);
  screen.getByText(/Đang di chuyển/);
  screen.getByText('Chưa cập nhật được thông tin chuyến.');
  server.answer(READ, { data: { ...accepted, status: 'ON_RIDE' } });
  await press('Thử lại');
  expect(screen.queryByText('Chưa cập nhật được thông tin chuyến.')).toBeNull();
});

test('a driver sees their present ride at once, and a failed reading shows no alert', async () => {
  useAuthStore.setState({ role: 'driver' });
  scriptServer({ [READ]: { status: 400, data: { error: 'Thử lại sau.' }, afterMs: 5_000 } });
  await openScreen('DriverTripDetails', DriverOnTheWay, { params: { rideId: id } });
  screen.getByText('Tài xế nhận dự kiến');
  // Goes past the 5,000 ms of the answer, so the failure has arrived before the page and the alert
  // are checked.
  await later(6_000);
  screen.getByText('Tài xế nhận dự kiến');
  expect(shownAlert()).toBeNull();
});

test('an unknown ride that could not be loaded can be loaded again', async () => {
  const server = scriptServer({ [READ]: { status: 404, data: { error: 'Không tìm thấy chuyến đi.' } } });
  await open();
  // With no ride to show, the message of the server stands on the page itself. Drivers get it as
  // an alert, as the last test shows.
  screen.getByText('Không tìm thấy chuyến đi.');
  server.answer(READ, { data: completed });
  await press('Thử lại');
  screen.getByText('CHUYẾN ĐÃ HOÀN THÀNH');
});

// Both cases must end alike. When the answer is lost, only another reading of the ride can tell
// that the cancellation went through.
test.each<[string, ScriptedAnswer]>([
  ['comes', { data: { ...reserved, status: 'CANCELLED', cancelledBy: 'RIDER' } }],
  ['is lost', 'lost'],
])('a reservation is cancelled once, when the answer %s', async (_name, answer) => {
  const server = scriptServer({ [READ]: { data: reserved }, [CANCEL]: answer });
  await open();
  await press('Hủy lịch');
  await press('Hủy lịch'); // a double press
  // Set before the confirmation, so that a reading after the request already finds the ride
  // cancelled.
  server.answer(READ, { data: { ...reserved, status: 'CANCELLED', cancelledBy: 'RIDER' } });
  await answerAlert('Hủy lịch');
  expect(shownAlert()).toBeNull();
  screen.getByText('Đã hủy lịch đặt trước');
  expect(screen.queryByRole('button', { name: 'Hủy lịch' })).toBeNull();
  const cancellations = server.requests.filter(({ call }) => call === CANCEL);
  // Comparing the list of bodies checks two things at once: that a single request was sent despite
  // the double press, and that it gave the right reason.
  expect(cancellations.map(({ body }) => body)).toEqual([{ reason: 'Khách hủy lịch đặt trước' }]);
});

test('if the cancellation of a reservation cannot be confirmed, it stays, and the rider is told', async () => {
  const server = scriptServer({ [READ]: { data: reserved }, [CANCEL]: 'lost' });
  await open();
  await press('Hủy lịch');
  // After the lost answer one reading fails and the next still finds the reservation. Neither
  // confirms the cancellation, so the page may not claim it.
  server.answer(READ, { status: 400 }, { data: reserved });
  await answerAlert('Hủy lịch');
  expect(shownAlert()?.message).toMatch(/^Chưa xác nhận được kết quả/);
  await answerAlert();
  screen.getByRole('button', { name: 'Hủy lịch' });
});

test.each([
  ['as long as they are signed in', true],
  ['but not to another account', false],
])('a refused cancellation is shown to a rider who has left the page, %s', async (_name, stays) => {
  // The delay leaves time to quit the page, and in the second case to change the account, before
  // the refusal arrives.
  const refusal = { status: 400, data: { error: 'Tài xế đang đến.' }, afterMs: 3_000 };
  scriptServer({ [READ]: { data: reserved }, [CANCEL]: refusal });
  await open();
  await press('Hủy lịch');
  await answerAlert('Hủy lịch');
  // Replaces the whole stack, which unmounts the details while the request is still running.
  await act(async () => rootNavigationRef.resetRoot({ routes: [{ name: 'RiderTabs' }] }));
  // A different token stands for a different account, which must not see the refusal meant for the
  // previous one.
  if (!stays) setApiAuthToken('of somebody else');
  await later(3_000);
  expect(shownAlert()?.message).toBe(stays ? 'Lịch đặt trước chưa được hủy. Tài xế đang đến.' : undefined);
  if (stays) await answerAlert();
});

test('after the cancellation of a reservation without a driver, its page closes', async () => {
  const unmatched = { ...reserved, driverId: null };
  // The ride is put into the store as well, so that the last check can tell whether the
  // cancellation removed it.
  useRideStore.setState({ activeRide: unmatched });
  scriptServer({
    [READ]: { data: unmatched },
    [CANCEL]: { data: { ...unmatched, status: 'CANCELLED', cancelledBy: 'RIDER' } },
  });
  await open();
  await press('Hủy lịch');
  await answerAlert('Hủy lịch');
  // In the test above, the cancelled reservation had a driver and its page stayed open. Here the
  // rider is back at the tabs.
  screen.getByText('RiderTabs');
  expect(useRideStore.getState()).toMatchObject({ activeRide: null, cancelledRideId: null });
});

test('a failed rating can be sent again, and then the page offers to change it', async () => {
  // The list of answers is used in order: the first rating is refused, the second accepted.
  const server = scriptServer({
    [READ]: { data: completed },
    [`POST /rides/${id}/rate`]: [{ status: 400, data: { error: 'Thử lại sau.' } }, {}],
  });
  await open();
  await press('Đánh giá');
  await fireEvent.press(screen.getByRole('radio', { name: 'Thích' }));
  await press('Gửi đánh giá');
  expect(shownAlert()?.message).toBe('Thử lại sau.');
  await answerAlert();
  server.answer(READ, { status: 400 }); // the ride cannot be read again, either
  await press('Gửi đánh giá');
  expect(screen.queryByRole('radio')).toBeNull();
  // The ride was last read without a rating and cannot be read again, so the new name of the
  // button must come from the successful sending alone.
  screen.getByRole('button', { name: 'Sửa đánh giá' });
});

// A running ride forbids another booking, while a reservation in the phase `OWNER_HELD` allows it.
// `refusal` is null where the booking must go ahead.
test.each([
  ['runs', { ...accepted, id: 'other' }, 'Bạn cần hoàn tất chuyến đang mở trước khi đặt lại.'],
  ['is reserved', { ...reserved, id: 'other', scheduledPhase: 'OWNER_HELD' }, null],
])('booking again while another ride %s', async (_name, openRide, refusal) => {
  testDevice.set('locationPermission', 'granted');
  scriptServer({ [READ]: { data: completed }, 'GET /rides/open': { data: openRide } });
  await open({ fromHistory: true });
  const details = { name: 'RiderTripDetails', params: { rideId: id, fromHistory: true } };
  // Puts the home below the details, as after a visit to the history. `fromHistory` is needed in
  // the params here too, or the button to book again would be absent.
  await act(async () => rootNavigationRef.resetRoot({ index: 1, routes: [{ name: 'RiderTabs' }, details] }));
  await later(100);
  const tabs = firstRouteKey();
  await press('Đặt chuyến mới từ vị trí hiện tại');
  // The position becomes known only after the press, so the rebooking has to wait for it.
  await act(async () => testDevice.set('position', { latitude: 10.7725, longitude: 106.698 }));
  await later(500);
  if (refusal) {
    expect(shownAlert()?.message).toBe(refusal);
    return answerAlert();
  }
  screen.getByText('RiderLocationPicker');
  expect(shownParams()).toMatchObject({ source: 'home', activeField: 'dropoff', initialStep: 'search' });
  expect(firstRouteKey()).toBe(tabs); // the way back leads to the same home
  // The provider finds no address, so the coordinates take its place, written with five decimals:
  // 10.7725 becomes 10.77250.
  expect(useBookingStore.getState().pickup).toMatchObject({ address: '10.77250, 106.69800', lat: 10.7725 });
});

test('without the permission for the location, every press on "book again" shows an alert', async () => {
  testDevice.set('locationPermission', 'denied');
  scriptServer({ [READ]: { data: completed }, 'GET /rides/open': { data: null } });
  await open({ fromHistory: true });
  // Repeated because an alert that was put off must leave the button usable and must not silence
  // the next alert.
  for (let presses = 0; presses < 3; presses++) {
    await press('Đặt chuyến mới từ vị trí hiện tại');
    await later(2_000);
    expect(shownAlert()?.message).toMatch(/^Bật quyền vị trí/);
    await answerAlert('Để sau');
  }
});

test('the details lead to the help with that ride', async () => {
  scriptServer({ [READ]: { data: { ...completed, vehicleType: 'CAR_GAS_4', acceptedAt: completed.createdAt } } });
  await open();
  await press('Hỗ trợ chuyến #1A2B3C4D');
  expect(shownParams()).toEqual({ rideId: id });
});

test('a driver sees the changes of their ride while its details are open', async () => {
  useAuthStore.setState({ role: 'driver' });
  const server = scriptServer({ [READ]: { data: accepted } });
  await openScreen('DriverTripDetails', TripDetailsScreen, { params: { rideId: id } });
  await later(100);
  server.answer(READ, { data: { ...accepted, status: 'CANCELLED', cancelledBy: 'RIDER' } });
  // The server already has the ride as cancelled, so the unchanged text below shows that an event
  // about another ride does not update this page.
  await act(async () => void testSocket.emit('ride:updated', { id: 'other' }));
  await later(100);
  screen.getByText('Đã ghép tài xế');
  await act(async () => void testSocket.emit('ride:updated', { id }));
  await later(100);
  screen.getByText('Khách hàng đã huỷ chuyến.');
});

test('after a double press on "cancel" the details stay for a moment, then the ride is shown', async () => {
  useAuthStore.setState({ role: 'driver' });
  scriptServer({ [READ]: { data: accepted } });
  await openScreen('DriverTripDetails', TripDetailsScreen, { params: { rideId: id }, leadsTo: ['DriverRideRequest'] });
  // The key has to equal `cancellationSourceKey`: the cancel control looks for its source by key
  // and name, and both must match.
  const source = { name: 'DriverRideRequest', key: 'source', params: { rideId: id } };
  const details = {
    name: 'DriverTripDetails',
    params: { rideId: id, cancellationSourceKey: 'source', cancellationAllowed: true },
  };
  await act(async () => rootNavigationRef.resetRoot({ index: 1, routes: [source, details] }));
  await later(100);
  await press('Huỷ chuyến');
  // Shorter than the 350 ms for which the page stays open after a press, so the second press still
  // lands on the details.
  await later(150);
  await press('Huỷ chuyến'); // would hit the screen below
  await later(1_000);
  // Exactly one route may be left. The timer of the first press closes the details, and that of
  // the second finds them out of focus and closes nothing more. The id in the params is what asks
  // the screen below to cancel.
  expect(rootNavigationRef.getRootState()?.routes).toMatchObject([{ params: { cancelRideId: id } }]);
});

test('an alert tells a driver why a ride cannot be shown', async () => {
  useAuthStore.setState({ role: 'driver' });
  scriptServer({ [READ]: { status: 404, data: { error: 'Không tìm thấy chuyến đi.' } } });
  await openScreen('DriverTripDetails', TripDetailsScreen, { params: { rideId: id } });
  await later(500);
  expect(shownAlert()?.message).toBe('Không tìm thấy chuyến đi.');
  screen.getByRole('button', { name: 'Thử lại' });
});
