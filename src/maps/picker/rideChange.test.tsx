/*
 * Runs the hook that changes one point of a running ride, and the hook that fetches prices ahead
 * of a booking, against a scripted server and fake timers. For the ride change, `openChange`
 * renders the hook with the active ride from the store, so a test moves the ride on by writing to
 * the store. The steps then follow one order: `confirm` asks for the price, `answer` gives the
 * rider's reply, and the alerts, callbacks and recorded server calls are compared. Because time is
 * faked, nothing delayed happens until a test lets time pass with `later`.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, OnScreen } from '@/core/screen/testScreen';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { ChangedField } from '@/rides/record/placeChange';
import type { Ride } from '@/rides/record/ride';
import { aPlace, aPriceSummary, aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';
import { useBookingEstimatePrefetch } from './useBookingEstimatePrefetch';
import { useRideLocationChange } from './useRideLocationChange';

const ride = aRide({ status: 'ACCEPTED', driverId: 'driver-1' });
const place = aPlace({ lat: 10.79, lng: 106.72, address: 'Landmark 81' });
const quote = {
  unchanged: false,
  priceSummary: aPriceSummary(),
  differenceVnd: 9_000,
  previousTotalVnd: 43_000,
  changeFeeVnd: 5_000,
  quoteToken: 'quote-1',
  expiresAt: '2030-01-01T00:00:00.000Z',
};
/**
 * Scripted answers are found by method and path, so these strings serve both as keys of a script
 * and as the expected entries in `server.calls()`.
 */
const PREVIEW = `POST /rides/${ride.id}/change-dropoff/preview`;
const CHANGE = `POST /rides/${ride.id}/change-dropoff`;

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  // `true` replaces the whole state instead of merging into it, so nothing from the previous test
  // survives. The initial state has to be spread in for that reason: without it the store's own
  // functions would be gone too.
  useRideStore.setState({ ...useRideStore.getInitialState(), activeRide: ride }, true);
});
afterEach(() => later(1_000)); // the pause after the last popup

async function openChange(script: Parameters<typeof scriptServer>[0], field: ChangedField = 'dropoff') {
  const server = scriptServer(script);
  const onChanged = jest.fn();
  const onTooLate = jest.fn();
  // An object rather than a plain variable, so that a test can swap `wanted.place` after the hook
  // has rendered. The hook's check compares by identity: another object counts as another
  // selection, even with equal coordinates.
  const wanted = { place };
  const { result } = await renderHook(
    () =>
      useRideLocationChange(
        field,
        useRideStore(({ activeRide }) => activeRide),
        { onChanged, onTooLate, isCurrentSelection: (one) => one === wanted.place },
      ),
    { wrapper: OnScreen },
  );
  // `void` drops the promise, so `act` does not wait for the whole change, which may depend on an
  // answer that the test gives only later. `later(0)` then lets replies without a delay come in.
  const confirm = async () => {
    await act(async () => void result.current.confirmChange(place));
    await later(0);
  };
  // Reads `result.current` at the moment of the call, because each render may bring a new
  // confirmation. If no price is shown, this does nothing and does not fail.
  const answer = async (accepted: boolean) => {
    await act(async () => result.current.confirmation?.respond(accepted));
    await later(400);
  };
  // Builds on the constant `ride`, not on the ride in the store, so changes that a test made to
  // the active ride before are dropped.
  const rideIs = async (status: Ride['status']) => {
    await act(async () => useRideStore.setState({ activeRide: { ...ride, status } }));
    await later(400);
  };
  return { server, onChanged, onTooLate, wanted, result, confirm, answer, rideIs };
}

test('once the rider agrees to the new price, the ride changes once', async () => {
  const moved = { ...ride, dropoffAddress: place.address, dropoffChangeCount: 1 };
  const change = await openChange({ [PREVIEW]: { data: quote }, [CHANGE]: { data: moved } });
  await change.confirm();
  await change.confirm(); // a second press
  // `busy` outlasts `loading`: the price has arrived, but the change stays open until the rider
  // answers.
  expect(change.result.current).toMatchObject({ busy: true, loading: false, confirmation: { quote } });
  await change.answer(true);
  expect(change.server.calls()).toEqual([PREVIEW, CHANGE]);
  expect(change.server.requests[1].body).toMatchObject({ quoteToken: 'quote-1' });
  expect(change.onChanged).toHaveBeenCalledWith(moved);
  expect(change.result.current).toMatchObject({ busy: false, confirmation: null });
});

// The last column is the expected alert; `undefined` means that none is shown.
test.each<[string, boolean, string | undefined]>([
  ['agrees to', true, 'Đang tìm tài xế khác. Có tài xế rồi hãy đổi điểm đến.'],
  ['refuses', false, undefined],
])('a rider who %s a price after the driver gave the ride back', async (_name, accepted, text) => {
  const change = await openChange({ [PREVIEW]: { data: quote } });
  await change.confirm();
  await act(async () => useRideStore.setState({ activeRide: { ...ride, status: 'SEARCHING', driverId: null } }));
  await change.answer(accepted);
  expect(shownAlert()?.message).toBe(text);
  if (text) await act(async () => pressAlert('Đóng'));
  await later(400);
  expect(change.result.current).toMatchObject({ busy: false, confirmation: null });
  // Holds for both rows: even an accepted price sends no change once the ride is searching again.
  expect(change.server.calls()).toEqual([PREVIEW]);
});

test.each<[ChangedField, Ride['status'], string | undefined]>([
  ['pickup', 'ON_RIDE', 'Chuyến đi không còn đổi được điểm đón.'],
  ['dropoff', 'ARRIVED_DROPOFF', 'Chuyến đi không còn đổi được điểm đến.'],
  ['dropoff', 'SEARCHING', undefined],
])('while the rider looks for another %s the ride becomes %s', async (field, status, text) => {
  const change = await openChange({}, field);
  await change.rideIs(status);
  expect(shownAlert()?.message).toBe(text);
  // The picker may close only after the rider has read the reason, so the callback waits for the
  // alert to be dismissed.
  expect(change.onTooLate).not.toHaveBeenCalled();
  if (text) await act(async () => pressAlert('Đóng'));
  await later(400);
  expect(change.onTooLate).toHaveBeenCalledTimes(text ? 1 : 0);
  expect(shownAlert()).toBeNull();
});

test('if the ride is cancelled, the picker closes', async () => {
  const change = await openChange({});
  await act(async () => useRideStore.setState({ activeRide: null }));
  await later(400);
  expect(change.onTooLate).toHaveBeenCalledTimes(1);
  expect(shownAlert()).toBeNull();
});

test('if the ride moves on while the price is shown, the reason replaces the price and is shown once', async () => {
  const change = await openChange({ [PREVIEW]: { data: quote } });
  await change.confirm();
  expect(change.result.current.confirmation).toMatchObject({ quote });
  await change.rideIs('ARRIVED_DROPOFF');
  expect(change.result.current.confirmation).toBeNull();
  expect(shownAlert()?.message).toBe('Chuyến đi không còn đổi được điểm đến.');
  await act(async () => pressAlert('Đóng'));
  await later(400);
  expect(shownAlert()).toBeNull();
  expect(change.onTooLate).toHaveBeenCalledTimes(1);
});

test('a change that the server refuses because the ride has moved on is explained once', async () => {
  const change = await openChange({ [PREVIEW]: { status: 409, data: { error: 'Chuyến đã đến nơi.' }, afterMs: 100 } });
  await change.confirm();
  // The refusal is due 100 ms after the request, and this step lets 400 ms pass. It therefore
  // arrives when the ride has already moved on in the store, and must not add a second alert with
  // the server's own text.
  await change.rideIs('ARRIVED_DROPOFF');
  await later(100);
  expect(shownAlert()?.message).toBe('Chuyến đi không còn đổi được điểm đến.');
  await act(async () => pressAlert('Đóng'));
  await later(400);
  expect(shownAlert()).toBeNull();
  expect(change.onTooLate).toHaveBeenCalledTimes(1);
});

test('if the pickup was changed but the answer was lost, the rider can confirm it again', async () => {
  const path = `POST /rides/${ride.id}/change-pickup`;
  // A pickup uses one path for both steps: the list answers the first request with the price and
  // loses the second. The lookup of the ride is lost as well, so the outcome stays unknown.
  const change = await openChange({ [path]: [{ data: quote }, 'lost'], [`GET /rides/${ride.id}`]: 'lost' }, 'pickup');
  await change.confirm();
  await change.answer(true);
  expect(shownAlert()?.title).toBe('Chưa xác nhận');
  await act(async () => pressAlert('Đóng'));
  await later(400);

  const pickup = { pickupLat: place.lat, pickupLng: place.lng, pickupAddress: place.address };
  const moved = { ...ride, ...pickup, pickupChangedAt: '2030-01-01T00:00:00.000Z' };
  await act(async () => useRideStore.setState({ activeRide: moved })); // the connection is back
  // The server would now refuse another change, yet confirming succeeds, because the active ride
  // already has the chosen pickup.
  change.server.answer(path, { status: 409, data: { error: 'Mỗi chuyến chỉ đổi điểm đón được một lần.' } });
  await change.confirm();
  expect(shownAlert()).toBeNull();
  expect(change.onChanged).toHaveBeenCalledWith(moved);
});

test('leaving the app while the price is shown refuses the price, without an alert', async () => {
  const change = await openChange({ [PREVIEW]: { data: quote } });
  await change.confirm();
  await act(async () => testDevice.set('appState', 'background'));
  await act(async () => testDevice.set('appState', 'active'));
  await later(400);
  expect(change.result.current).toMatchObject({ busy: false, confirmation: null });
  expect([change.server.calls(), shownAlert()]).toEqual([[PREVIEW], null]);
});

test('a refused change is explained, unless the rider already wants another place', async () => {
  const refusal = { status: 422, data: { error: 'Điểm đến nằm ngoài vùng phục vụ.' }, afterMs: 100 };
  const change = await openChange({ [PREVIEW]: refusal });
  await change.confirm();
  await later(100);
  expect(shownAlert()).toMatchObject({ title: 'Không đổi được điểm đến', message: refusal.data.error });
  await act(async () => pressAlert('Đóng'));
  await later(400);
  expect(change.result.current.busy).toBe(false);

  await change.confirm();
  // Swapped while the second request is still under way, so its refusal concerns a place that the
  // rider no longer wants.
  change.wanted.place = aPlace();
  await later(100);
  expect(shownAlert()).toBeNull();
});

test('prices are fetched once the pin has come to rest, and not during a ride', async () => {
  const server = scriptServer({ 'POST /rides/estimate-multi': { status: 422 } });
  const pickup = aPlace({ lat: 10.7725, lng: 106.698 });
  // Converts meters to degrees of latitude: 500 m is about 0.0045 degrees.
  const north = (meters: number) => ({ ...pickup, lat: pickup.lat + meters / 111_319 });
  useRideStore.setState({ activeRide: null });
  const { rerender } = await renderHook(
    ({ dropoff }: { dropoff: typeof pickup }) => useBookingEstimatePrefetch({ enabled: true, pickup, dropoff }),
    { wrapper: OnScreen, initialProps: { dropoff: north(99) } },
  );
  const estimates = () => server.requests.filter(({ call }) => call === 'POST /rides/estimate-multi');
  await later(1_000);
  // A full second has passed, so it is the short distance of 99 m that prevents the request, not
  // the waiting time.
  expect(estimates()).toEqual([]);

  await rerender({ dropoff: north(400) });
  await later(300);
  await rerender({ dropoff: north(500) });
  // The move to 500 m starts the wait afresh: 700 ms after the move to 400 m there is still just
  // one request, for the last position.
  await later(400);
  const { lat, lng } = north(500);
  expect(estimates().map(({ body }) => body)).toEqual([expect.objectContaining({ dropoff: { lat, lng } })]);

  useRideStore.setState({ activeRide: ride });
  const sent = estimates().length;
  await rerender({ dropoff: north(600) });
  await later(400);
  expect(estimates()).toHaveLength(sent);
});
