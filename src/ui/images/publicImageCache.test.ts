/*
 * Runs the cache, its index and its loader together on a test device, with only the server and the
 * clock replaced. A test sets the coming answers, asks for pictures through `startApp().ask`,
 * moves the clock with `pass`, and then compares what the listeners heard, the files in the
 * folder, the counters and the recorded requests. `requests` and `answers` are shared by the whole
 * file and reset before each test, whereas the cache's own state is new with each `startApp`.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { API_BASE_URL } from '@/core/config/constants';
import type { PublicImageCacheEntry } from './publicImageIndex';

const SECOND = 1_000;
const MINUTE = 60 * SECOND;
const DAY = 24 * 60 * MINUTE;
/**
 * A fixed start makes file names predictable: this time in milliseconds, 1769817600000, is the
 * middle part of the first name expected below.
 */
const startedAt = Date.UTC(2026, 0, 31);
const url = (name: string) => `${API_BASE_URL}/uploads/vehicle-catalog/${name}.png`;
const BIKE = url('bike');

type Answer =
  | 'lost' // the connection breaks
  | 'silent' // no answer ever comes
  | { status?: number; headers?: Record<string, string>; bytes?: number; url?: string };

/** One run of the app: the cache and the phone it runs on. */
async function startApp(files: Record<string, string> = {}) {
  // The cache keeps its jobs in module variables, so a new run needs new modules. All four are
  // imported after the reset and thus share one registry; a `testDevice` imported at the top of
  // the file would be another instance than the one the cache reads.
  jest.resetModules();
  const [cache, index, disk, { testDevice }] = await Promise.all([
    import('./publicImageCache'),
    import('./publicImageIndex'),
    import('@/platform/files'),
    import('@/platform/testDevice'),
  ]);
  const folder = `${disk.cacheFolder}public-images-v1/`;
  await disk.makeFolder(folder);
  for (const [name, text] of Object.entries(files)) await disk.writeText(folder + name, text);

  /** Asks for a picture like an image component, and records the files that it gets. */
  const ask = async (address = BIKE) => {
    // File names are recorded without the folder; a null stays null. An empty list therefore means
    // that the listener was never called, which differs from `[null]`.
    const heard: (string | null)[] = [];
    const leave = cache.subscribePublicImage(address, (file) => heard.push(file?.slice(folder.length) ?? null));
    await settle();
    return { heard, leave };
  };
  return {
    ...cache,
    ask,
    testDevice,
    stats: index.getPublicImageCacheStats,
    files: () => disk.listFolder(folder),
    read: (name: string) => disk.readText(folder + name),
    remove: (name: string) => disk.deleteFile(folder + name),
    // Hands the folder's contents to the new run, index included. The request log is not reset, so
    // requests from before and after the restart add up.
    async restart() {
      const names = await disk.listFolder(folder);
      const kept = await Promise.all(names.map(async (name) => [name, await disk.readText(folder + name)]));
      return startApp(Object.fromEntries(kept));
    },
  };
}

const requests: { url: string; headers: Record<string, string> }[] = [];
let answers: Answer[] = [];

/** The answers, one after the other. The last one is repeated. */
const serverAnswers = (...next: Answer[]) => {
  // An empty object stands for a good answer: status 200, 1,000 bytes, PNG and an ETag.
  answers = next;
};

const realFetch = global.fetch;
beforeEach(() => {
  // `settle` waits with `setImmediate`, which has to stay real; with a fake one it would hang.
  jest.useFakeTimers({ now: startedAt, doNotFake: ['setImmediate', 'queueMicrotask', 'nextTick'] });
  requests.length = 0;
  serverAnswers({});
  global.fetch = async (address, init) => {
    requests.push({ url: String(address), headers: init?.headers as Record<string, string> });
    // Answers are used up until one is left, and that one stays for all later requests.
    const answer = answers.length > 1 ? (answers.shift() as Answer) : answers[0];
    if (answer === 'lost') throw new TypeError('Network request failed');
    if (answer === 'silent') {
      // This promise ends only through the abort signal, as a real `fetch` without an answer
      // would.
      return new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(new Error('Aborted'))));
    }
    const { status = 200, bytes = 1_000, headers } = answer;
    // The `Response` constructor throws if a 304 is given a body, hence the null.
    const response = new Response(status === 304 ? null : 'x'.repeat(bytes), {
      status,
      headers: { 'Content-Type': 'image/png', ETag: '"1"', ...headers },
    });
    // A constructed `Response` has an empty, read-only `url`, so an own property has to cover it.
    return Object.defineProperty(response, 'url', { value: answer.url ?? String(address) });
  };
});

afterEach(() => {
  jest.useRealTimers();
  global.fetch = realFetch;
});

/** Lets files and answers arrive, which takes real turns of the event loop. The clock does not move. */
async function settle() {
  for (let turn = 0; turn < 40; turn++) await new Promise((resolve) => setImmediate(resolve));
}
/**
 * Timers that come due start new work on files and requests, so that work gets its turns
 * afterwards.
 */
const pass = async (ms: number) => {
  await jest.advanceTimersByTimeAsync(ms);
  await settle();
};

test('a picture is downloaded once and served from the phone while it is fresh, also after a restart', async () => {
  let app = await startApp();
  const first = await app.ask();
  expect(first.heard).toEqual([expect.stringMatching(/^[0-9a-f]{64}-1769817600000-1\.img$/)]);
  // Without caching headers a picture is fresh for 15 minutes; one millisecond before the end it
  // is still served without a request.
  await pass(15 * MINUTE - 1);
  expect((await app.ask()).heard).toEqual(first.heard);

  app = await app.restart();
  expect((await app.ask()).heard).toEqual(first.heard);
  expect(requests).toEqual([{ url: BIKE, headers: { 'Cache-Control': 'no-cache' } }]);
  // The counters began anew with the restart: the one request shown above belongs to the first
  // run.
  expect(app.stats()).toMatchObject({ hits: 1, misses: 0, files: 1, bytes: 1_000, running: 0, queued: 0 });
});

test('an older picture is shown while the server is asked, and stays after "not modified"', async () => {
  const app = await startApp();
  const [file] = (await app.ask()).heard;
  await pass(16 * MINUTE);

  serverAnswers({ status: 304, headers: { 'Cache-Control': 'max-age=60' } });
  // The same file is heard twice: at once as the older picture, then as the final answer after the
  // 304.
  expect((await app.ask()).heard).toEqual([file, file]);
  expect(requests[1].headers).toEqual({ 'Cache-Control': 'no-cache', 'If-None-Match': '"1"' });
  await pass(MINUTE - 1); // the new freshness counts from the confirmation
  await app.ask();
  expect(requests).toHaveLength(2);

  // At exactly 60 seconds the picture is no longer fresh, so the next ask reaches the server.
  await pass(1);
  serverAnswers({ status: 304 });
  await app.ask();
  await pass(MINUTE - 1); // without caching headers the freshness stays as it was
  await app.ask();
  expect(requests).toHaveLength(3);
  expect(app.stats()).toMatchObject({ downloads: 1, notModified: 2, failures: 0 });
});

test('a changed picture takes the place of the old file', async () => {
  const app = await startApp();
  const [old] = (await app.ask()).heard;
  await pass(16 * MINUTE);
  serverAnswers({ bytes: 1_500 });
  const { heard } = await app.ask();
  expect(heard).toEqual([old, expect.not.stringContaining(String(old))]);
  // The old file must be gone as soon as the new one is reported.
  expect(await app.files()).toEqual(['index.json', heard[1]]);
});

test('without a connection an older picture stays, unless the server forbade that', async () => {
  const app = await startApp();
  const [file] = (await app.ask()).heard;
  // The bike was stored without caching headers and may be shown when old; the car's
  // `must-revalidate` rules that out.
  serverAnswers({ headers: { 'Cache-Control': 'max-age=60, must-revalidate' } });
  await app.ask(url('car'));
  await pass(16 * MINUTE);

  serverAnswers('lost');
  expect((await app.ask()).heard).toEqual([file, file]);
  expect((await app.ask(url('car'))).heard).toEqual([null]);
  expect((await app.ask()).heard).toEqual([file, file]); // no new request within a minute of the failure
  // Two first downloads and one failed attempt for each picture; the third ask for the bike adds
  // none.
  expect(requests).toHaveLength(4);

  await pass(7 * DAY); // the server has not confirmed the picture for a week
  expect((await app.ask()).heard).toEqual([null]);
  expect(await app.files()).not.toContain(file);
});

test.each<[string, Answer]>([
  ['is no picture', { headers: { 'Content-Type': 'text/html' } }],
  ['has an unknown type', { headers: { 'Content-Type': 'image/jpg' } }],
  ['announces too much', { headers: { 'Content-Length': '2097153' } }],
  ['is too large', { bytes: 2_097_153 }],
  ['is empty', { bytes: 0 }],
  ['is missing', { status: 404 }],
  ['is "not modified", though nothing is kept', { status: 304 }],
  ['comes from another address', { url: 'https://elsewhere.example/bike.png' }],
  ['may not be kept', { headers: { 'Cache-Control': 'no-store' } }],
  ['never arrives', 'lost'],
])('an answer that %s is not kept, and the address is not requested again for a minute', async (_, answer) => {
  const app = await startApp();
  serverAnswers(answer);
  expect((await app.ask()).heard).toEqual([null]);
  expect((await app.files()).filter((name) => name !== 'index.json')).toEqual([]);

  // The type is compared without regard to case or parameters, and 2,097,152 bytes (2 × 1024 ×
  // 1024) is the largest size accepted; the table above has one byte more.
  serverAnswers({ headers: { 'Content-Type': 'image/PNG; charset=binary' }, bytes: 2_097_152 });
  await pass(MINUTE - 1);
  expect((await app.ask()).heard).toEqual([null]);
  expect(requests).toHaveLength(1);
  await pass(1);
  expect((await app.ask()).heard).toEqual([expect.stringContaining('.img')]);
});

test('a picture of too many pixels is not kept', async () => {
  const app = await startApp();
  // The limit lies at 4,096 × 4,096 = 16,777,216 pixels, which is still accepted; one more column
  // is refused.
  app.testDevice.set('pictureSize', { width: 4_097, height: 4_096 });
  expect((await app.ask()).heard).toEqual([null]);
  app.testDevice.set('pictureSize', { width: 4_096, height: 4_096 });
  expect((await app.ask(url('car'))).heard).toEqual([expect.stringContaining('.img')]);
  expect(await app.files()).toHaveLength(2);
});

test('a picture that may no longer be kept is dropped', async () => {
  const app = await startApp();
  await app.ask();
  await pass(16 * MINUTE);
  serverAnswers({ headers: { 'Cache-Control': 'private' } });
  // The old file is reported before the server's answer is known, and the null then withdraws it.
  expect((await app.ask()).heard).toEqual([expect.any(String), null]);
  expect(await app.files()).toEqual(['index.json']);
});

/**
 * A higher index means a longer time since the last use, so the last entry of a list is the first
 * to be deleted.
 */
const keptEntry = (index: number, change: object = {}): PublicImageCacheEntry => ({
  url: url(`kept-${index}`),
  file: `${'a'.repeat(64)}-1-${index}.img`,
  bytes: 4,
  validatedAt: startedAt - MINUTE,
  usedAt: startedAt - index,
  freshMs: 15 * MINUTE,
  staleAllowed: true,
  ...change,
});
/**
 * Each file holds four characters whatever its entry says, so large sizes can be tested without
 * large files.
 */
const keptFiles = (entries: PublicImageCacheEntry[]) =>
  Object.fromEntries([['index.json', JSON.stringify(entries)], ...entries.map(({ file }) => [file, 'data'])]);

test.each([
  ['128 pictures', 128, 4],
  ['64 MB', 32, 2 * 1024 * 1024],
])('beyond %s the least recently used picture is deleted', async (_, count, bytes) => {
  // Both rows fill the cache exactly: 128 files, or 32 × 2 MB = 64 MB. The bike goes over the
  // limit, one entry leaves, and the number of files is the same as before.
  const entries = Array.from({ length: count }, (__, index) => keptEntry(index, { bytes }));
  const app = await startApp(keptFiles(entries));
  await app.ask();
  const left = await app.files();
  expect(left).not.toContain(entries[count - 1].file);
  expect(left).toContain(entries[count - 2].file);
  expect(app.stats().files).toBe(count);
});

test('with a damaged index pictures still load, and files without a valid entry are deleted', async () => {
  // One more than the 128 allowed. The whole index is then given up, not just the surplus entry:
  // only the index and the new picture are left.
  const tooMany = Array.from({ length: 129 }, (_, index) => keptEntry(index));
  const damagedFiles = [
    { 'index.json': '[{"url":', 'old.img': 'data', 'half.img.part': 'da' },
    { 'index.json': `[]${' '.repeat(262_144)}`, 'old.img': 'data' },
    keptFiles(tooMany),
  ];
  for (const files of damagedFiles) {
    const app = await startApp(files);
    expect((await app.ask()).heard).toEqual([expect.stringContaining('.img')]);
    expect(await app.files()).toHaveLength(2);
  }

  // Only the first entry is valid. Each of the others breaks one rule, some by the smallest step:
  // one byte too many, a confirmation one millisecond in the future, an ETag of 257 characters.
  // `JSON.stringify` leaves out the undefined flag, so the last entry lacks it.
  const entries = [
    keptEntry(0),
    keptEntry(1, { file: 'old.img' }),
    keptEntry(2, { url: 'https://elsewhere.example/uploads/ui-media/a.png' }),
    keptEntry(3, { bytes: 2_097_153 }),
    keptEntry(4, { validatedAt: startedAt + 1 }),
    keptEntry(5, { freshMs: '900000' }),
    keptEntry(6, { etag: 'x'.repeat(257) }),
    keptEntry(7, { staleAllowed: undefined }),
  ];
  const app = await startApp(keptFiles(entries));
  expect((await app.ask(entries[0].url)).heard).toEqual([entries[0].file]);
  expect(await app.files()).toEqual(['index.json', entries[0].file]);
});

test('a file that is missing or cannot be shown is downloaded again', async () => {
  const app = await startApp();
  const [file] = (await app.ask()).heard;
  // Deleted behind the index's back: the entry is still fresh, yet the picture has to be requested
  // again.
  await app.remove(String(file));
  const [second] = (await app.ask()).heard;
  expect(second).not.toBe(file);

  await app.invalidatePublicImage(BIKE);
  expect(await app.files()).toEqual(['index.json']);
  expect(JSON.parse(await app.read('index.json'))).toEqual([]);
  await app.ask();
  // The first download, one after the file went missing and one after the invalidation.
  expect(requests).toHaveLength(3);
});

test('requests for the same picture share one download, which ends when nobody waits for it any more', async () => {
  const app = await startApp();
  serverAnswers('silent');
  const first = await app.ask();
  const second = await app.ask();
  first.leave();
  // The second asker joined the running job, so there is one miss, and the download goes on after
  // the first has left.
  expect(app.stats()).toMatchObject({ running: 1, misses: 1 });
  second.leave();
  await settle();
  expect(app.stats()).toMatchObject({ running: 0, failures: 0 });

  serverAnswers({});
  const together = await Promise.all([app.ask(), app.ask()]);
  expect(together[0].heard).toEqual([expect.any(String)]);
  expect(together[1].heard).toEqual(together[0].heard);
  expect([first.heard, second.heard]).toEqual([[], []]);
  // The abandoned download and the one that both later askers share.
  expect(requests).toHaveLength(2);
});

test('two pictures load at a time, twelve wait, and the rest is loaded without the cache', async () => {
  const app = await startApp();
  serverAnswers('silent');
  const askers = [];
  for (let index = 0; index < 15; index++) askers.push(await app.ask(url(`car-${index}`)));
  expect(app.stats()).toMatchObject({ running: 2, queued: 12 });
  // Two running and twelve waiting make 14 without an answer; the fifteenth gets its null at once.
  expect(askers.map(({ heard }) => heard.length)).toEqual([...Array(14).fill(0), 1]);

  serverAnswers({});
  askers[0].leave(); // one of the waiting pictures takes its place
  await settle();
  // The second picture still hangs on its silent request. The twelve waiting ones pass through the
  // freed place one after the other, and the last asker keeps its earlier null.
  expect(askers.map(({ heard }) => heard.length)).toEqual([0, 0, ...Array(13).fill(1)]);
});

test('in the background nothing is loaded, kept or reported; after the return it starts again', async () => {
  const app = await startApp();
  serverAnswers('silent');
  const left = await app.ask();
  app.testDevice.set('appState', 'background');
  await settle();
  // In the background the cache refuses a new request with null, whereas listeners that were
  // already waiting are dropped without a call.
  expect((await app.ask()).heard).toEqual([null]);
  expect(app.stats()).toMatchObject({ running: 0, queued: 0, failures: 0 });

  app.testDevice.set('appState', 'active');
  serverAnswers({});
  expect((await app.ask()).heard).toEqual([expect.any(String)]);
  expect(left.heard).toEqual([]);
});

test('a download ends after 12 seconds, and the next request tries again at once', async () => {
  const app = await startApp();
  serverAnswers('silent');
  const { heard } = await app.ask();
  await pass(12 * SECOND);
  // The timeout aborts the job, and an aborted job calls no listener. It does not count as a
  // failure either, so the pause of one minute does not apply to the next request.
  expect(heard).toEqual([]);
  expect(app.stats()).toMatchObject({ running: 0, failures: 0 });
  serverAnswers({});
  expect((await app.ask()).heard).toEqual([expect.any(String)]);
});
