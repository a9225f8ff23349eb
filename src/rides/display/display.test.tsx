/*
 * Renders the ride display components and checks the texts a user would see. The clock is faked
 * and starts at the same moment in each test, so times can be written out in full and pass only
 * when a test moves them. The server clock offset and the notice store are shared by the whole
 * module, which matters for the order of steps in the tests that change them.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, render, screen, userEvent } from '@testing-library/react-native';
import { Pressable } from 'react-native';
import { assumeServerClock } from '@/core/api/serverClock';
import { appIs, later } from '@/core/screen/testScreen';
import { useRideNoticeStore } from '../live/rideNoticeStore';
import type { Ride } from '../record/ride';
import { aRide } from '../record/testRides';
import { RideNoticeHost } from './RideNoticeHost';
import { RiderDriverIdentity } from './RiderDriverIdentity';
import { TripDetailsButton } from './TripDetailsButton';
import { TripEtaInfo } from './TripEtaInfo';
import { TripRouteAddresses } from './TripRouteAddresses';

// The components are rendered without a navigator, where the real useIsFocused would throw. The
// other exports stay real.
jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual<object>('@react-navigation/native'),
  useIsFocused: () => true,
}));

beforeEach(() => {
  // Months count from 0, so this is 31 January, 08:00 local time.
  jest.useFakeTimers({ now: new Date(2026, 0, 31, 8, 0) });
});

afterEach(() => {
  jest.useRealTimers();
});

test.each<[string, Partial<Ride>, boolean, string[]]>([
  ['a plain ride', { intermediateDestinationAddress: '  ' }, false, ['Điểm đón', 'Điểm đến']],
  ['a ride with a stop', { intermediateDestinationAddress: 'Chợ' }, false, ['Điểm đón', 'Điểm đến 1', 'Điểm đến 2']],
  ['its destinations', { intermediateDestinationAddress: 'Chợ' }, true, ['Điểm đến 1', 'Điểm đến 2']],
])('the places of %s', async (_name, ride, destinationsOnly, labels) => {
  await render(<TripRouteAddresses ride={aRide(ride)} destinationsOnly={destinationsOnly} />);
  // The component writes a space after the colon, but the matcher trims it. The label is the first
  // child of its text and the colon the second.
  expect(screen.getAllByText(/^Điểm [^:]+:$/).map(({ children }) => children[0])).toEqual(labels);
  const numbers = screen.queryAllByText(/^[12]$/, { includeHiddenElements: true });
  expect(numbers).toHaveLength(ride.intermediateDestinationAddress?.trim() ? 2 : 0);
});

// 4.6 minutes after 08:00 is 08:04:36, shown as 08:04. One minute later the same estimate leads to
// 08:05, though no prop has changed.
test('the time of arrival moves on with the clock, and is hidden for 0 minutes', async () => {
  const { rerender } = await render(<TripEtaInfo variant="route" etaMin={4.6} target="pickup" />);
  screen.getByText('Dự kiến đến điểm đón lúc 08:04 hôm nay');
  screen.getByText('~5 phút nữa');
  await act(() => jest.advanceTimersByTimeAsync(60_000));
  screen.getByText('Dự kiến đến điểm đón lúc 08:05 hôm nay');

  // The clock now stands at 08:01, exactly one hour before the pickup.
  await rerender(<TripEtaInfo variant="scheduled" scheduledAt={new Date(2026, 0, 31, 9, 1)} compact />);
  screen.getByText('Dự kiến đến điểm đón lúc 09:01 hôm nay · Còn 1 giờ');
  await rerender(<TripEtaInfo variant="route" etaMin={0} />);
  expect(screen.toJSON()).toBeNull();
});

test('the time until a pickup is right on a phone that is a day fast, and not redrawn in the background', async () => {
  const DAY_MS = 86_400_000;
  // The phone says 31 January and the server 30 January, so the pickup is tomorrow, 24 hours and
  // 48 minutes away, which is shortened to one day.
  assumeServerClock(-DAY_MS);
  await render(<TripEtaInfo compact variant="scheduled" scheduledAt={new Date(2026, 0, 31, 8, 48)} />);
  const aDayBefore = 'Dự kiến đến điểm đón lúc 08:48 ngày mai · Còn 1 ngày';
  screen.getByText(aDayBefore);
  // In the background the timer is stopped, so the text stays as it was for an hour. Coming back
  // redraws at once, with 23 hours and 48 minutes left.
  await appIs('background');
  await later(60 * 60_000);
  screen.getByText(aDayBefore);
  await appIs('active');
  screen.getByText('Dự kiến đến điểm đón lúc 08:48 ngày mai · Còn 23 giờ 48 phút');
  // The offset would otherwise carry over into the tests below.
  assumeServerClock(0);
});

test('a driver with little data is still shown', async () => {
  await render(<RiderDriverIdentity driver={{ id: 'driver-1', licensePlate: '', likeCount: 0 }} token={null} />);
  // One stands for the missing name, the other for the missing vehicle label.
  expect(screen.getAllByText('Tài xế')).toHaveLength(2);
  screen.getByText('T', { includeHiddenElements: true });
  screen.getByText('Lượt thích: 0');
});

test('after one failure, the driver’s photo is tried again', async () => {
  const driver = { id: 'driver-1', name: 'Long', avatar: 'https://photos.test/1.jpg' };
  await render(<RiderDriverIdentity driver={driver} token={null} />);
  // Looked up afresh on each call, because a failure removes the image and a retry mounts a new
  // one.
  const photo = () => screen.container.queryAll(({ type }) => type === 'Image')[0];
  // The second failure is given a longer pause than the first before the photo must be back.
  for (const pauseMs of [3_000, 10_000]) {
    await act(async () => photo().props.onError({ nativeEvent: {} }));
    expect([photo(), screen.queryByText('L', { includeHiddenElements: true })]).toEqual([undefined, expect.anything()]);
    await act(() => jest.advanceTimersByTimeAsync(pauseMs));
    expect(photo()).toBeTruthy();
  }
});

test('the details of a ride open without opening its card', async () => {
  const [openCard, openDetails] = [jest.fn(), jest.fn()];
  await render(
    <Pressable onPress={openCard}>
      <TripDetailsButton onPress={openDetails} />
    </Pressable>,
  );
  // A simulated press takes time, which here passes only by moving the fake timers.
  const user = userEvent.setup({ advanceTimers: jest.advanceTimersByTimeAsync });
  await user.press(screen.getByRole('button', { name: 'Xem chi tiết chuyến' }));
  expect([openDetails.mock.calls.length, openCard.mock.calls.length]).toEqual([1, 0]);
});

test('a notice disappears after its time, and when the account changes', async () => {
  const { show } = useRideNoticeStore.getState();
  const notice = { key: 'ride-1:CANCELLED', message: 'Chuyến đã bị huỷ.', variant: 'warning' } as const;
  const { unmount } = await render(<RideNoticeHost />);
  await act(() => show(notice));
  screen.getByText(notice.message);
  // The notice sets no duration, so this has to outlast the toast's own.
  await act(() => jest.advanceTimersByTimeAsync(31_000));
  expect(screen.queryByText(notice.message)).toBeNull();

  // The same notice must be accepted again after the unmount, so reset may leave nothing behind
  // that holds back a repeated key.
  await unmount();
  show(notice);
  expect(useRideNoticeStore.getState().notice).toMatchObject(notice);
});
