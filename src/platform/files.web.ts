import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { Asset } from 'expo-asset';
import type { FileInfo } from './files';
import {
  addMemoryFolder,
  isMemoryFolder,
  MEMORY_CACHE,
  MEMORY_DOCUMENTS,
  memoryFile,
  memoryFolderContent,
  putMemoryFile,
  removeFromMemory,
} from './memoryFiles';
import { failOrHang, testSetting } from './testDevice';

/** Files live in memory: a reload of the page empties them. */
export const cacheFolder: string | null = MEMORY_CACHE;
export const documentsFolder: string | null = MEMORY_DOCUMENTS;
export const canShowFiles: boolean = false;

/** The content behind an address of these folders, of the browser (`blob:`) or of the page. */
export async function readBlob(uri: string): Promise<Blob> {
  const own = memoryFile(uri);
  if (own) return own;
  if (uri.startsWith('memory:')) throw new Error('The file does not exist.');
  const response = await fetch(uri);
  if (!response.ok) throw new Error(`The file was not read (${response.status}).`);
  return response.blob();
}

export async function fileInfo(uri: string, options: { md5?: boolean } = {}): Promise<FileInfo> {
  if (isMemoryFolder(uri)) return { exists: true, isFolder: true };
  const content = await readBlob(uri).catch(() => null);
  if (!content) return { exists: false, isFolder: false };
  const info: FileInfo = { exists: true, isFolder: false, size: content.size };
  if (options.md5) info.md5 = bytesToHex(md5(new Uint8Array(await content.arrayBuffer())));
  return info;
}

export async function makeFolder(uri: string): Promise<void> {
  addMemoryFolder(uri);
}

export async function listFolder(uri: string): Promise<string[]> {
  return memoryFolderContent(uri);
}

export async function readText(uri: string): Promise<string> {
  return (await readBlob(uri)).text();
}

export function writeText(uri: string, text: string): Promise<void> {
  return write(uri, new Blob([text]));
}

export function writeBase64(uri: string, data: string): Promise<void> {
  return write(uri, new Blob([Uint8Array.from(atob(data), (sign) => sign.charCodeAt(0))]));
}

async function write(uri: string, content: Blob): Promise<void> {
  await failOrHang(testSetting('fileWrites'));
  putMemoryFile(uri, content);
}

export async function moveFile(from: string, to: string): Promise<void> {
  await copyFile(from, to);
  if (from !== to) await deleteFile(from);
}

export async function copyFile(from: string, to: string): Promise<void> {
  await write(to, await readBlob(from));
}

export async function deleteFile(uri: string): Promise<void> {
  if (uri.startsWith('blob:')) URL.revokeObjectURL(uri);
  else removeFromMemory(uri);
}

export async function downloadFile(url: string, to: string, headers?: Record<string, string>): Promise<number> {
  const response = await fetch(url, { headers });
  if (response.status === 200) await write(to, await response.blob());
  else await deleteFile(to);
  return response.status;
}

export async function bundledFile(asset: number): Promise<string> {
  return new URL(Asset.fromModule(asset).uri, window.location.href).href;
}
