/*
 * Mounts a small screen under fake timers and checks which positions `acceptLocation` takes, when
 * the marker is drawn again and when it vanishes. `Home` puts the object from the hook into
 * `location`, which `Marker` and the tests then read. Positions go in through `accept`, time
 * passes through `later`, and the result is read from the marker's text in metres north of `HOME`.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { LocationFix } from '@/core/geo/locationFix';
import { testDevice } from '@/platform/testDevice';
import type { DriverMapLocation } from './driverMapLocation';
import { useDrawnLocation, useDriverMapLocation } from './useDriverMapLocation';

const HOME = { lat: 10.7725, lng: 106.698 };
const METRE = 1 / 111_300; // of latitude, in degrees

const later = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
const fixAt = (northM: number, ageMs = 0): LocationFix => ({
  lat: HOME.lat + northM * METRE,
  lng: HOME.lng,
  sampledAt: Date.now() - ageMs,
});
/**
 * `acceptLocation` answers inside the `act` callback, so the answer is carried out in a variable
 * once the redraws are done.
 */
const accept = async (fix: LocationFix) => {
  let isAccepted = false;
  await act(async () => {
    isAccepted = location.acceptLocation(fix);
  });
  return isAccepted;
};
const shownM = () => screen.getByTestId('shown').props.children;

let location: DriverMapLocation;
let told: boolean[] = [];
const drawn = { screen: 0, marker: 0 };

function Home({ isFocused = true }) {
  drawn.screen += 1;
  location = useDriverMapLocation(isFocused, (isAvailable) => told.push(isAvailable));
  return <Marker />;
}

function Marker() {
  drawn.marker += 1;
  const shown = useDrawnLocation(location);
  return <Text testID="shown">{shown ? Math.round((shown.lat - HOME.lat) / METRE) : 'none'}</Text>;
}

beforeEach(async () => {
  jest.useFakeTimers();
  testDevice.reset();
  await render(<Home />);
  told = [];
  // Cleared after the first render, so that the tests count only later redraws.
  Object.assign(drawn, { screen: 0, marker: 0 });
});
afterEach(() => void jest.useRealTimers());

test('while the driver moves, only the marker is drawn again, every five metres', async () => {
  // The distance is measured from the drawn position, not from the previous one: 3 m is too near,
  // 6 m is drawn, 9 m is again only 3 m away, 12 m is drawn.
  for (let northM = 0; northM <= 30; northM += 3) {
    expect(await accept(fixAt(northM))).toBe(true);
    await later(1_000);
  }
  expect(shownM()).toBe(30);
  expect(drawn).toEqual({ screen: 0, marker: 6 }); // 0, 6, 12 … 30
  expect(location.getLocation()).toMatchObject({ sampledAt: Date.now() - 1_000 });
});

test('old positions, and those from before the shown one, are refused', async () => {
  expect(await accept(fixAt(0, 30_001))).toBe(false);
  expect(await accept(fixAt(0, 1_000))).toBe(true);
  // Fresh enough and far enough, but taken a second before the one that is held.
  expect(await accept(fixAt(50, 2_000))).toBe(false);
  testDevice.set('appState', 'background');
  expect(await accept(fixAt(50))).toBe(false);
  expect(shownM()).toBe(0);
});

// The first timer runs out at 30,001 ms, finds the position of 10,000 ms and sets itself again for
// 40,001 ms. The steps here add up to 39,000 and then 40,001 ms.
test('a position expires 30 seconds after the newest one was taken', async () => {
  await accept(fixAt(0));
  await later(10_000);
  await accept(fixAt(1)); // too near to be drawn, but it counts
  await later(29_000);
  expect(shownM()).toBe(0);
  await later(1_001);
  expect(shownM()).toBe('none');
  expect(told).toEqual([true, true, false]);
});

test('a position that expired in another app or behind another screen disappears on the return', async () => {
  const goAway: [() => unknown, () => unknown][] = [
    [() => testDevice.set('appState', 'background'), () => testDevice.set('appState', 'active')],
    [() => screen.rerender(<Home isFocused={false} />), () => screen.rerender(<Home />)],
  ];
  for (const [leave, comeBack] of goAway) {
    await accept(fixAt(0));
    // Nothing expires while the map is not watched, so the old marker stays until the return
    // checks its age.
    await act(async () => void (await leave()));
    await later(60_000);
    expect(shownM()).toBe(0);
    await act(async () => void (await comeBack()));
    expect(shownM()).toBe('none');
  }
});

test('after the clock was set back the next position counts', async () => {
  await accept(fixAt(0));
  // The held position now lies ten minutes in the future. It no longer counts as usable, so it
  // cannot refuse the next one for being older.
  jest.setSystemTime(Date.now() - 600_000);
  expect(await accept(fixAt(20))).toBe(true);
  expect(shownM()).toBe(20);
  await later(30_001);
  expect(shownM()).toBe('none');
});
