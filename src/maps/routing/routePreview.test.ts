/*
 * Runs the route lookup against a scripted provider and checks both the previews and the requests
 * that were sent. Each test scripts answers by path through `maps`, which loads the module under
 * test only after the script and settings are in place. The request list matters as much as the
 * result, because caching, sharing and the change from motorbike to car show only there.
 */
import { type ProviderAnswer, startMaps } from '../places/scriptedProvider';
import type { DirectionsAnswer } from './directionsAnswer';

const FROM = { lat: 38.5, lng: -120.2 };
const STOP = { lat: 40.7, lng: -120.95 };
const TO = { lat: 43.252, lng: -126.453 };
const LINE = '_p~iF~ps|U_ulLnnqC_mqNvxq`@'; // through these three points, from the published description of the format

/**
 * Steps may be null, as the reader has to cope with gaps in an answer.
 */
const leg = (metres: number, seconds: number, steps: (object | null)[] = []) => ({
  distance: { value: metres },
  duration: { value: seconds },
  steps,
});
/**
 * The default leg gives 2.5 km and 5.5 minutes, the numbers expected wherever a test doesn't pass
 * its own legs.
 */
const route = (points = LINE, legs: object[] = [leg(2_500, 330)]): ProviderAnswer => ({
  body: { routes: [{ overview_polyline: { points }, legs }] } satisfies DirectionsAnswer,
});
/**
 * Has a good line but a length of zero, which is enough for the answer to be refused.
 */
const unusable = route(LINE, [leg(0, 10)]);

/**
 * The import must come after `startMaps`. The cache test calls this twice and needs an empty route
 * memory the second time.
 */
async function maps(script: Parameters<typeof startMaps>[0], settings?: object) {
  const { requests } = startMaps(script, settings);
  return { ...(await import('./routePreview')), requests, asked: () => requests.map(({ path }) => path) };
}

// One test stops the clock; the others need real timers again, even if that test fails.
afterEach(() => jest.useRealTimers());

test('a motorbike gets a route of its own, with a line, sums and the steps that can be followed', async () => {
  const turn = {
    html_instructions: 'Rẽ&nbsp;trái vào <b>Lê Lợi</b>',
    maneuver: ' turn-left ',
    distance: { value: 400 },
    start_location: FROM,
    end_location: STOP,
  };
  // The legs add up to 2,500 m and 330 seconds. Of the four steps one survives: the others have no
  // text once the tags are gone, a null text, or are null themselves.
  const { getRoutePreview, requests } = await maps({
    '/v2/direction': route(LINE, [
      leg(2_000, 300, [turn, { ...turn, html_instructions: '<b></b>' }, { ...turn, html_instructions: null }, null]),
      leg(500, 30),
    ]),
  });
  // The step has no duration in the answer, so it gets 0. The non-breaking space becomes a plain
  // one and the maneuver is trimmed.
  expect(await getRoutePreview(FROM, TO, 'BIKE')).toEqual({
    coordinates: [FROM, STOP, TO],
    distanceKm: 2.5,
    durationMin: 5.5,
    isFallback: false,
    vehicleMode: 'motorcycle',
    steps: [
      {
        instruction: 'Rẽ trái vào Lê Lợi',
        maneuver: 'turn-left',
        distanceM: 400,
        durationSec: 0,
        start: FROM,
        end: STOP,
      },
    ],
  });
  expect(requests[0].query).toEqual({
    api_key: 'rest-key',
    origin: '38.5,-120.2',
    destination: '43.252,-126.453',
    vehicle: 'bike',
  });
});

test.each<[string, ProviderAnswer, 'car' | undefined, string[]]>([
  ['is not found', { status: 404 }, 'car', ['/v2/direction', '/Direction']],
  ['has no length', unusable, 'car', ['/v2/direction', '/Direction']],
  ['has no legs', route(LINE, []), 'car', ['/v2/direction', '/Direction']],
  ['is a single point', route('_p~iF~ps|U'), 'car', ['/v2/direction', '/Direction']],
  ['is no JSON', { body: 'busy' }, 'car', ['/v2/direction', '/Direction']],
  ['cannot be asked for', 'lost', 'car', ['/v2/direction', '/Direction']],
  ['is asked for too often', { status: 429 }, undefined, ['/v2/direction']],
])('when the motorbike route %s: %j', async (_, answer, vehicleMode, expected) => {
  // The car path would always succeed, so whether it is asked depends on the motorbike answer
  // alone. A 429 limits the provider as a whole, and the car attempt then ends before its request.
  const { getRoutePreview, getPickupRoutePreview, asked } = await maps({
    '/v2/direction': answer,
    '/Direction': route(),
  });
  const found = await getRoutePreview(FROM, TO, 'BIKE');
  expect([found.vehicleMode, found.isFallback]).toEqual([vehicleMode, !vehicleMode]);
  expect(asked()).toEqual(expected);
  // A pickup has its own cache key, so it can't receive the car route found just above. With the
  // motorcycle as its only mode it ends as an estimate.
  expect(await getPickupRoutePreview(FROM, TO, 'BIKE')).toMatchObject({ isFallback: true, coordinates: [] });
  // no car route, and no request while they are limited
  expect(asked().slice(expected.length)).toEqual(vehicleMode ? ['/v2/direction'] : []);
});

test('requests for the same route share one answer for 20 seconds; an estimate is not cached', async () => {
  jest.useFakeTimers();
  const { getRoutePreview, asked } = await maps({ '/Direction': route() });
  // The keys of `getRoutePreview` round to four decimals, so a shift of 0.00001 degrees gives the
  // same key.
  const nearby = { lat: FROM.lat + 0.00001, lng: FROM.lng };
  // The second call starts while the first is still running and gets the same promise, hence the
  // same object.
  const [first, second] = await Promise.all([getRoutePreview(FROM, TO), getRoutePreview(nearby, TO, 'CAR_GAS_4')]);
  expect(second).toBe(first);
  jest.advanceTimersByTime(19_999);
  expect(await getRoutePreview(FROM, TO)).toBe(first);
  jest.advanceTimersByTime(1);
  await getRoutePreview(FROM, TO);
  // One request for the four calls before expiry and one after it: an answer is kept for less than
  // 20,000 ms.
  expect(asked()).toHaveLength(2);

  const offline = await maps({ '/Direction': 'lost' });
  await offline.getRoutePreview(FROM, TO);
  await offline.getRoutePreview(FROM, TO);
  expect(offline.asked()).toHaveLength(2);
});

test('a route through a stop consists of two routes for the same vehicle, joined where they meet', async () => {
  const legs: Record<string, ProviderAnswer> = {
    [`${FROM.lat},${FROM.lng}`]: route('_p~iF~ps|U_ulLnnqC'),
    [`${STOP.lat},${STOP.lng}`]: route('_flwFn`faV_mqNvxq`@'),
  };
  // Both legs use the same path and are requested together, so only the origin tells them apart.
  // The table is read at each request, so a later change to it takes effect.
  const byOrigin = ({ query }: { query: Record<string, string> }) => legs[query.origin];
  const { getRoutePreview, asked } = await maps({ '/v2/direction': byOrigin, '/Direction': byOrigin });
  const joined = await getRoutePreview(FROM, TO, 'BIKE', STOP);
  // Twice 2.5 km and 5.5 minutes. The stop ends one line and begins the other but appears once.
  expect(joined).toEqual({ coordinates: [FROM, STOP, TO], distanceKm: 5, durationMin: 11, isFallback: false });

  // One leg without a route turns the whole journey into an estimate; the good leg isn't shown
  // alone.
  legs[`${STOP.lat},${STOP.lng}`] = unusable;
  const guess = await getRoutePreview(FROM, TO, 'CAR_GAS_4', STOP);
  expect(guess).toMatchObject({ isFallback: true, coordinates: [] });
  expect(asked()).toEqual(['/v2/direction', '/v2/direction', '/Direction', '/Direction']);
});

test('without a key the route is estimated: the straight line at 25 km/h, at least a minute', async () => {
  const { getRoutePreview, requests } = await maps({}, { goongApiKey: ' ' });
  // Turns kilometres along a meridian into degrees on a sphere with a radius of 6,371 km.
  const kmNorth = (km: number) => ({ lat: 10 + (km / 6_371) * (180 / Math.PI), lng: 106 });
  expect(await getRoutePreview(kmNorth(0), kmNorth(0))).toMatchObject({ distanceKm: 0, durationMin: 1 });
  // The stop lies beyond the destination: 7.5 km there and 5 km back make 12.5 km, which takes 30
  // minutes at 25 km/h.
  const guess = await getRoutePreview(kmNorth(0), kmNorth(2.5), 'BIKE', kmNorth(7.5));
  expect(guess.distanceKm).toBeCloseTo(12.5);
  expect(guess.durationMin).toBe(30);
  expect(requests).toHaveLength(0);
});
