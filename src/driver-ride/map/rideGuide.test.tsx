import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import type { LatLng } from '@/core/geo/geoMath';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { getLastKnownCoords, rememberFix } from '@/maps/location/lastKnownLocation';
import { type ProviderAnswer, type ProviderRequest, scriptProvider } from '@/maps/places/scriptedProvider';
import { useRideNavigationChoice } from '@/maps/routing/rideNavigationChoice';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';

/** The place so many metres north and east of the market, where the driver starts. */
const place = (north: number, east: number): LatLng => ({
  lat: Math.round(1e5 * (10.7725 + north / 111_320)) / 1e5,
  lng: Math.round(1e5 * (106.698 + east / 109_360)) / 1e5,
});
const PICKUP = place(500, 300);
const MOVED_PICKUP = place(700, 300);
const STOP = place(900, -400);
const DROPOFF = place(1_500, 400);
const MOVED_DROPOFF = place(2_000, 400);

const STREETS = new Map([
  [PICKUP.lat, 'Lê Lợi'],
  [MOVED_PICKUP.lat, 'Lý Tự Trọng'],
  [STOP.lat, 'Pasteur'],
  [DROPOFF.lat, 'Điện Biên Phủ'],
  [MOVED_DROPOFF.lat, 'Võ Thị Sáu'],
]);

/** A route along the road north of the market, and then into the street of the destination. */
function wayFor({ query }: ProviderRequest): ProviderAnswer {
  const [from, to] = [query.origin, query.destination].map((text) => {
    const [lat, lng] = text.split(',').map(Number);
    return { lat, lng };
  });
  const start = { lat: from.lat, lng: place(0, 0).lng };
  const corner = { lat: to.lat, lng: start.lng };
  const turn = {
    html_instructions: `Rẽ vào ${STREETS.get(to.lat)}`,
    maneuver: 'turn-right',
    distance: { value: 300 },
    start_location: corner,
    end_location: to,
  };
  const leg = { distance: { value: 1_000 }, duration: { value: 240 }, steps: [turn] };
  return { body: { routes: [{ overview_polyline: { points: encodeLine([start, corner, to]) }, legs: [leg] }] } };
}

/** The provider's format: the difference from one point to the next, in five bits a letter. */
function encodeLine(points: LatLng[]): string {
  const units = points.flatMap(({ lat, lng }) => [Math.round(lat * 1e5), Math.round(lng * 1e5)]);
  const encode = (step: number) => {
    let rest = step < 0 ? ~(step << 1) : step << 1;
    let text = '';
    for (; rest >= 32; rest >>= 5) text += String.fromCharCode((32 | (rest & 31)) + 63);
    return text + String.fromCharCode(rest + 63);
  };
  return units.map((unit, index) => encode(unit - (units[index - 2] ?? 0))).join('');
}

const style = { body: { version: 8, sources: {}, layers: [{ id: 'ground' }] } };
const provider = scriptProvider({ irection: wayFor, 'web.json': style });
const { RideRequestScreen } = jest.requireActual<typeof import('../screens')>('../screens');
const { useDriverStore } = jest.requireActual<typeof import('@/driver/dispatch/driverStore')>(
  '@/driver/dispatch/driverStore',
);

const ride = aRide({
  id: 'r',
  status: 'ACCEPTED',
  driverId: 'me',
  pickupLat: PICKUP.lat,
  pickupLng: PICKUP.lng,
  dropoffLat: DROPOFF.lat,
  dropoffLng: DROPOFF.lng,
});

const dispatch = () => useDriverStore.getState();
/** The server tells of a change; the dispatch store hands it on. */
const changeRide = async (change: Partial<Ride>) => {
  await act(async () => dispatch().setActiveRide({ ...(dispatch().activeRide ?? ride), ...change }));
  await later(100);
};
let driven = 0;
/** Drives up the road until so many metres from the market, at most 50 in a second. */
const driveTo = async (metres: number) => {
  do {
    driven = Math.min(metres, driven + 50);
    const { lat, lng } = place(driven, 0);
    await act(async () => testDevice.set('position', { latitude: lat, longitude: lng }));
    await later(1_000);
  } while (driven < metres);
};
const says = (text: string) => screen.queryByText(text) !== null;
const cameraMoves = () => testDevice.records('cameraMoves').length;
const waysTo = ({ lat, lng }: LatLng) =>
  provider.requests.filter(({ query }) => query.destination === `${lat},${lng}`).length;

async function openRide(first: Ride, params: object = {}) {
  scriptServer({
    'GET /rides/r': { data: first },
    'GET /drivers/me': { data: { id: 'd' } },
    'GET /drivers/me/offers': { data: { offers: [] } },
    'GET /rides/r/rider-location': { data: {} },
    'GET /rides/running': () => ({ data: dispatch().activeRide }),
  });
  if (first.status !== 'SEARCHING') await act(async () => dispatch().setActiveRide(first));
  await openScreen('DriverRideRequest', RideRequestScreen, {
    params: { rideId: 'r', ...params },
    leadsTo: ['DriverDashboard', 'ChatThread'],
  });
  await later(500);
  await fireEvent(screen.getByTestId('map-box'), 'layout', { nativeEvent: { layout: { width: 390, height: 800 } } });
  await driveTo(0);
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  driven = 0;
  useRideNavigationChoice.setState({ choice: null });
  provider.requests.length = 0;
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'me' } as never });
});
afterEach(async () => {
  await act(async () => dispatch().reset());
  jest.useRealTimers();
});

test('the guidance goes on when the phone sets its clock back', async () => {
  await openRide(ride);
  await press('Dẫn đường trong zuvo');
  await driveTo(400);
  expect(says('100 m')).toBe(true);
  jest.setSystemTime(Date.now() - 3_600_000);
  await driveTo(450);
  expect(says('50 m')).toBe(true);
});

test('the driver is guided to a rider who walks on; a look around the map lasts until they end it', async () => {
  await openRide(ride);
  await press('Dẫn đường trong zuvo');
  await driveTo(400);
  expect([says('Rẽ vào Lê Lợi'), says('100 m')]).toEqual([true, true]);

  const touch = { fingers: 1, y: 300 };
  await act(async () => void testDevice.send('mapTouched', { ...touch, phase: 'start', x: 100 }));
  await act(async () => void testDevice.send('mapTouched', { ...touch, phase: 'move', x: 160 }));
  const moves = cameraMoves();
  await driveTo(420);
  expect([cameraMoves(), says('80 m')]).toEqual([moves, true]);
  await press('Về lộ trình');
  await driveTo(440);
  expect(cameraMoves()).toBeGreaterThan(moves);

  const pickup = { pickupLat: MOVED_PICKUP.lat, pickupLng: MOVED_PICKUP.lng };
  await changeRide({ ...pickup, pickupChangedAt: '2026-01-31T02:00:00.000Z' });
  expect(says('Rẽ vào Lê Lợi')).toBe(false);
  await driveTo(600);
  expect(says('Rẽ vào Lý Tự Trọng')).toBe(true);
});

test('a driver who reads a message still hears the turns, and the map does not move', async () => {
  await openRide(ride);
  await press('Dẫn đường trong zuvo');
  await driveTo(300);
  await act(async () => rootNavigationRef.navigate('ChatThread', { rideId: 'r' }));
  const moves = cameraMoves();
  await driveTo(480);
  expect(testDevice.records('spokenTexts')).toEqual(['Còn 100 mét. Rẽ vào Lê Lợi', 'Còn 20 mét. Rẽ vào Lê Lợi']);
  expect(cameraMoves()).toBe(moves);
  await act(async () => rootNavigationRef.goBack());
  await driveTo(490);
  expect(cameraMoves()).toBeGreaterThan(moves);
});

test('without a position nothing is announced, and after a tunnel the guidance goes on', async () => {
  await openRide(ride);
  await press('Dẫn đường trong zuvo');
  await driveTo(400);
  await act(async () => testDevice.set('position', 'hang'));
  await later(8_000);
  expect([says('Rẽ vào Lê Lợi'), screen.queryByLabelText('Thoát dẫn đường') !== null]).toEqual([false, true]);
  await driveTo(450);
  expect(says('50 m')).toBe(true);
  expect(waysTo(PICKUP)).toBeLessThanOrEqual(2);
});

test('during the trip the route leads to the stop, then to the drop-off, wherever the rider moves it', async () => {
  const stop = {
    intermediateDestinationLat: STOP.lat,
    intermediateDestinationLng: STOP.lng,
    intermediateDestinationAddress: 'Bảo tàng',
  };
  await openRide({ ...ride, ...stop, status: 'ON_RIDE' });
  await press('Dẫn đường trong zuvo');
  await driveTo(800);
  expect(says('Rẽ vào Pasteur')).toBe(true);
  await changeRide({ intermediateDestinationArrivedAt: '2026-01-31T02:00:00.000Z' });
  await driveTo(1_400);
  expect(says('Rẽ vào Điện Biên Phủ')).toBe(true);
  await changeRide({ dropoffLat: MOVED_DROPOFF.lat, dropoffChangeCount: 1 });
  await driveTo(1_900);
  expect(says('Rẽ vào Võ Thị Sáu')).toBe(true);

  await changeRide({ status: 'ARRIVED_DROPOFF' });
  expect(screen.queryByLabelText('Thoát dẫn đường')).toBeNull();
});

test('the map moves to where the driver has arrived, even if it got no position for some seconds', async () => {
  await openRide(ride);
  await later(5_000);
  rememberFix({ ...PICKUP, sampledAt: Date.now() }); // read for the arrival
  await changeRide({ status: 'ARRIVED' });
  expect(testDevice.records('cameraMoves').at(-1)).toMatchObject({
    center: [PICKUP.lng, expect.closeTo(PICKUP.lat, 2)],
  });
});

test("the phone's own maps app takes over the guidance", async () => {
  await openRide(ride);
  await press('Dẫn đường trong zuvo');
  await press('Mở Google Maps');
  const [address] = testDevice.records('openedUrls');
  expect(address).toContain(`destination=${PICKUP.lat.toFixed(6)},${PICKUP.lng.toFixed(6)}&travelmode=two-wheeler`);
  expect(screen.queryByLabelText('Thoát dẫn đường')).toBeNull();
});

test('a notice says that the pickup is near, unless the driver is guided there', async () => {
  const isToldSo = () => screen.queryByText(/^Sắp đến 1 Lê Lợi/) !== null;
  await openRide(ride);
  expect(isToldSo()).toBe(false);
  await driveTo(300);
  expect(isToldSo()).toBe(true);
  await press('Dẫn đường trong zuvo');
  expect(isToldSo()).toBe(false);
});

test('a relay offer asks for its route once, however far the active ride still goes', async () => {
  const running = { ...ride, id: 'running', status: 'ON_RIDE' as const };
  await act(async () => dispatch().setActiveRide(running));
  const offer = aRide({ id: 'r', offerId: 'o', offerExpiresAt: '2099-01-01T00:00:00.000Z', pickupLat: PICKUP.lat });
  await openRide({ ...offer, pickupLng: PICKUP.lng }, { mode: 'relay', activeRideId: 'running' });
  await driveTo(1_500);
  expect(waysTo(PICKUP)).toBe(1);
});

test('an offer counts the minutes from where the driver is, not from where the phone was seen last', async () => {
  testDevice.set('position', { latitude: 10.8153, longitude: 106.664 });
  void getCurrentCoords();
  await later(60_000);
  expect(getLastKnownCoords()).toMatchObject({ lat: 10.8153 });
  testDevice.set('position', 'hang');
  provider.requests.length = 0;
  const offer = { offerId: 'o', offerExpiresAt: '2099-01-01T00:00:00.000Z' };
  await openRide({ ...ride, ...offer, status: 'SEARCHING', driverId: null });
  expect(screen.getByText(/^Dự kiến đến đón sau 4 phút/)).toBeTruthy();
  const origins = provider.requests.map(({ query }) => query.origin);
  expect(origins).not.toContain('10.8153,106.664');
});

test('a driver who starts beside the route sees it until they have joined it; one who has left it does not', async () => {
  const goTo = async (north: number, east: number) => {
    const { lat, lng } = place(north, east);
    await act(async () => testDevice.set('position', { latitude: lat, longitude: lng }));
    await later(1_000);
  };
  const isWayShown = () => screen.queryAllByTestId(/^line-nav-/).length > 0;
  await openRide(ride);
  await goTo(0, -60);
  await press('Dẫn đường trong zuvo');
  for (let second = 0; second < 8; second++) await goTo(second % 2, -60);
  expect(isWayShown()).toBe(true);
  for (const east of [-30, 0]) await goTo(0, east);
  for (const north of [20, 40, 60]) await goTo(north, 0);
  expect(isWayShown()).toBe(true);
  for (const east of [-50, -100, -150, -200, -250]) await goTo(60, east);
  expect(isWayShown()).toBe(false);
});
