/*
 * Runs the history screens of rider and driver against a scripted server and checks what is shown
 * and what was asked. Each test scripts the answers to `READ`, opens a screen, then scrolls or
 * presses. An array is answered page by page, and `server.answer` sets the answer for later reads.
 * Time is simulated, so slow answers cost no real waiting.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, press, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';
import { DriverHistoryScreen } from './DriverHistoryScreen';
import { HistoryScreen } from './HistoryScreen';

const READ = 'GET /rides/history';

/** A page with the rides of these names, which are also the codes that the screen shows. */
const page = (names: string[], nextCursor: string | null = null, fields: Partial<Ride> = {}): ScriptedAnswer => ({
  data: { rides: names.map((id) => aRide({ id, status: 'COMPLETED', ...fields })), nextCursor },
});
/**
 * With these fields a ride is left out of the rider's list, so a page can hold a ride and still
 * add nothing.
 */
const stoppedSearch = { status: 'CANCELLED', cancelledBy: 'RIDER' } as const;
const failed: ScriptedAnswer = { status: 400, data: { error: 'Chưa đọc được lịch sử.' } };

/**
 * The codes in the order of the list. A ride with the id 'a' shows as "#A".
 */
const shownCodes = () => screen.queryAllByText(/^#/).map((code) => code.props.children);
const button = (name: string | RegExp) => screen.getByRole('button', { name });

// The stores outlive a test, so an active ride would otherwise carry over into the next one. Token
// and role are set by the functions that open a screen.
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useRideStore.setState({ activeRide: null });
});

async function openRiderHistory() {
  useAuthStore.setState({ token: 'token', role: 'rider' });
  await openScreen('RiderHistory' as never, HistoryScreen, { leadsTo: ['RiderTripDetails', 'RiderBooking'] });
  await later(100);
}

async function openDriverHistory() {
  useAuthStore.setState({ token: 'token', role: 'driver' });
  await openScreen('DriverHistory', DriverHistoryScreen, { leadsTo: ['DriverTripDetails'] });
  await later(100);
}

/**
 * Nothing is laid out in a test, so the list must be told its own height and that of its content
 * before it can notice its end. The offset of 1,200 plus the visible 800 makes 2,000, exactly the
 * end of the content.
 */
async function scrollToEnd() {
  const list = screen.container.queryAll(({ type }) => type === 'RCTScrollView')[0];
  const sizes = { contentSize: { width: 400, height: 2_000 }, layoutMeasurement: { width: 400, height: 800 } };
  await fireEvent(list, 'layout', { nativeEvent: { layout: { x: 0, y: 0, width: 400, height: 800 } } });
  await fireEvent(list, 'contentSizeChange', 400, 2_000);
  await fireEvent.scroll(list, { nativeEvent: { ...sizes, contentOffset: { x: 0, y: 1_200 } } });
  await later(100);
}

// Opening must read on through the first two pages, as neither has a ride to show, until 'b'
// arrives. Cursor '3' is then answered with '3' again, which would lead round in a circle; the
// list ends there, and the second scroll asks for nothing. Hence four requests.
test('pages without a ride to show are skipped, and a cursor that repeats itself ends the list', async () => {
  const server = scriptServer({
    [READ]: [page(['a'], '1', stoppedSearch), page([], '2'), page(['b'], '3'), page(['b'], '3')],
  });
  await openRiderHistory();
  expect(shownCodes()).toEqual(['#B']);
  await scrollToEnd();
  await scrollToEnd();
  expect(server.requests.filter(({ call }) => call === READ).map(({ query }) => query.cursor)).toEqual([
    undefined,
    '1',
    '2',
    '3',
  ]);
  expect(shownCodes()).toEqual(['#B']);
});

// The words differ by role: a rider hears the pickup and the price too, a driver only the stop and
// the drop-off, which the `$` at the end ensures. 02:00 UTC is 09:00 in Vietnam.
test.each([
  ['a rider', openRiderHistory, /^Hoàn tất\. 09:00.*2026\. Chợ Bến Thành\. Ga Sài Gòn\. Chợ Lớn\. 52\.000/],
  ['a driver', openDriverHistory, /^Hoàn tất\. 09:00.*2026\. Ga Sài Gòn\. Chợ Lớn$/],
])('%s with a screen reader can tell the rides of the list apart', async (_, open, words) => {
  const places = {
    pickupAddress: 'Chợ Bến Thành',
    intermediateDestinationAddress: 'Ga Sài Gòn',
    dropoffAddress: 'Chợ Lớn',
  };
  scriptServer({ [READ]: page(['a'], null, { ...places, completedAt: '2026-01-31T02:00:00.000Z' }) });
  await open();
  expect(button('Xem chi tiết chuyến #A').props.accessibilityValue.text).toMatch(words);
});

// Ride 'b' is on both pages and keeps its first place. The last request has cursor '1' again: the
// retry repeats the failed page and does not start over.
test('a failed page can be loaded again, and a ride that is on two pages is shown once', async () => {
  const server = scriptServer({ [READ]: [page(['a', 'b'], '1'), failed, page(['b', 'c'])] });
  await openRiderHistory();
  await scrollToEnd();
  screen.getByText('Không tải thêm được.');
  await press('Thử tải thêm');
  expect(shownCodes()).toEqual(['#A', '#B', '#C']);
  expect(server.requests.at(-1)?.query.cursor).toBe('1');
});

test('after a return to the tab the rides stay until the first page was read, and also if that fails', async () => {
  const server = scriptServer({ [READ]: page(['a']) });
  await openRiderHistory();
  await press(/^Xem chi tiết chuyến/);
  expect(shownParams()).toEqual({ rideId: 'a', fromHistory: true });

  // Set before going back, so that the read at the return gets this slow failure.
  server.answer(READ, { ...(failed as object), afterMs: 3_000 });
  await act(async () => rootNavigationRef.goBack());
  await later(1_000);
  // One second in, the answer is still on its way, and the old rides are there.
  expect(shownCodes()).toEqual(['#A']);
  await later(3_000);
  expect(shownCodes()).toEqual(['#A']);
  // By now the read has failed: the message is shown together with the rides, not instead of them.
  screen.getByText('Chưa đọc được lịch sử.');
  server.answer(READ, page(['b', 'a']));
  await press('Thử lại');
  // A successful first page replaces the list, in the order of the new answer.
  expect(shownCodes()).toEqual(['#B', '#A']);
});

// The period is hidden on the tab of reservations but not forgotten: its button shows the chosen
// month again after the way back.
test('reservations have no period, and the one that was chosen applies again to all rides', async () => {
  const server = scriptServer({ [READ]: page([]) });
  await openRiderHistory();
  screen.getByText('Chưa có chuyến');
  await press(/^Lọc thời gian/);
  await act(async () => pressAlert('Tháng trước'));
  await later(100);
  screen.getByText('Không có chuyến trong thời gian đã chọn');
  await fireEvent.press(screen.getByRole('tab', { name: 'Lịch đặt trước' }));
  await later(100);
  expect(screen.queryByRole('button', { name: /^Lọc thời gian/ })).toBeNull();
  await fireEvent.press(screen.getByRole('tab', { name: 'Tất cả chuyến' }));
  await later(100);
  button('Lọc thời gian. Tháng trước');
  const queries = server.requests.filter(({ call }) => call === READ).map(({ query }) => query);
  // `from` depends on the day of the test, so only its presence is compared. The third read shows
  // that the chosen period is not sent for reservations.
  expect(queries.map(({ filter, from }) => [filter, Boolean(from)])).toEqual([
    ['ALL', false],
    ['ALL', true],
    ['SCHEDULED_OPEN', false],
    ['ALL', true],
  ]);
});

test('the rider is led back to their ride for as long as it is open', async () => {
  scriptServer({ [READ]: page([]) });
  const ride = aRide({ status: 'ARRIVED_DROPOFF', paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' });
  // The same ride, but completed: no button leads back to it. With the open ride in the store the
  // button appears, without the screen being opened anew.
  useRideStore.setState({ activeRide: { ...ride, status: 'COMPLETED' } });
  await openRiderHistory();
  expect(screen.queryByRole('button', { name: /^Quay lại/ })).toBeNull();
  await act(async () => useRideStore.setState({ activeRide: ride }));
  await press('Quay lại thanh toán');
  expect(rootNavigationRef.getCurrentRoute()?.name).toBe('RiderBooking');
});

// The second scroll is the point here: after a failure the end of the list asks for nothing by
// itself, so there are still two requests and no second alert. Only the button reads the page
// again.
test('a driver gets one alert for a failed page, and can load that page again', async () => {
  const server = scriptServer({ [READ]: [page(['a'], '1'), failed, page(['b'])] });
  await openDriverHistory();
  await scrollToEnd();
  expect(shownAlert()?.message).toBe('Chưa đọc được lịch sử.');
  await act(async () => pressAlert());
  await scrollToEnd();
  expect(server.requests).toHaveLength(2);
  expect(shownCodes()).toEqual(['#A']);
  await press('Thử tải thêm');
  expect(shownCodes()).toEqual(['#A', '#B']);
  // Compared as a whole: the driver's history is asked for without a filter or a period.
  expect(server.requests.at(-1)?.query).toEqual({ take: 15, cursor: '1' });
});

test('while the list is being loaded again, the driver is not told that there are no rides', async () => {
  const server = scriptServer({ [READ]: failed });
  await openDriverHistory();
  // The empty page takes three seconds, which leaves time to look at the screen while it is being
  // read.
  server.answer(READ, { ...(page([]) as object), afterMs: 3_000 });
  await press('Thử lại');
  // Until the answer is there, nobody knows whether there are rides. Only the empty page itself
  // may bring up this text.
  expect(screen.queryByText('Không có chuyến hiển thị')).toBeNull();
  await later(3_000);
  screen.getByText('Không có chuyến hiển thị');
});
