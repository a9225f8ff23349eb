import { cacheFolder, deleteFile, fileInfo, listFolder, readText, writeText } from './files';

// The packages leave every photo in the phone's cache, and identity papers are among them.
const TAKEN = `${cacheFolder}ImagePicker/`;
const REENCODED = `${cacheFolder}ImageManipulator/`;
/** Which of them outlive this run, and until when. */
const NEEDED = `${cacheFolder}needed-photos.json`;

export const deleteTakenPhotos = (): Promise<void> => deleteFile(TAKEN);
export const deleteReencodedPhotos = (): Promise<void> => deleteFile(REENCODED);

let earlierOnes: Promise<void> | undefined;

/** The photos of an earlier run that nobody needs any more. They go once, before this run has any. Never fails. */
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

/** Saves these photos from `deleteEarlierPhotos` in the runs until then, in place of those named before. */
export async function needPhotos(photos: string[], until: number): Promise<void> {
  await deleteEarlierPhotos(); // it goes by what was named before
  await (photos.length ? writeText(NEEDED, JSON.stringify({ photos, until })) : deleteFile(NEEDED));
}

async function neededPhotos(): Promise<string[]> {
  try {
    const { photos, until } = JSON.parse(await readText(NEEDED));
    return Date.now() < until ? photos : [];
  } catch {
    return []; // none were named
  }
}

/** Whether a text is the address of a photo on this phone. */
export const isPhotoFile = (text: unknown): text is string =>
  typeof text === 'string' && /^(file|blob|memory):/.test(text);

/** The one photo that waits to be used; null when there is none, or nobody can tell which it is. */
export async function onlyTakenPhoto(): Promise<string | null> {
  const names = await listFolder(TAKEN).catch(() => []);
  const uri = names.length === 1 ? TAKEN + names[0] : null;
  return uri && (await fileInfo(uri)).size ? uri : null; // the camera finds an empty file, and may leave it so
}
