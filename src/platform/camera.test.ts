/*
 * Simulates an app that ends while the camera is open. Each start loads the camera module anew,
 * while the files in memory stay, so the second start must find the photo through them alone.
 */
import { expect, jest, test } from '@jest/globals';
import * as memoryFiles from './memoryFiles';

/**
 * Jest moves `jest.mock` above the other code and lets its factory use outer variables only if
 * their names begin with `mock`.
 */
const mockOpenCamera = jest.fn<() => Promise<object>>();
jest.mock('expo-image-picker', () => ({
  launchCameraAsync: () => mockOpenCamera(),
  getPendingResultAsync: async () => null,
}));
jest.mock('./pictures', () => ({ pictureSize: async () => ({ width: 4_000, height: 3_000 }) }));

const FOLDER = `${memoryFiles.cacheFolder}ImagePicker/`;

/** Starts the app anew. It finds the files of earlier runs. */
function startApp(): typeof import('./camera') {
  let camera = {} as typeof import('./camera');
  // Gives each start its own module state. `doMock` hands in the shared files, which would
  // otherwise be loaded anew and empty.
  jest.isolateModules(() => {
    jest.doMock('./memoryFiles', () => memoryFiles);
    camera = require('./camera.ts');
  });
  return camera;
}

test('a photo is found if the phone has ended the app behind the camera, but never another photo', async () => {
  await memoryFiles.makeFolder(FOLDER);
  // Lies there before the camera opens, so it must not be taken for the new photo.
  await memoryFiles.writeText(`${FOLDER}identity-card.jpg`, 'of an earlier day');
  mockOpenCamera.mockImplementation(async () => {
    await memoryFiles.makeFolder(FOLDER);
    await memoryFiles.writeText(`${FOLDER}parcel.jpg`, 'just taken');
    return new Promise(() => {}); // The phone ends the app here.
  });
  const ended = startApp();
  // Not awaited, because this promise never settles.
  void ended.takePhoto();
  await new Promise((resolve) => setTimeout(resolve, 10));
  // This app is still running, so it gets the photo from `takePhoto`.
  expect(await ended.photoTakenBefore()).toBeNull();

  const { photoTakenBefore } = startApp();
  expect(await photoTakenBefore()).toEqual({ uri: `${FOLDER}parcel.jpg`, width: 4_000, height: 3_000 });
  // The photo was handed out once, so a newer file must not be reported in its place.
  await memoryFiles.writeText(`${FOLDER}picked-since.jpg`, 'from the library');
  expect(await photoTakenBefore()).toBeNull();
  // A missing folder must give null too, not an error.
  await memoryFiles.deleteFile(FOLDER);
  expect(await photoTakenBefore()).toBeNull();
});
