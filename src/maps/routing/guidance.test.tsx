/*
 * Moves a simulated driver north along one short route and checks what the guidance hooks show and
 * say, and also how the navigation mode of a ride is stored. Both hooks run in one rendered
 * function, where the guidance of the first feeds the voice of the second; positions and settings
 * arrive as props. Fake timers supply the clock, so the time of each position agrees with the time
 * that passes, and age limits can be met to the millisecond.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { LocationFix } from '@/core/geo/locationFix';
import { testDevice } from '@/platform/testDevice';
import type { RoutePreview } from './directionsAnswer';
import { getRideNavigationMode, setRideNavigationMode } from './rideNavigationChoice';
import { useDriverRouteGuidance } from './useDriverRouteGuidance';
import { useNavVoiceGuidance } from './useNavVoiceGuidance';

const METRES_PER_DEGREE = 111_319.49;
const MARKET = { lat: 10.7725, lng: 106.698 };
/**
 * Moves only the latitude: 400 m adds about 0.0036 degrees.
 */
const north = (metres: number) => ({ ...MARKET, lat: MARKET.lat + metres / METRES_PER_DEGREE });
const TURN = { ...north(400), instruction: 'Rẽ phải vào Lê Lợi', maneuver: 'turn-right' };

/** 400 m north to a turn, and on to the east. */
const newPreview = (): RoutePreview => ({
  coordinates: [MARKET, north(400), { lat: north(400).lat, lng: MARKET.lng + 0.01 }],
  steps: [{ ...TURN, start: north(400), end: north(400), distanceM: 0, durationSec: 0 }],
  distanceKm: 1.5,
  durationMin: 4,
  isFallback: false,
});

/**
 * One shared object, so a rerender hands over the same reference. A route that is fetched again is
 * imitated by a new object with equal contents.
 */
const PREVIEW = newPreview();
const onTheWay = { phaseKey: 'pickup' as string | null, enabled: true, muted: false, preview: PREVIEW };

/** A driver with the app open: `at` puts them that far up the road, `change` changes what the screen gives. */
async function startDrive() {
  // Holds the latest props, so changes add up: `muted` stays true until a later change sets it
  // back.
  let props = { ...onTheWay, fix: null as LocationFix | null };
  const { result, rerender, unmount } = await renderHook(
    ({ phaseKey, enabled, muted, preview, fix }: typeof props) => {
      const driver = useDriverRouteGuidance(phaseKey, enabled, fix, preview);
      useNavVoiceGuidance(driver.guidance, { phaseKey, enabled, muted });
      return driver;
    },
    { initialProps: props },
  );
  const change = async (changed: Partial<typeof props>) => {
    props = { ...props, ...changed };
    await rerender(props);
    // Advancing by nothing still runs timers that are already due and lets pending promises finish
    // inside `act`.
    await act(() => jest.advanceTimersByTimeAsync(0));
  };
  const at = async (metres: number) => {
    // Gives each position a later `sampledAt` than the one before.
    await act(() => jest.advanceTimersByTimeAsync(1_000));
    await change({ fix: { ...north(metres), accuracy: 5, sampledAt: Date.now() } });
  };
  return { driver: () => result.current, at, change, unmount, spoken: () => testDevice.records('spokenTexts') };
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});
afterEach(() => jest.useRealTimers());

test('each turn is said from afar and once more when it is close', async () => {
  const { at, spoken, change, unmount } = await startDrive();
  // At 249 m the turn is still 151 m away, one metre more than the 150 m from which
  // `navVoiceStage` counts it as near.
  for (const metres of [0, 200, 249]) await at(metres);
  expect(spoken()).toEqual([]);
  // 280 m leaves 120 m, which is stage 1. At 300 and 330 m the stage is the same, so nothing is
  // added.
  for (const metres of [280, 300, 330]) await at(metres);
  expect(spoken()).toEqual(['Còn 120 mét. Rẽ phải vào Lê Lợi']);
  // 358 m leaves 42 m, within the 45 m of stage 2, and is spoken as 40. The turn's key is made
  // from its maneuver and place, so the new route object below does not make it a new turn.
  await at(358);
  await at(375);
  await change({ preview: newPreview() }); // the same road, fetched again
  await at(390);
  expect(spoken().slice(1)).toEqual(['Còn 40 mét. Rẽ phải vào Lê Lợi']);

  // Another leg announces the same turn afresh. The 10 m fit the position at 390 m, which the
  // props still hold when the leg changes.
  await change({ phaseKey: 'dropoff' });
  await at(396);
  expect(spoken().slice(2)).toEqual(['Còn 10 mét. Rẽ phải vào Lê Lợi']);
  await unmount();
});

test('a turn that is already close is spoken without a distance', async () => {
  const { at, spoken, unmount } = await startDrive();
  await at(0);
  // Only 3 m are left, and the stage from afar was skipped, so the close announcement is the only
  // one.
  await at(397);
  expect(spoken()).toEqual(['Rẽ phải vào Lê Lợi']);
  await unmount();
});

test('while muted nothing is spoken; after unmuting, a turn that was not spoken yet is spoken', async () => {
  const { at, change, spoken, unmount } = await startDrive();
  await at(0);
  await change({ muted: true });
  await at(300);
  expect(spoken()).toEqual([]);
  // No new position comes with this change: unmuting alone must bring up the turn that is 100 m
  // away. The second round of muting then finds it already spoken.
  await change({ muted: false });
  expect(spoken()).toHaveLength(1);
  await change({ muted: true });
  await change({ muted: false });
  expect(spoken()).toHaveLength(1);
  await unmount();
});

test('without positions the guidance pauses after eight seconds, and goes on with the next position', async () => {
  const { at, driver, unmount } = await startDrive();
  for (const metres of [0, 200, 300]) await at(metres);
  const sampledAt = Number(driver().fixSampledAt);
  expect(driver()).toMatchObject({ awaitingLocation: false, guidance: { distanceM: expect.closeTo(100, 0) } });
  // Subtracts the time that has passed since the sample, so the position is exactly 7,999 ms old.
  // One more millisecond reaches `NAV_FIX_MAX_AGE_MS`.
  await act(() => jest.advanceTimersByTimeAsync(sampledAt + 7_999 - Date.now()));
  expect(driver().guidance).not.toBeNull();
  await act(() => jest.advanceTimersByTimeAsync(1));
  expect(driver()).toMatchObject({ awaitingLocation: true, guidance: null, offRoute: false });
  // Losing the position takes away the guidance but not the progress along the route.
  expect(driver().progress?.remaining).toHaveLength(3);

  await act(() => jest.advanceTimersByTimeAsync(30_000));
  await at(380);
  expect(driver()).toMatchObject({ awaitingLocation: false, guidance: { distanceM: expect.closeTo(20, 0) } });
  await unmount();
});

test('under another screen the guidance pauses and keeps the route; another leg starts anew', async () => {
  const { at, driver, change, unmount } = await startDrive();
  await at(0);
  await at(300);
  const { route } = driver();
  // The position is still fresh, so the pause comes from `enabled` alone. No time passes before it
  // is switched on again, and the same position guides at once.
  await change({ enabled: false });
  expect(driver()).toMatchObject({ awaitingLocation: true, guidance: null, route });
  await change({ enabled: true });
  expect(driver().guidance).not.toBeNull();

  // The position is cleared together with the leg, so nothing from the first leg can place the
  // driver on the second.
  await change({ phaseKey: 'dropoff', fix: null });
  expect(driver()).toMatchObject({ route: null, position: null, heading: null, progress: null });
  await at(10);
  expect(driver().progress?.remaining).toHaveLength(3);
  await change({ phaseKey: null });
  expect(driver()).toMatchObject({ route: null, position: null, guidance: null });
  await unmount();
});

test('the navigation mode belongs to one ride', () => {
  setRideNavigationMode('ride-1', 'follow');
  expect([getRideNavigationMode('ride-1'), getRideNavigationMode('ride-2')]).toEqual(['follow', null]);
  // Clearing the mode of one ride leaves that of another alone, but setting a mode for ride-2
  // displaces ride-1: one ride is remembered at a time.
  setRideNavigationMode('ride-2', null);
  expect(getRideNavigationMode('ride-1')).toBe('follow');
  setRideNavigationMode('ride-2', 'browse');
  expect(getRideNavigationMode('ride-1')).toBeNull();
  setRideNavigationMode('ride-2', null);
  expect(getRideNavigationMode('ride-2')).toBeNull();
});
