/*
 * Runs the booking map with its driver route provider against the ride and booking stores, a
 * scripted server and a fake device that records what the map is told to do. A test mounts `Trip`
 * through `showTrip`, changes a store, lets fake time pass with `later`, and then compares
 * recorded camera moves, drawn texts or the open alert. The two counters are shared by the whole
 * module, so a test that reads them has to set them to zero first.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Profiler } from 'react';
import { Text } from 'react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, OnScreen } from '@/core/screen/testScreen';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import type { CameraView } from '@/platform/map';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aPlace, aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { useBookingAction } from '../booking/useBookingAction';
import { useSheetLayout } from '../booking/useSheetLayout';
import { BookingMap } from './BookingMap';
import { DriverRoute, useDriverRoute } from './DriverRoute';

const driverAt = (lat: number, lng = 106.71) => ({ lat, lng, heading: null });
/**
 * The count grows during a test, so tests compare it with an earlier reading and not with a fixed
 * number.
 */
const moves = () => testDevice.records('cameraMoves').length;
/**
 * The path contains the ride's id, so a test that relies on this answer must show a ride with the
 * id `r1`.
 */
const policy = 'GET /rides/r1/change-dropoff-policy';
let commits = 0;
let minutesDrawn = 0;

/**
 * Stands for any reader of the driver route context. Its counter rises when the context value
 * changes, but not when the provider merely renders again with the same children.
 */
function Minutes() {
  minutesDrawn += 1;
  return <Text>{useDriverRoute().etaMin ?? 'unknown'}</Text>;
}

/**
 * Subscribes to `activeRide` alone. If it also read `driverLocation`, each new position would
 * redraw the whole map and the commit count would prove nothing.
 */
function Trip() {
  const ride = useRideStore((state) => state.activeRide);
  const shown = { ride, draftRide: null, searchStopped: false, onSearchStopped() {} };
  return (
    <DriverRoute ride={ride}>
      <BookingMap shown={shown} sheet={useSheetLayout(ride?.id)} action={useBookingAction()} onDrawn={onDrawn} />
      <Minutes />
    </DriverRoute>
  );
}
const onDrawn = () => {};

async function showTrip(ride: Ride | null) {
  useRideStore.setState({ activeRide: ride, driverLocation: null });
  await render(
    <Profiler id="trip" onRender={() => void commits++}>
      <OnScreen>
        <Trip />
      </OnScreen>
    </Profiler>,
  );
  // The test renderer calculates no layout, so the map's size has to be reported by hand.
  await fireEvent(screen.getByTestId('map-box'), 'layout', { nativeEvent: { layout: { width: 390, height: 700 } } });
  // Lets the first camera moves finish, so that a count taken after this is a steady starting
  // point.
  await later(2_000);
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  scriptServer({ [policy]: { data: { allowed: true } } });
  // A direct call to `fetch` fails as it does without a connection, so no test waits for a real
  // network.
  global.fetch = jest.fn(async () => {
    throw new TypeError('Network request failed');
  });
});
afterEach(() => {
  jest.useRealTimers();
});

test('a new position of the driver is one commit, which only redraws the vehicle', async () => {
  await showTrip(aRide({ id: 'r1', status: 'ACCEPTED', driverId: 'd1' }));
  const atPickup = moves();
  await act(() => useRideStore.setState({ driverLocation: driverAt(10.76) }));
  await later(2_000);
  expect(moves()).toBe(atPickup + 1); // seen for the first time

  // Reset after the first position, which does move the camera, so that the counters cover just
  // the next update.
  commits = 0;
  minutesDrawn = 0;
  await act(() => useRideStore.setState({ driverLocation: driverAt(10.7601) }));
  expect([commits, minutesDrawn]).toEqual([1, 0]);
  await later(2_000);
  expect(moves()).toBe(atPickup + 1);
  // The device records longitude before latitude, the reverse of the arguments of `driverAt`.
  expect(testDevice.records('markerMoves').at(-1)).toEqual([106.71, 10.7601]);
});

test('the map stays where the rider has moved it, until the trip changes', async () => {
  useBookingStore.setState({ pickup: aPlace(), dropoff: aPlace({ lat: 10.8 }) });
  await showTrip(null);
  const before = moves();
  const view: CameraView = {
    center: [106.7, 10.77],
    zoom: 14,
    bearing: 0,
    pitch: 0,
    bounds: [106.6, 10.7, 106.8, 10.8],
  };
  // `byUser` marks the move as the rider's own gesture. The vehicle type then leaves the trip's
  // points as they were and the camera stays, while moving the dropoff from 10.8 to 10.81 frames
  // the trip anew.
  await act(() => testDevice.send('mapMoved', { view, byUser: true }));
  await act(() => useBookingStore.getState().setVehicleType('CAR_GAS_4'));
  await later(2_000);
  expect(moves()).toBe(before);
  await act(() => useBookingStore.getState().setDropoff(aPlace({ lat: 10.81 })));
  await later(2_000);
  expect(moves()).toBeGreaterThan(before);
});

test('while the driver approaches, only the pickup has its address on the map', async () => {
  const addresses = () => ['Lê Lợi', 'Tân Sơn Nhất'].map((street) => screen.queryByText(street) !== null);
  const trip = { pickupAddress: 'Lê Lợi', dropoffAddress: 'Tân Sơn Nhất' };
  await showTrip(aRide({ ...trip, status: 'ACCEPTED' }));
  expect(addresses()).toEqual([true, false]);
  await act(async () => useRideStore.setState({ activeRide: aRide({ ...trip, status: 'ON_RIDE' }) }));
  expect(addresses()).toEqual([true, true]);
});

// Twice the ride changes while the menu is open, so the pressed button belongs to an earlier
// status. The press has to be checked against the ride as it is now, and ends in an explanation
// instead of an editor.
test('the menu offers what can be changed now, and a menu that is outdated changes nothing', async () => {
  const ride = aRide({ id: 'r1', status: 'ARRIVED', driverId: 'd1' });
  await showTrip(ride);
  const openMenu = async () => {
    await fireEvent.press(screen.getByRole('button', { name: 'Mở chức năng chuyến đi' }));
    await later(1_000);
    return shownAlert()?.buttons.map(({ text }) => text);
  };
  const choose = (text: string) => act(async () => pressAlert(text));

  expect(await openMenu()).toEqual(['Đóng', 'Đổi điểm đón', 'Đổi điểm đến']);
  await act(() => useRideStore.setState({ activeRide: { ...ride, status: 'SEARCHING', driverId: null } }));
  await choose('Đổi điểm đến');
  expect(shownAlert()?.message).toBe('Đang tìm tài xế khác. Có tài xế rồi hãy đổi điểm đến.');
  await choose('OK');

  await act(() => useRideStore.setState({ activeRide: ride }));
  await later(2_000);
  expect(await openMenu()).toEqual(['Đóng', 'Đổi điểm đón', 'Đổi điểm đến']);
  // The answers are used in order: the first request fails, so the menu offers a retry, and the
  // retry learns that the dropoff may not be changed.
  scriptServer({ [policy]: [{ status: 400 }, { data: { allowed: false } }] });
  await act(() => useRideStore.setState({ activeRide: { ...ride, status: 'ON_RIDE' } }));
  await choose('Đổi điểm đón');
  expect(shownRoute()).toBe('Tested'); // the trip has started since
  expect(shownAlert()?.message).toBe('Chuyến đi không còn đổi được điểm đón.');
  await choose('OK');

  await later(0);
  expect(await openMenu()).toEqual(['Đóng', 'Thử lại']);
  await choose('Thử lại');
  await later(0);
  // On a started ride the pickup is fixed, and now the dropoff is too. With nothing left to
  // change, the menu's button disappears.
  expect(screen.queryByRole('button', { name: 'Mở chức năng chuyến đi' })).toBeNull();
});

const shownRoute = () => rootNavigationRef.getCurrentRoute()?.name;
