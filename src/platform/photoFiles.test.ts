/*
 * Checks which re-encoded photos survive from one run of the app to the next. `startApp` loads
 * `photoFiles` anew, so its deletion, which happens once per run, can happen again, while the
 * files written by `take` stay in the one `memoryFiles` that the runs share.
 */
import { expect, jest, test } from '@jest/globals';
import * as memoryFiles from './memoryFiles';

const { cacheFolder, listFolder, makeFolder, writeText } = memoryFiles;
const FOLDER = `${cacheFolder}ImageManipulator/`;

/** Starts the app anew. It finds the files of earlier runs. */
function startApp(): typeof import('./photoFiles') {
  let photoFiles = {} as typeof import('./photoFiles');
  jest.isolateModules(() => {
    jest.doMock('./memoryFiles', () => memoryFiles);
    photoFiles = require('./photoFiles.ts');
  });
  return photoFiles;
}

async function take(name: string) {
  await makeFolder(FOLDER);
  await writeText(FOLDER + name, 'a photo');
  return FOLDER + name;
}

/**
 * Listing fails if the folder itself has been deleted, which counts as no photos.
 */
const photos = () => listFolder(FOLDER).catch(() => []);

test('the photos of an earlier run are deleted once, and never those of this run', async () => {
  await take('identity-card.jpg');
  const { deleteEarlierPhotos } = startApp();
  await deleteEarlierPhotos();
  expect(await photos()).toEqual([]);

  await take('own.jpg');
  // Returns the promise of the first call, so nothing is deleted again and `own.jpg` stays.
  await deleteEarlierPhotos();
  expect(await photos()).toEqual(['own.jpg']);
});

test('photos that are still needed are kept for later runs, until their time is over', async () => {
  const ended = startApp();
  await ended.deleteEarlierPhotos();
  const needed = await take('needed.jpg');
  await take('other.jpg');
  await ended.needPhotos([needed], Date.now() + 60_000);

  const next = startApp();
  // The deletion inside reads the saved list before this call drops it, so `other.jpg` goes and
  // `needed.jpg` stays.
  await next.needPhotos([], 0); // The form has read the photos again, and no longer needs them kept.
  expect(await photos()).toEqual(['needed.jpg']);

  await next.needPhotos([needed], Date.now() - 1);
  await startApp().deleteEarlierPhotos();
  expect(await photos()).toEqual([]);
});
