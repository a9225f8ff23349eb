/*
 * Stores files as blobs and folders as plain names, both under their full URI. Reading goes
 * through `readBlob` and all storing through `write`, which demands that the parent folder exists.
 * Folder URIs are trimmed by `withoutSlash` before they are compared, so callers may write them
 * with or without a slash at the end.
 */
import { bytesToHex } from './bytes';
import type { FileInfo } from './files';
import { failOrHang, onTestReset, testSetting } from './testDevice';

// The files of browsers and unit tests. They are in memory, so a reload deletes them. Folders have no slash at the end.
const files = new Map<string, Blob>();
const folders = new Set<string>();

export const cacheFolder: string | null = 'memory:/cache/';
export const documentsFolder: string | null = 'memory:/documents/';

function emptyFiles() {
  files.clear();
  folders.clear();
  // Both roots must be there from the start: `makeFolder` cannot create them, as it needs an
  // existing folder somewhere above.
  folders.add('memory:/cache').add('memory:/documents');
}
emptyFiles();
onTestReset(emptyFiles);

/** The content of a file in these folders, or of an address of the browser (`blob:`) or the page. */
export async function readBlob(uri: string): Promise<Blob> {
  const own = files.get(uri);
  if (own) return own;
  if (uri.startsWith('memory:')) throw new Error('The file does not exist.');
  const response = await fetch(uri);
  if (!response.ok) throw new Error(`The file was not read (${response.status}).`);
  return response.blob();
}

export async function fileInfo(uri: string, options: { md5?: boolean } = {}): Promise<FileInfo> {
  if (folders.has(withoutSlash(uri))) return { exists: true, isFolder: true };
  // Any failed read counts as a missing file, also a failed request for an address outside these
  // folders.
  const content = await readBlob(uri).catch(() => null);
  if (!content) return { exists: false, isFolder: false };
  const info: FileInfo = { exists: true, isFolder: false, size: content.size };
  if (options.md5) {
    const { md5 } = await import('@noble/hashes/legacy.js');
    info.md5 = bytesToHex(md5(new Uint8Array(await content.arrayBuffer())));
  }
  return info;
}

export async function makeFolder(uri: string): Promise<void> {
  const folder = withoutSlash(uri);
  if (!folder.startsWith('memory:/')) throw new Error('Not a folder of the app.');
  // Climbs until it meets an existing folder: for `memory:/cache/a/b` it makes `memory:/cache/a`
  // first. If there is none, it arrives at `memory:`, which the check above rejects before
  // anything is added.
  if (!folders.has(folder)) await makeFolder(parentOf(folder));
  folders.add(folder);
}

export async function listFolder(uri: string): Promise<string[]> {
  const folder = withoutSlash(uri);
  if (!folders.has(folder)) throw new Error('The folder does not exist.');
  // Direct children only: `memory:/cache/a/b` has the parent `memory:/cache/a`, so it is not
  // listed in `memory:/cache`.
  const content = [...folders, ...files.keys()].filter((entry) => parentOf(entry) === folder);
  return content.map((entry) => entry.slice(folder.length + 1));
}

export async function readText(uri: string): Promise<string> {
  return (await readBlob(uri)).text();
}

export function writeText(uri: string, text: string): Promise<void> {
  return write(uri, new Blob([text]));
}

export function writeBase64(uri: string, data: string): Promise<void> {
  // `atob` returns one character per byte. As text, the blob would encode those above 127 in two
  // bytes.
  return write(uri, new Blob([Uint8Array.from(atob(data), (sign) => sign.charCodeAt(0))]));
}

/** As on phones, the folder must exist before. */
async function write(uri: string, content: Blob): Promise<void> {
  await failOrHang(testSetting('fileWrites'));
  if (!folders.has(parentOf(uri))) throw new Error('The folder does not exist.');
  files.set(uri, content);
}

export async function moveFile(from: string, to: string): Promise<void> {
  // If copying fails, the source stays. Folders cannot be moved, since `readBlob` finds only
  // files.
  await copyFile(from, to);
  // Moving a file onto itself must not delete it.
  if (from !== to) await deleteFile(from);
}

export async function copyFile(from: string, to: string): Promise<void> {
  await write(to, await readBlob(from));
}

export async function deleteFile(uri: string): Promise<void> {
  if (uri.startsWith('blob:')) return URL.revokeObjectURL(uri);
  const gone = withoutSlash(uri);
  for (const entry of [...files.keys(), ...folders]) {
    // A folder goes with all its content. The slash matters: deleting `memory:/cache/a` must spare
    // `memory:/cache/ab`. If nothing matches, nothing happens.
    if (entry !== gone && !entry.startsWith(`${gone}/`)) continue;
    files.delete(entry);
    folders.delete(entry);
  }
}

export async function downloadFile(url: string, to: string, headers?: Record<string, string>): Promise<number> {
  const response = await (testSetting('download') ?? fetch)(url, { headers });
  // Any other status also removes an older file at `to`, so it cannot pass for the new download.
  // Such a status does not throw; the caller must check it.
  if (response.status === 200) await write(to, await response.blob());
  else await deleteFile(to);
  return response.status;
}

const withoutSlash = (uri: string) => uri.replace(/\/+$/, '');
const parentOf = (uri: string) => withoutSlash(uri).replace(/\/[^/]*$/, '');
