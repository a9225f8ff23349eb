import { cacheFolder, deleteFile, fileInfo, listFolder } from './files';

// The packages leave every photo in the phone's cache, and identity papers are among them.
const TAKEN = `${cacheFolder}ImagePicker/`;
const REENCODED = `${cacheFolder}ImageManipulator/`;

export const deleteTakenPhotos = (): Promise<void> => deleteFile(TAKEN);
export const deleteReencodedPhotos = (): Promise<void> => deleteFile(REENCODED);

let earlierOnes: Promise<void> | undefined;

/** Nobody sends the photos of an earlier run any more. They go once, before this run has any. Never fails. */
export function deleteEarlierPhotos(): Promise<void> {
  earlierOnes ??= deleteReencodedPhotos().catch(() => undefined);
  return earlierOnes;
}

/** The one photo that waits to be used; null when there is none, or nobody can tell which it is. */
export async function onlyTakenPhoto(): Promise<string | null> {
  const names = await listFolder(TAKEN).catch(() => []);
  const uri = names.length === 1 ? TAKEN + names[0] : null;
  return uri && (await fileInfo(uri)).size ? uri : null; // the camera finds an empty file, and may leave it so
}
