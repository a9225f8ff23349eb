import { cacheFolder, deleteFile, fileInfo, listFolder, readText, writeText } from './files';

// The packages leave each photo in the phone's cache, even those of identity papers.
const TAKEN = `${cacheFolder}ImagePicker/`;
const REENCODED = `${cacheFolder}ImageManipulator/`;
/** This file names the photos that must be kept for later runs, and until when. */
const NEEDED = `${cacheFolder}needed-photos.json`;

export const deleteTakenPhotos = (): Promise<void> => deleteFile(TAKEN);
export const deleteReencodedPhotos = (): Promise<void> => deleteFile(REENCODED);

let earlierOnes: Promise<void> | undefined;

/** Deletes the photos of earlier runs that are no longer needed, once, before this run has any photos. Never fails. */
export function deleteEarlierPhotos(): Promise<void> {
  earlierOnes ??= deleteUnneededPhotos().catch(() => undefined);
  return earlierOnes;
}

async function deleteUnneededPhotos(): Promise<void> {
  const needed = await neededPhotos();
  if (!needed.length) return deleteReencodedPhotos();
  const photos = (await listFolder(REENCODED)).map((name) => REENCODED + name);
  await Promise.all(photos.filter((photo) => !needed.includes(photo)).map(deleteFile));
}

/** `deleteEarlierPhotos` keeps these photos until the given time. They replace those of earlier calls. */
export async function needPhotos(photos: string[], until: number): Promise<void> {
  await deleteEarlierPhotos(); // Must run first, because it reads the file that is changed below.
  await (photos.length ? writeText(NEEDED, JSON.stringify({ photos, until })) : deleteFile(NEEDED));
}

async function neededPhotos(): Promise<string[]> {
  try {
    const { photos, until } = JSON.parse(await readText(NEEDED));
    return Date.now() < until ? photos : [];
  } catch {
    return []; // No photo is named.
  }
}

/** Whether a text is the address of a photo on this phone. */
export const isPhotoFile = (text: unknown): text is string =>
  typeof text === 'string' && /^(file|blob|memory):/.test(text);

/** The photo that the camera has left, if there is exactly one. */
export async function onlyTakenPhoto(): Promise<string | null> {
  const names = await listFolder(TAKEN).catch(() => []);
  const uri = names.length === 1 ? TAKEN + names[0] : null;
  // The package creates an empty file for the camera, which stays empty if no photo is taken.
  return uri && (await fileInfo(uri)).size ? uri : null;
}
