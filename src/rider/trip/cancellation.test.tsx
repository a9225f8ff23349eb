import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen, userEvent } from '@testing-library/react-native';
import { Text } from 'react-native';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { assumeServerClock } from '@/core/api/serverClock';
import { later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { Ride } from '@/rides/record/ride';
import { aPlace, aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { useShownRide } from '../booking/useShownRide';
import { useTripCancellation } from './useTripCancellation';

const { id } = aRide();
const CANCEL = `POST /rides/${id}/cancel`;
const READ = `GET /rides/${id}`;
const reserved = aRide({ status: 'RESERVED', scheduledAt: '2026-02-01T01:00:00.000Z' });
const accepted = aRide({ status: 'ACCEPTED', driverId: 'driver-1', acceptedAt: '2026-01-31T01:32:00.000Z' });
const cancelled = (ride: Ride, by: 'RIDER' | 'DRIVER' = 'RIDER'): Ride => ({
  ...ride,
  status: 'CANCELLED',
  cancelledBy: by,
});

beforeEach(() => {
  jest.useFakeTimers();
  assumeServerClock(0);
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  useRideStore.setState({ activeRide: null, cancelledRideId: null, cancelling: false });
  useRideNoticeStore.getState().reset();
  useBookingStore.getState().reset();
  useBookingStore.getState().setDropoff(aPlace());
});

/** The two states of the booking screen, form and ride, as far as a cancellation needs them. */
function Faces() {
  const { ride, searchStopped, onSearchStopped } = useShownRide();
  if (ride) return <RideFace status={ride.status} onSearchStopped={onSearchStopped} />;
  return <Text>{searchStopped ? 'Tìm lại' : 'Đặt xe'}</Text>;
}

function RideFace({ status, onSearchStopped }: { status: string; onSearchStopped(): void }) {
  const { busy, onCancel } = useTripCancellation(onSearchStopped);
  return (
    <>
      <Text>{status}</Text>
      <Text onPress={onCancel}>{busy ? '…' : 'Huỷ'}</Text>
    </>
  );
}

async function follow(ride: Ride | null, params?: { draftBooking: boolean }) {
  useRideStore.setState({ activeRide: ride });
  await openScreen('RiderBooking', Faces, { params, leadsTo: ['RiderTabs'] });
}

const user = () => userEvent.setup({ advanceTimers: jest.advanceTimersByTime });

async function cancel(confirmation: string) {
  await user().press(screen.getByText('Huỷ'));
  await act(async () => pressAlert(confirmation));
  await later(1_000);
}

test('after a search is stopped, the form still has everything that was chosen', async () => {
  const server = scriptServer({ [CANCEL]: { data: cancelled(aRide()) } });
  const { pickupLat, pickupLng, dropoffLat, dropoffLng } = aRide();
  useBookingStore.setState({
    pickup: aPlace({ lat: pickupLat, lng: pickupLng }),
    dropoff: aPlace({ lat: dropoffLat, lng: dropoffLng }),
    passengerCount: 3,
  });
  await follow(aRide());
  await user().press(screen.getByText('Huỷ'));
  await act(async () => pressAlert('Không'));
  expect(server.requests).toHaveLength(0);

  await user().press(screen.getByText('Huỷ'));
  await user().press(screen.getByText('Huỷ')); // a second press at once
  await act(async () => pressAlert('Huỷ tìm'));
  await later(1_000);
  expect(shownAlert()).toBeNull();
  expect(server.requests.map(({ body }) => body)).toEqual([{ reason: 'Khách huỷ', confirmedSearching: true }]);
  screen.getByText('Tìm lại');
  expect(testDevice.records('announcedTexts')).toEqual(['Đã dừng tìm tài xế.']);
  expect(useBookingStore.getState()).toMatchObject({ dropoff: { lat: dropoffLat }, passengerCount: 3 });
});

test('a rider who stops a search can search again, even if they have a reservation', async () => {
  const reservation = { ...reserved, id: 'reserved' };
  scriptServer({
    [CANCEL]: { data: cancelled(aRide()) },
    'GET /rides/open': () => new Promise((answer) => setTimeout(() => answer({ data: reservation }), 50)),
    'GET /rides/reserved': { data: reservation },
  });
  await follow(aRide(), { draftBooking: false });
  await cancel('Huỷ tìm');
  await later(100);
  expect(useRideStore.getState().activeRide?.id).toBe('reserved');
  screen.getByText('Tìm lại');
  expect(useBookingStore.getState().dropoff?.address).toBe(aRide().dropoffAddress);
});

test.each([
  ['is due', 10, 0, false],
  ['was due', -10, 0, false],
  ['is due by the server’s clock', 40, 15, false],
  ['is still ahead', 120, 0, true],
])(
  'when the search for a reservation that %s is stopped, its trip replaces the draft',
  async (_name, inMinutes, phoneIsSlowBy, isKept) => {
    assumeServerClock(phoneIsSlowBy * 60_000);
    const at = new Date(Date.now() + inMinutes * 60_000).toISOString();
    useBookingStore.setState({ pickup: aPlace(), vehicleType: 'CAR_GAS_4', passengerCount: 3 });
    const due = aRide({ scheduledAt: at, riderNote: 'Cổng sau' });
    scriptServer({ [CANCEL]: { data: cancelled(due) } });
    await follow(due);
    await cancel('Huỷ tìm');
    screen.getByText('Tìm lại');
    const { scheduledAt, ...draft } = useBookingStore.getState();
    expect(scheduledAt?.toISOString() ?? null).toBe(isKept ? at : null);
    expect(draft).toMatchObject({
      pickup: { address: due.pickupAddress },
      dropoff: { address: due.dropoffAddress },
      vehicleType: 'BIKE',
      vehicleSettled: true,
      passengerCount: 1,
      riderNote: 'Cổng sau',
    });
  },
);

test.each<[string, ScriptedAnswer, ScriptedAnswer]>([
  ['the answer arrives', { data: cancelled(reserved) }, { status: 404 }],
  ['the answer is lost', 'lost', { data: cancelled(reserved) }],
  ['the answer is empty', { data: {} }, { data: cancelled(reserved) }],
])('after a reservation is cancelled, the home opens, if %s', async (_name, answer, readBack) => {
  scriptServer({ [CANCEL]: answer, [READ]: readBack });
  await follow(reserved);
  await cancel('Huỷ chuyến');
  screen.getByText('RiderTabs');
  expect(useRideStore.getState().activeRide).toBeNull();
  expect(useBookingStore.getState().dropoff).toBeNull();
});

test.each<[string, Ride, ScriptedAnswer, ScriptedAnswer, string, string]>([
  ['cannot be confirmed', accepted, 'lost', 'lost', 'Chưa xác nhận được kết quả.', 'ACCEPTED'],
  [
    'the server refuses',
    accepted,
    { status: 400, data: { error: 'Xe đã tới nơi.' } },
    'lost',
    'Xe đã tới nơi.',
    'ACCEPTED',
  ],
  [
    'comes after a driver was found',
    aRide(),
    { status: 409, data: { code: 'RIDE_CANCEL_STATE_CHANGED', error: 'Đã có tài xế nhận.' } },
    { data: accepted },
    'Đã có tài xế nhận.',
    'ACCEPTED',
  ],
])('a cancellation that %s does not change the ride, and can be tried again', async (...story) => {
  const [, ride, answer, readBack, text, status] = story;
  const server = scriptServer({ [CANCEL]: answer, [READ]: readBack });
  await follow(ride);
  await cancel(ride.status === 'SEARCHING' ? 'Huỷ tìm' : 'Huỷ chuyến');
  expect(shownAlert()?.message).toContain(text);
  await act(async () => pressAlert('OK'));
  screen.getByText(status);

  server.answer(CANCEL, { data: cancelled(accepted) });
  await cancel('Huỷ chuyến');
  screen.getByText('RiderTabs');
});

test.each<[string, Ride, string, string, string]>([
  ['a ride', accepted, 'Huỷ chuyến', 'RiderTabs', 'Chuyến đã được huỷ.'],
  ['a reservation', reserved, 'Huỷ chuyến', 'RiderTabs', 'Chuyến đã được huỷ.'],
  ['a search', aRide(), 'Huỷ tìm', 'Tìm lại', 'Đã dừng tìm tài xế.'],
])('if the outcome of cancelling %s is unknown, the rider is told once it is certain', async (...story) => {
  const [, ride, confirmation, place, text] = story;
  const notice = () => useRideNoticeStore.getState().notice?.message;
  const server = scriptServer({ [CANCEL]: 'lost', [READ]: 'lost' });
  await follow(ride);
  await cancel(confirmation);
  await act(async () => pressAlert('OK'));
  await later(100);
  expect(notice()).toBeUndefined();
  server.answer(READ, { data: cancelled(ride) });
  await later(10_000); // the read is repeated
  screen.getByText(place);
  expect(notice()).toBe(text);
});

test('the notice about the cancellation waits until the rider has closed the alert', async () => {
  const server = scriptServer({ [CANCEL]: 'lost', [READ]: 'lost' });
  await follow(accepted);
  await cancel('Huỷ chuyến');
  server.answer(READ, { data: cancelled(accepted) });
  await later(10_000); // the read is repeated
  expect(useRideStore.getState().activeRide).toBeNull();
  expect(useRideNoticeStore.getState().notice).toBeNull();
  await act(async () => pressAlert('OK'));
  expect(useRideNoticeStore.getState().notice?.message).toBe('Chuyến đã được huỷ.');
});

test('if another ride appears during the question, the rider reads that nothing was cancelled', async () => {
  const server = scriptServer({});
  await follow(reserved);
  await user().press(screen.getByText('Huỷ'));
  await act(async () => useRideStore.setState({ activeRide: { ...accepted, id: 'due' } }));
  await act(async () => pressAlert('Huỷ chuyến'));
  expect(shownAlert()?.message).toBe('Không huỷ được chuyến. Chuyến đang xem đã thay đổi.');
  expect(server.requests).toHaveLength(0);
  screen.getByText('ACCEPTED');
});

test('if a reservation is cancelled elsewhere, the home opens, too', async () => {
  await follow(reserved);
  await act(async () => useRideStore.getState().takeRecord(cancelled(reserved)));
  screen.getByText('RiderTabs');
  expect(useBookingStore.getState().dropoff).toBeNull();
});

test('if the driver cancels the ride, the home opens, once', async () => {
  await follow(accepted);
  await act(async () => useRideStore.setState({ activeRide: null, cancelledRideId: id }));
  screen.getByText('RiderTabs');
  expect(useRideStore.getState().cancelledRideId).toBeNull();
});

test('an older cancellation or that of a reservation does not interrupt a new booking', async () => {
  useRideStore.setState({ cancelledRideId: 'older' });
  await follow(reserved, { draftBooking: true });
  screen.getByText('Đặt xe');
  await act(async () => useRideStore.setState({ activeRide: null, cancelledRideId: id }));
  screen.getByText('Đặt xe');
});
