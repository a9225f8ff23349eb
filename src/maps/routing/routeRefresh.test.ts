/*
 * Runs the route refresh against a scripted provider with fake timers, so that whole minutes of
 * driving pass without real waiting. `follow` starts one refresh and returns `after`, through
 * which a test moves the clock, changes the inputs and reads how many requests have been made. The
 * previews land in `shown`, in the order in which they were handed to the screen. Numbers of
 * requests are totals since the start, with the one made at the start included.
 */
import { type ProviderAnswer, startMaps } from '../places/scriptedProvider';
import type { RoutePreview } from './directionsAnswer';
import type { RoutePreviewInputs } from './routeRefresh';

const HOME = { lat: 10.7769, lng: 106.7009 };
const AIRPORT = { lat: 10.8158, lng: 106.6641 };
/**
 * Longitude stays the same and one degree of latitude is about 111,319 m, so `north(100)` adds
 * roughly 0.0009 degrees.
 */
const north = (metres: number) => ({ lat: HOME.lat + metres / 111_319, lng: HOME.lng });

const route: ProviderAnswer = {
  body: {
    routes: [
      {
        overview_polyline: { points: '_p~iF~ps|U_ulLnnqC' },
        legs: [{ distance: { value: 900 }, duration: { value: 120 } }],
      },
    ],
  },
};

/** A screen whose phone reports its position. `after` waits, reports changed inputs and counts the requests. */
async function follow(answer: () => ProviderAnswer | Promise<ProviderAnswer>, first: RoutePreviewInputs) {
  const { requests } = startMaps({ irection: () => answer() });
  // Imported after `startMaps` has run, not at the top, where these modules would load before the
  // scripted provider is set up.
  const { testDevice } = await import('@/platform/testDevice');
  const { startRouteRefresh } = await import('./routeRefresh');
  let inputs: RoutePreviewInputs = { targetKey: 'ride', destination: AIRPORT, ...first };
  const shown: (RoutePreview | null)[] = [];
  const refresh = startRouteRefresh(
    () => inputs,
    (preview) => shown.push(preview),
  );
  const after = async (ms: number, change: RoutePreviewInputs = {}) => {
    await jest.advanceTimersByTimeAsync(ms);
    // `change` comes last and may replace the sampling time. It is evaluated before the wait, so a
    // `Date.now()` passed in is as old as the wait by now. Changes also stay in force for later
    // calls.
    inputs = { ...inputs, originSampledAt: Date.now(), ...change };
    refresh.update();
    // Lets pending promises run, so that an answer given at once has been handled before the count
    // is read.
    await jest.advanceTimersByTimeAsync(0);
    return requests.length;
  };
  return { after, shown, requests, testDevice, refresh };
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('with a new position every second, the route is requested once in ten seconds', async () => {
  const { after } = await follow(() => route, { origin: HOME });
  // Without a minimum movement, any position counts as moved and the wait is 10 s. At 9 s, 1 s is
  // still left; at 10 s the wait is 0 and the update asks.
  for (let second = 1; second <= 9; second++) expect(await after(1_000, { origin: north(second * 10) })).toBe(1);
  expect(await after(1_000, { origin: north(100) })).toBe(2);
});

test('a guided driver keeps a good route until they have moved on or left it', async () => {
  const { after } = await follow(() => route, {
    origin: HOME,
    originSampledAt: Date.now(),
    minimumOriginMovementM: 50,
  });
  expect(await after(60_000, { origin: north(49) })).toBe(1);
  expect(await after(1_000, { origin: north(51) })).toBe(2);
  // The origin is still the one last asked from, so the wait is 30 s, not 10. After 29 s a timer
  // is set for the last second, and it sends the third request.
  expect(await after(29_000, { needsReroute: true })).toBe(2);
  expect(await after(1_000)).toBe(3);
  // an old position
  expect(await after(60_000, { needsReroute: false, origin: north(500), originSampledAt: Date.now() })).toBe(3);
});

test('if there is no route, it is requested again after 30 seconds, or after 10 if the driver has moved', async () => {
  let answer: ProviderAnswer = 'lost';
  const guided = { origin: HOME, originSampledAt: Date.now(), minimumOriginMovementM: 50 };
  const { after, shown } = await follow(() => answer, guided);
  expect(shown).toMatchObject([]);
  expect(await after(25_000)).toBe(1);
  expect(await after(4_999)).toBe(1);
  // The clock stands at 29,999 ms, so the next millisecond completes the 30 s and the second
  // request gets a real route.
  answer = route;
  expect(await after(1)).toBe(2);
  expect(shown.map((preview) => preview?.isFallback)).toEqual([true, false]);
});

test('in the background no route is requested or shown; on return a new one is requested at once', async () => {
  const late = Promise.withResolvers<ProviderAnswer>();
  const answers = [late.promise, route];
  const { after, shown, requests, testDevice } = await follow(() => answers.shift() ?? 'lost', { origin: HOME });
  // Going to the background replaces the refresh's state, so the first answer, which arrives
  // afterwards, belongs to an old request and is dropped. The single null comes from the change
  // itself.
  testDevice.set('appState', 'background');
  late.resolve(route);
  expect(await after(60_000, { origin: north(900) })).toBe(1);
  expect(shown).toEqual([null]);

  // The return clears the time of the last request too, so no waiting time is left over and the
  // request goes out at once.
  testDevice.set('appState', 'active');
  await after(0);
  expect(requests).toHaveLength(2);
  expect(shown.at(-1)).toMatchObject({ isFallback: false });
});
