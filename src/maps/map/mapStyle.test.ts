/*
 * Tests how the app gets, keeps and renews its map style. A scripted provider answers the
 * requests, and fake timers move the clock. `startApp` stands for one run of the app; `keepCopy`
 * carries the stored copy into the next run through `phone`, so several tests load, keep the copy,
 * let time pass and start again. The last tests call the checks and patches of a style directly.
 */
import { type ProviderAnswer, startMaps } from '../places/scriptedProvider';
import { injectMaptilesKey, type MapStyle, patchDasharrays, validMapStyle } from './mapStyle';

const COPY = '@zuvo/map-style/v1';
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

const aStyle = (change: object = {}): MapStyle => ({
  version: 8,
  sources: { streets: { type: 'vector', tiles: ['https://tiles.test/{z}/{x}/{y}'], url: 'https://tiles.test/s?v=1' } },
  layers: [{ id: 'streets', paint: { 'line-dasharray': [2] } }],
  ...change,
});
const answer = (body: MapStyle, caching = 'max-age=3600'): ProviderAnswer => ({
  body,
  headers: { 'Cache-Control': caching },
});

/** A fresh process of the app on the same phone. */
async function startApp(style: ProviderAnswer | (() => ProviderAnswer), settings?: object) {
  const { requests } = startMaps({ '/goong_map_web.json': style }, settings);
  const { storage } = await import('@/platform/storage');
  // Stored before the service is imported, so that its first load can find it.
  if (phone[COPY]) await storage.set(COPY, phone[COPY]);
  const service = await import('./mapStyleService');
  // Tests compare this with `toBe`, so it must be the object that the service uses in this run,
  // which need not be the one imported at the top.
  const { EMPTY_MAP_STYLE } = await import('./mapStyle');
  const seen: MapStyle[] = [];
  service.subscribeGoongMapStyle((next) => seen.push(next));
  const keepCopy = async () => {
    // Lets a pending write finish before the copy is read.
    await settle();
    phone[COPY] = await storage.get(COPY);
    return phone[COPY];
  };
  return { ...service, EMPTY_MAP_STYLE, requests, seen, keepCopy };
}
let phone: Record<string, string | null> = {};

/**
 * Moves no time, but runs timers that are already due and lets waiting promises go on.
 */
const settle = () => jest.advanceTimersByTimeAsync(0);

beforeEach(() => {
  phone = {};
  jest.useFakeTimers();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => jest.useRealTimers());

test('the map gets the key for its tiles; the copy on the phone is as received, without any key', async () => {
  const app = await startApp(answer(aStyle()));
  const { sources, layers } = await app.loadGoongMapStyle();
  expect(sources.streets).toMatchObject({
    tiles: ['https://tiles.test/{z}/{x}/{y}?api_key=tiles-key'],
    url: 'https://tiles.test/s?v=1&api_key=tiles-key',
  });
  expect(layers[0].paint).toEqual({ 'line-dasharray': [2, 0] });

  // The copy holds the dash list `[2]`, not the patched `[2, 0]`: the patch, like the key, stays
  // out of storage.
  const copy = await app.keepCopy();
  expect(copy).not.toContain('tiles-key');
  expect(JSON.parse(copy ?? '')).toMatchObject({ style: aStyle(), freshMs: HOUR, staleAllowed: true });
});

test('the next start draws from the copy; once that is stale, a new style replaces it and an equal one changes nothing', async () => {
  const first = await startApp(answer(aStyle()));
  await first.loadGoongMapStyle();
  await first.keepCopy();

  // This provider is no help, so a style that arrives without a request can only have come from
  // the copy.
  const fresh = await startApp('lost');
  expect(await fresh.loadGoongMapStyle()).toMatchObject({ layers: [{ id: 'streets' }] });
  expect(fresh.requests).toHaveLength(0);

  jest.advanceTimersByTime(HOUR);
  const unchanged = await startApp(answer(aStyle()));
  await unchanged.loadGoongMapStyle();
  await settle();
  expect(unchanged.requests).toHaveLength(1);
  // The copy was published once; the equal answer from the provider was not.
  expect(unchanged.seen).toHaveLength(1);

  const renewed = await startApp(answer(aStyle({ name: 'new' })));
  await renewed.loadGoongMapStyle();
  await settle();
  expect(renewed.seen.map(({ name }) => name)).toEqual([undefined, 'new']);
});

// Each case makes a good copy unusable, and the next run's provider is lost, so a rejected copy
// shows up as the empty style.
test.each([
  ['is older than a week', () => jest.advanceTimersByTime(7 * 24 * HOUR + 1), {}],
  ['comes from the future', () => jest.setSystemTime(Date.now() - 1), {}],
  ['was fetched with another key', () => {}, { goongMaptilesKey: 'other' }],
  [
    'is broken',
    () => {
      phone[COPY] = `${phone[COPY]?.slice(0, 200)}`;
    },
    {},
  ],
])('a copy that %s is not drawn', async (_, happen, settings) => {
  const before = await startApp(answer(aStyle()));
  await before.loadGoongMapStyle();
  await before.keepCopy();
  happen();
  const app = await startApp('lost', settings);
  expect(await app.loadGoongMapStyle()).toBe(app.EMPTY_MAP_STYLE);
});

test('a style that must not be kept serves this run only', async () => {
  const before = await startApp(answer(aStyle()));
  await before.loadGoongMapStyle();
  await before.keepCopy();
  jest.advanceTimersByTime(HOUR);

  const app = await startApp(answer(aStyle({ name: 'private' }), 'private, max-age=3600'));
  await app.loadGoongMapStyle();
  // The older copy has to go too; it is not enough that the new style stays out of storage.
  expect(await app.keepCopy()).toBeNull();
  expect(app.getLoadedMapStyle()).toMatchObject({ name: 'private' });
  await app.retryGoongMapStyleIfFallback(); // stale at once
  expect(app.requests).toHaveLength(2);
});

test('if the provider fails, the map is empty; the style is requested again after five minutes or by the retry button', async () => {
  // The provider script reads this at each request, so the test can change the answer between
  // requests.
  let now: ProviderAnswer = 'silent';
  const app = await startApp(() => now);
  const loading = app.loadGoongMapStyle();
  // Forced while the first load is still running, this joins it: one request is counted below.
  const retried = app.forceRetryGoongMapStyle();
  await jest.advanceTimersByTimeAsync(8_000);
  expect(await loading).toBe(app.EMPTY_MAP_STYLE);
  expect(await retried).toBe(app.EMPTY_MAP_STYLE);
  expect(app.requests).toHaveLength(1);

  now = { status: 503 };
  // The five minutes must not be measured by the phone's clock, or this jump back would lengthen
  // the wait by a day.
  jest.setSystemTime(Date.now() - 24 * HOUR); // the phone puts its clock right
  jest.advanceTimersByTime(5 * MINUTE - 1);
  await app.retryGoongMapStyleIfFallback();
  expect(app.requests).toHaveLength(1);
  jest.advanceTimersByTime(1);
  await app.retryGoongMapStyleIfFallback();
  expect(app.requests).toHaveLength(2);

  // The retry button does not wait: the provider failed just now, and five minutes have not
  // passed.
  now = answer(aStyle());
  expect(await app.forceRetryGoongMapStyle()).toMatchObject({ layers: [{ id: 'streets' }] });
  expect(app.seen.at(-1)).toBe(app.getLoadedMapStyle());
});

test('if the provider fails later, the map stays, and the next request waits five minutes', async () => {
  let now = answer(aStyle(), 'max-age=60');
  const app = await startApp(() => now);
  const style = await app.loadGoongMapStyle();
  now = { status: 500 };
  jest.advanceTimersByTime(MINUTE);
  // Returns the old style without waiting for the new request, which fails during `settle`.
  expect(await app.retryGoongMapStyleIfFallback()).toBe(style);
  await settle();
  await app.retryGoongMapStyleIfFallback();
  // One request for the first load and one that failed; the second call came too early to send
  // another.
  expect(app.requests).toHaveLength(2);
  jest.advanceTimersByTime(5 * MINUTE);
  await app.retryGoongMapStyleIfFallback();
  expect(app.requests).toHaveLength(3);
  expect(app.getLoadedMapStyle()).toBe(style);
});

test('a style that is still loading when the cache is cleared is neither drawn nor stored', async () => {
  const app = await startApp(answer(aStyle()));
  const loading = app.loadGoongMapStyle();
  app.clearMapStyleCache();
  expect(await loading).toBe(app.EMPTY_MAP_STYLE);
  expect(app.getLoadedMapStyle()).toBeNull();
  expect(await app.keepCopy()).toBeNull();
});

test.each<[string, unknown, boolean]>([
  ['the least style', { version: 8, sources: {}, layers: [{ id: 'land' }] }, true],
  ['another version', aStyle({ version: 7 }), false],
  ['no layers', aStyle({ layers: [] }), false],
  ['too many layers', aStyle({ layers: Array(4_097).fill({ id: 'a' }) }), false],
  ['a layer without id', aStyle({ layers: [{}] }), false],
  ['a tile address that is a number', aStyle({ sources: { a: { tiles: [1] } } }), false],
  ['sources in a list', aStyle({ sources: [] }), false],
  ['nothing', null, false],
])('%s', (_, style, isValid) => {
  expect(validMapStyle(style)).toBe(isValid);
});

test('dash lists get a gap, and each address gets the key only once', () => {
  const dashes = (list: unknown[]) =>
    patchDasharrays(aStyle({ layers: [{ id: 'a', paint: { 'line-dasharray': list } }] })).layers[0].paint;
  // Without a positive dash the list becomes `[1, 0]`, a single dash gets a gap of 0, and a full
  // pair stays as it is.
  expect([[0], [], [2], [2, 1]].map((list) => dashes(list)?.['line-dasharray'])).toEqual([
    [1, 0],
    [1, 0],
    [2, 0],
    [2, 1],
  ]);

  const once = injectMaptilesKey(aStyle(), 'a b');
  const { tiles } = once.sources.streets;
  expect(tiles).toEqual(['https://tiles.test/{z}/{x}/{y}?api_key=a%20b']);
  // A second pass finds the key in place and adds no other.
  expect(injectMaptilesKey(once, 'a b').sources.streets.tiles).toEqual(tiles);
});
