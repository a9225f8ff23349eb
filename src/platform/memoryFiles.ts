/** Files and folders in memory, for browsers and unit tests. Folder addresses end without a slash in here. */
const files = new Map<string, Blob>();
const folders = new Set<string>();

export const MEMORY_CACHE = 'memory:/cache/';
export const MEMORY_DOCUMENTS = 'memory:/documents/';

export function emptyMemoryFiles(): void {
  files.clear();
  folders.clear();
  for (const root of [MEMORY_CACHE, MEMORY_DOCUMENTS]) folders.add(withoutSlash(root));
}
emptyMemoryFiles();

export const memoryFile = (uri: string): Blob | undefined => files.get(uri);
export const isMemoryFolder = (uri: string): boolean => folders.has(withoutSlash(uri));

/** Like the phone: the folder must exist before. */
export function putMemoryFile(uri: string, content: Blob): void {
  if (!isMemoryFolder(parentOf(uri))) throw new Error('The folder does not exist.');
  files.set(uri, content);
}

export function addMemoryFolder(uri: string): void {
  const folder = withoutSlash(uri);
  if (!folder.startsWith('memory:/')) throw new Error('Not a folder of the app.');
  if (!folders.has(folder)) addMemoryFolder(parentOf(folder));
  folders.add(folder);
}

export function memoryFolderContent(uri: string): string[] {
  if (!isMemoryFolder(uri)) throw new Error('The folder does not exist.');
  const folder = withoutSlash(uri);
  return [...folders, ...files.keys()]
    .filter((entry) => parentOf(entry) === folder)
    .map((entry) => entry.slice(folder.length + 1));
}

export function removeFromMemory(uri: string): void {
  const gone = withoutSlash(uri);
  for (const entry of [...files.keys(), ...folders]) {
    if (entry !== gone && !entry.startsWith(`${gone}/`)) continue;
    files.delete(entry);
    folders.delete(entry);
  }
}

const withoutSlash = (uri: string) => uri.replace(/\/+$/, '');
const parentOf = (uri: string) => withoutSlash(uri).replace(/\/[^/]*$/, '');
