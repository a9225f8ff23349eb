/*
 * Runs the UI content service against a scripted server, the phone's storage and a fake clock.
 * `startApp` stands for one start of the app: it loads the modules anew, fills the storage and
 * subscribes one listener, whose versions collect in `seen`. The tests then move the clock with
 * `pass` to reach the limits of freshness, pause and age, and compare results, requests and stored
 * text.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import type { ScriptedAnswer } from '@/core/api/scriptedServer';

const CALL = 'GET /platform/ui-content';
/**
 * Must equal what `storageKey` builds for the rider, or the service would not find the prepared
 * copy.
 */
const KEY = '@kivra/ui-content/v1/rider';
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const startedAt = Date.UTC(2026, 0, 31);

const cover = {
  slot: 'RIDER_AUTH_COVER',
  imageUrl: '/uploads/ui-media/cover.png',
  title: null,
  subtitle: 'Đặt xe trong một phút',
  enabled: true,
};
const content = (version: string, items: object[] = [cover]) => ({ version, items });

/** One run of the app, with what the phone had stored. The server gives these answers one after the other. */
async function startApp(stored: object | string | null, ...answers: ScriptedAnswer[]) {
  // Clears the service's snapshot, pause and running load, which live in module variables. The
  // imports have to come after it, so that service, server and storage belong to the same run.
  jest.resetModules();
  const [service, { scriptServer }, { storage }] = await Promise.all([
    import('./uiContent'),
    import('@/core/api/scriptedServer'),
    import('@/platform/storage'),
  ]);
  const server = scriptServer({ [CALL]: answers });
  // A string is stored as it stands, which makes broken JSON possible.
  if (stored) await storage.set(KEY, typeof stored === 'string' ? stored : JSON.stringify(stored));
  const seen: string[] = [];
  const leave = service.subscribeUiContent('rider', ({ version }) => seen.push(version));
  return { ...service, server, storage, seen, leave, load: () => service.loadUiContent('rider') };
}

beforeEach(() => {
  jest.useFakeTimers({ now: startedAt });
});
afterEach(() => {
  jest.useRealTimers();
});
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

test('content is read once for all screens, kept on the phone, and read again after 15 minutes', async () => {
  const extra = { ...cover, internalNote: 'x' };
  const app = await startApp(null, { data: { ...content('1', [extra]), more: 1 } }, { data: content('2') });
  const [first, second] = await Promise.all([app.load(), app.load()]);
  expect(first).toBe(second);
  expect(first.items).toEqual([cover]);
  expect(app.server.requests[0]).toMatchObject({ query: { role: 'rider' } });
  expect(app.server.requests[0].headers).not.toHaveProperty('Authorization');
  // Compares text, so the order of the fields counts too. `internalNote` and `more` must be gone.
  expect(await app.storage.get(KEY)).toBe(JSON.stringify({ version: '1', cachedAt: startedAt, items: [cover] }));

  await pass(15 * MINUTE - 1);
  await app.load();
  expect(app.server.calls()).toHaveLength(1);
  await pass(1);
  await app.load();
  // The second '1' comes from the last load: `refresh` publishes the stale content again before it
  // asks the server, and then publishes '2'. The load one millisecond earlier publishes nothing.
  expect(app.seen).toEqual(['1', '1', '2']);
});

test('stored content shows at once and stays if the server fails, which is then asked again after a minute', async () => {
  // Six days is too old to be fresh but still usable, so this copy is shown and the server is
  // asked as well.
  const stored = { ...content('old'), cachedAt: startedAt - 6 * DAY };
  const app = await startApp(stored, 'lost', { data: content('new') });
  expect((await app.load()).version).toBe('old');
  await pass(MINUTE - 1);
  expect((await app.load()).version).toBe('old');
  expect(app.server.calls()).toHaveLength(1);
  await pass(1);
  expect((await app.load()).version).toBe('new');
});

test.each<[string, object | string]>([
  ['older than a week', { ...content('old'), cachedAt: startedAt - 7 * DAY - 1 }],
  ['from the future', { ...content('old'), cachedAt: startedAt + 1 }],
  ['without a date', content('old')],
  ['broken', '{"version":'],
  ['too long', JSON.stringify({ ...content('old'), cachedAt: startedAt, more: 'x'.repeat(16_384) })],
])('a stored copy that is %s is not used', async (_, stored) => {
  const app = await startApp(stored, 'lost');
  await expect(app.load()).rejects.toThrow();
  // The first load failed at the server and started the pause. With no known content to fall back
  // on, the second is rejected without a request.
  await expect(app.load()).rejects.toThrow('UI content refresh cooling down');
  expect(app.seen).toEqual([]);
  expect(app.server.calls()).toHaveLength(1);
});

// Each row breaks one rule of `readContent`: seven items where six are allowed, a title of 81
// characters where 80 are, or a picture path with a further slash.
test.each<[string, object]>([
  ['seven items', content('1', Array(7).fill(cover))],
  ['one place twice', content('1', [cover, cover])],
  ['an unknown place', content('1', [{ ...cover, slot: 'RIDER_FOOTER' }])],
  ['a switch that is a text', content('1', [{ ...cover, enabled: 'true' }])],
  ['a long title', content('1', [{ ...cover, title: 'x'.repeat(81) }])],
  ['a missing subtitle', content('1', [{ ...cover, subtitle: undefined }])],
  ['a picture elsewhere', content('1', [{ ...cover, imageUrl: 'https://elsewhere.example/a.png' }])],
  ['a picture in another folder', content('1', [{ ...cover, imageUrl: '/uploads/ui-media/../id/a.png' }])],
])('an answer with %s is refused as a whole', async (_, data) => {
  const app = await startApp(null, { data });
  await expect(app.load()).rejects.toThrow('Invalid UI content payload');
  expect(await app.storage.get(KEY)).toBeNull();
});

test('when the last screen leaves, the request is cancelled, and the next one can start at once', async () => {
  const app = await startApp(null, 'silent', { data: content('1') });
  // The expectation is attached before the cancelling, so the rejection already has a handler when
  // it comes.
  const abandoned = expect(app.load()).rejects.toThrow();
  await pass(100);
  app.leave();
  await abandoned;
  // A cancelled load starts no pause, so this one reaches the server without moving the clock.
  expect((await app.load()).version).toBe('1');
  // The only listener has left, so even the successful load reports to nobody.
  expect(app.seen).toEqual([]);
});
