import { Asset } from 'expo-asset';
// Uses the package's older functions: the newer ones delete the target before a move, these replace it in one step.
import * as FileSystem from 'expo-file-system/legacy';

export const cacheFolder: string | null = FileSystem.cacheDirectory;
export const documentsFolder: string | null = FileSystem.documentDirectory;

/** Whether `<Image>` can show files in these folders. */
export const canShowFiles: boolean = true;

export interface FileInfo {
  exists: boolean;
  isFolder: boolean;
  size?: number;
  md5?: string;
}

export async function fileInfo(uri: string, options: { md5?: boolean } = {}): Promise<FileInfo> {
  const info = await FileSystem.getInfoAsync(uri, options);
  if (!info.exists) return { exists: false, isFolder: false };
  return { exists: true, isFolder: info.isDirectory, size: info.size, ...(info.md5 ? { md5: info.md5 } : {}) };
}

/** Creates the folder and its parents. An existing folder stays as it is. */
export function makeFolder(uri: string): Promise<void> {
  return FileSystem.makeDirectoryAsync(uri, { intermediates: true });
}

export function listFolder(uri: string): Promise<string[]> {
  return FileSystem.readDirectoryAsync(uri);
}

export function readText(uri: string): Promise<string> {
  return FileSystem.readAsStringAsync(uri);
}

export function writeText(uri: string, text: string): Promise<void> {
  return writeWhole(uri, text, 'utf8');
}

export function writeBase64(uri: string, data: string): Promise<void> {
  return writeWhole(uri, data, 'base64');
}

let writes = 0;

/** Writes the file under another name and then renames it, so that nobody ever reads an incomplete file. */
async function writeWhole(uri: string, content: string, encoding: 'utf8' | 'base64'): Promise<void> {
  const unfinished = `${uri}.${++writes}.part`;
  try {
    await FileSystem.writeAsStringAsync(unfinished, content, { encoding });
    await moveFile(unfinished, uri);
  } catch (error) {
    await deleteFile(unfinished).catch(() => undefined); // If this fails, too, the first error is the useful one.
    throw error;
  }
}

/** Replaces an existing target in one step. */
export function moveFile(from: string, to: string): Promise<void> {
  return FileSystem.moveAsync({ from, to });
}

export function copyFile(from: string, to: string): Promise<void> {
  return FileSystem.copyAsync({ from, to });
}

/** Also deletes folders with their content. Does not fail if the file is missing. */
export function deleteFile(uri: string): Promise<void> {
  return FileSystem.deleteAsync(uri, { idempotent: true });
}

/** Returns the HTTP status. The file exists afterwards only if that is 200. Its folder must exist before. */
export async function downloadFile(url: string, to: string, headers?: Record<string, string>): Promise<number> {
  try {
    const { status } = await FileSystem.downloadAsync(url, to, { headers });
    if (status !== 200) await deleteFile(to); // The phone writes the body of a refusal, too.
    return status;
  } catch (error) {
    await deleteFile(to).catch(() => undefined);
    throw error;
  }
}

/** The local address of a picture or sound that comes with the app. */
export async function bundledFile(asset: number): Promise<string> {
  const { localUri } = await Asset.fromModule(asset).downloadAsync();
  if (!localUri) throw new Error('The bundled file is missing.');
  return localUri;
}
