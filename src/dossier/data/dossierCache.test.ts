/*
 * Runs the dossier cache on the files and a scripted download of the test platform, and checks
 * what remains in memory and on disk after stores, restarts and clearings. The tests get their app
 * from startApp, which loads fresh modules and returns the functions of the cache with helpers
 * bound to one account. A restart hands the files over as text, so only what was written survives
 * it. Modules that a test imports later belong to the app started last, so the order of starts and
 * imports matters.
 */
import { expect, jest, test } from '@jest/globals';
import { API_BASE_URL } from '@/core/config/constants';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { aDossier, aField } from '../fields/testDossier';

const USER = 'driver-1';
/**
 * Both paths have the beginning that keepsPhoto asks for. Any other path, such as
 * /uploads/documents/new.jpg, is not downloaded and stays as the server sent it.
 */
const FRONT = '/drivers/me/onboarding/documents/front.jpg';
const BACK = '/drivers/me/onboarding/documents/back.jpg';

const dossierWith = (revision: number, ...imageUrls: string[]) =>
  aDossier([aField('fullName'), aField('document:cccdFront', { imageUrls })], { revision });

/** Starts the app with the files that an earlier run has left. */
async function startApp(files: Record<string, string> = {}) {
  // The cache holds its entries, downloads and count of clearings in module variables, so a new
  // run needs new modules. The imports must come after this line, or they would return those of
  // the former run.
  jest.resetModules();
  const [cache, disk, { testDevice }] = await Promise.all([
    import('./dossierCache'),
    import('@/platform/files'),
    import('@/platform/testDevice'),
  ]);
  for (const [file, text] of Object.entries(files)) {
    await disk.makeFolder(file.slice(0, file.lastIndexOf('/')));
    await disk.writeText(file, text);
  }
  const downloads: { url: string; headers?: Record<string, string> }[] = [];
  testDevice.set('download', async (url, { headers }) => {
    downloads.push({ url, headers });
    return new Response('photo', { status: url.endsWith('refused.jpg') ? 403 : 200 });
  });

  const allFiles = async (folder = `${disk.cacheFolder}`): Promise<string[]> => {
    const found = await Promise.all(
      (await disk.listFolder(folder)).map(async (name) => {
        const path = `${folder.replace(/\/$/, '')}/${name}`;
        return (await disk.fileInfo(path)).isFolder ? allFiles(path) : [path];
      }),
    );
    return found.flat();
  };
  // Field 1 is the document of dossierWith. Field 0 is the name, which has no photos.
  const photos = () => cache.peekDriverOnboardingCache(USER)?.view?.fields[1].imageUrls;
  return {
    ...cache,
    testDevice,
    downloads,
    photos,
    allFiles,
    store: (view: DriverOnboardingView | null, isCurrent = () => true) =>
      cache.storeDriverOnboardingCache(USER, 'token-1', view, isCurrent),
    async kept(userId = USER) {
      await cache.readDriverOnboardingCache(userId);
      return cache.peekDriverOnboardingCache(userId);
    },
    // `change` also gets the text of each stored photo, not only that of profile.json.
    async restart(change = (text: string) => text) {
      const kept = await Promise.all(
        (await allFiles()).map(async (file) => [file, change(await disk.readText(file))] as const),
      );
      return startApp(Object.fromEntries(kept));
    },
  };
}

test('a dossier and its photos are there after a restart, and gone after a sign-out', async () => {
  const first = await startApp();
  const name = () => first.peekDriverOnboardingCache(USER)?.view?.fields[0];
  const heard = jest.fn();
  first.subscribeDriverOnboardingCache(USER, heard);
  // Two of these three paths are downloaded. The refused one gives no file but still notifies, so
  // the listener hears 1 + 2 = 3 calls.
  const stored = first.store(dossierWith(7, FRONT, '/uploads/documents/new.jpg', `${FRONT}.refused.jpg`));
  // The store is not awaited yet. It puts the dossier into memory before its first await, so it
  // can be peeked here.
  const fieldBefore = name();
  expect(first.photos()?.[0]).toBe(FRONT); // before the photos are downloaded
  await stored;
  expect(name()).toBe(fieldBefore); // a photo that arrives changes no other field
  expect(heard).toHaveBeenCalledTimes(3); // the dossier, and each download
  expect(first.photos()).toEqual([
    expect.stringMatching(/^memory:.*\.jpg$/),
    '/uploads/documents/new.jpg',
    `${FRONT}.refused.jpg`,
  ]);
  expect(first.downloads[0]).toEqual({ url: API_BASE_URL + FRONT, headers: { Authorization: 'Bearer token-1' } });

  const second = await first.restart();
  expect(second.peekDriverOnboardingCache(USER)).toBeNull();
  expect(await second.kept()).toEqual(first.peekDriverOnboardingCache(USER));
  expect(await second.kept('driver-2')).toBeNull();

  const third = await second.restart(); // signs out before anything was shown
  // Imported after the restart, so that the clearer acts on the cache of `third` and not on that
  // of an earlier app.
  const { appInfo } = await import('@/platform/appInfo');
  const { clearAllMemoryReadCaches } = await import('@/core/api/memoryReadCache');
  const { registerDossierClearer } = await import('../dossierHooks');
  appInfo.applicationId = 'com.kivra.driver';
  registerDossierClearer();
  clearAllMemoryReadCaches();
  // Clearing returns before the files are deleted, so the queued deletion gets time to run.
  await new Promise(setImmediate);
  expect([await third.kept(), await third.allFiles()]).toEqual([null, []]);
});

test('an older dossier never replaces a newer one, but another application and "no dossier" do', async () => {
  const app = await startApp();
  const revision = () => app.peekDriverOnboardingCache(USER)?.view?.revision;
  await app.store(dossierWith(7, FRONT, BACK));
  await app.store(dossierWith(5));
  expect(revision()).toBe(7);
  // These are profile.json and two photos. Revision 5 lists no photos, but it is turned away
  // before it could remove any.
  expect(await app.allFiles()).toHaveLength(3);

  await app.store(dossierWith(8, BACK));
  expect([revision(), app.downloads.length]).toEqual([8, 2]); // its photo was stored already
  // Revision 8 no longer lists the front, so its file is deleted. The back and profile.json
  // remain.
  expect(await app.allFiles()).toHaveLength(2);
  await app.store({ ...dossierWith(3), applicationId: 'application-2' });
  expect(revision()).toBe(3);
  await app.store(null);
  // A null view means that the driver is known to have no dossier, while a plain null means that
  // nothing is known. The former is stored too, hence one file.
  expect(app.peekDriverOnboardingCache(USER)).toEqual({ view: null });
  expect(await app.allFiles()).toHaveLength(1);
  await app.store(dossierWith(9), () => false); // the account has changed
  expect(revision()).toBeUndefined();
});

test('a sign-out during a download leaves no photo behind', async () => {
  const app = await startApp();
  let answer = (_photo: Response) => {};
  // Resolves once the download has begun, so that the clearing falls between request and answer.
  const begun = new Promise<void>((begins) => {
    app.testDevice.set('download', () => {
      begins();
      return new Promise((resolve) => {
        answer = resolve;
      });
    });
  });
  const stored = app.store(dossierWith(7, FRONT));
  await begun;
  app.clearDriverOnboardingCache();
  // The status is 200, so it is the check for a clearing that discards this photo.
  answer(new Response('photo'));
  await stored;
  expect([app.peekDriverOnboardingCache(USER), await app.allFiles()]).toEqual([null, []]);
});

// The first damage cuts off the opening brace, so parsing throws. The second gives version 1 where
// the cache accepts only 2.
test.each<[string, (text: string) => string]>([
  ['it is broken', (text) => text.slice(1)],
  ['it has another layout', (text) => text.replace('"version":2', '"version":1')],
  ['a field cannot be sent back', (text) => text.replace('"fingerprint":"fullName@1"', '"fingerprint":null')],
])('a stored dossier is not used if %s', async (_case, damage) => {
  const app = await startApp();
  await app.store(dossierWith(7));
  // The undamaged restart shows that the null below comes from the damage.
  expect(await (await app.restart()).kept()).not.toBeNull();
  expect(await (await app.restart(damage)).kept()).toBeNull();
});

test('a stored list of photos cannot lead to files outside the cache', async () => {
  const app = await startApp();
  await app.store(dossierWith(7, FRONT, BACK));
  const astray = await app.restart((text) =>
    text.replace(/"images":\{"([^"]+)":"([^"]+)"/, '"images":{"$1":"memory:/documents/secret"'),
  );
  await astray.kept();
  // The entry that points outside the account's folder is dropped, so the front falls back to its
  // server path while the back keeps its file.
  expect(astray.photos()).toEqual([FRONT, expect.stringMatching(/^memory:\/cache/)]);
});
