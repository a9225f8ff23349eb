import { createSerialQueue } from '@/core/clock/serialQueue';
import {
  cacheFolder,
  canShowFiles,
  deleteFile,
  fileInfo,
  listFolder,
  makeFolder,
  readText,
  writeText,
} from '@/platform/files';
import { publicImageUrl } from './mediaSources';

/** One public picture kept on the phone. The index file lists these, in this order of fields. */
export interface PublicImageCacheEntry {
  url: string;
  file: string;
  bytes: number;
  /** When the server last confirmed the picture. */
  validatedAt: number;
  usedAt: number;
  freshMs: number;
  staleAllowed: boolean;
  etag?: string;
  modified?: string;
}

export const MAX_IMAGE_BYTES = 2 * 1024 * 1024;
export const MAX_FRESH_MS = 15 * 60_000;
const MAX_UNCONFIRMED_MS = 7 * 24 * 3_600_000;
const MAX_ENTRIES = 128;
const MAX_TOTAL_BYTES = 64 * 1024 * 1024;
const MAX_INDEX_BYTES = 256 * 1024;
export const MAX_ETAG_LENGTH = 256;
export const MAX_MODIFIED_LENGTH = 128;

/** Null if the platform cannot draw pictures from files. */
export const imageFolder = cacheFolder && canShowFiles ? `${cacheFolder}public-images-v1/` : null;
const INDEX_NAME = 'index.json';

const entries = new Map<string, PublicImageCacheEntry>();

/** What the cache has done since the app started; `running` and `queued` are the downloads of this moment. */
export const imageCacheActivity = {
  hits: 0,
  misses: 0,
  downloads: 0,
  notModified: 0,
  downloadedBytes: 0,
  failures: 0,
  running: 0,
  queued: 0,
};

export function getPublicImageCacheStats() {
  return { ...imageCacheActivity, files: entries.size, bytes: totalBytes() };
}

export const imageFile = (name: string) => `${imageFolder}${name}`;

let prepared: Promise<void> | null = null;

/**
 * Reads the index and deletes the files that it does not list. Runs once; after a failure the next call tries again.
 */
export function prepareImageIndex(): Promise<void> {
  prepared ??= readIndex().catch((error) => {
    prepared = null;
    throw error;
  });
  return prepared;
}

async function readIndex() {
  if (!imageFolder) return;
  await makeFolder(imageFolder);
  for (const entry of await storedEntries()) entries.set(entry.url, entry);
  const known = new Set([INDEX_NAME, ...[...entries.values()].map((entry) => entry.file)]);
  for (const name of await listFolder(imageFolder)) {
    if (!known.has(name)) await deleteFile(imageFile(name));
  }
}

async function storedEntries(): Promise<PublicImageCacheEntry[]> {
  try {
    const info = await fileInfo(imageFile(INDEX_NAME));
    if (!info.exists || info.isFolder || (info.size ?? 0) > MAX_INDEX_BYTES) return [];
    const stored: unknown = JSON.parse(await readText(imageFile(INDEX_NAME)));
    if (!Array.isArray(stored) || stored.length > MAX_ENTRIES) return [];
    let total = 0;
    return stored.filter(isEntry).filter((entry) => {
      if (total + entry.bytes > MAX_TOTAL_BYTES) return false;
      total += entry.bytes;
      return true;
    });
  } catch {
    return [];
  }
}

function isEntry(value: unknown): value is PublicImageCacheEntry {
  if (typeof value !== 'object' || value === null) return false;
  const entry = value as Partial<Record<keyof PublicImageCacheEntry, unknown>>;
  return (
    typeof entry.url === 'string' &&
    publicImageUrl(entry.url) === entry.url &&
    typeof entry.file === 'string' &&
    /^[0-9a-f]{64}-\d+-\d+\.img$/.test(entry.file) &&
    Number.isInteger(entry.bytes) &&
    isWithin(entry.bytes, 1, MAX_IMAGE_BYTES) &&
    isWithin(entry.validatedAt, 0, Number.MAX_VALUE) &&
    isConfirmedRecently(entry as { validatedAt: number }) &&
    Number.isFinite(entry.usedAt) &&
    isWithin(entry.freshMs, 0, MAX_FRESH_MS) &&
    typeof entry.staleAllowed === 'boolean' &&
    isShortText(entry.etag, MAX_ETAG_LENGTH) &&
    isShortText(entry.modified, MAX_MODIFIED_LENGTH)
  );
}

const isWithin = (value: unknown, least: number, most: number) =>
  typeof value === 'number' && value >= least && value <= most;
const isShortText = (value: unknown, most: number) =>
  value === undefined || (typeof value === 'string' && value.length <= most);

function isConfirmedRecently({ validatedAt }: { validatedAt: number }) {
  return isWithin(Date.now() - validatedAt, 0, MAX_UNCONFIRMED_MS);
}

/** The kept picture of an address, if its file is still valid. */
export async function findImage(url: string): Promise<PublicImageCacheEntry | undefined> {
  const entry = entries.get(url);
  if (!entry) return undefined;
  const info = await fileInfo(imageFile(entry.file));
  if (info.exists && !info.isFolder && info.size === entry.bytes && isConfirmedRecently(entry)) {
    entry.usedAt = Date.now();
    return entry;
  }
  if (entries.get(url) === entry) entries.delete(url);
  await deleteFile(imageFile(entry.file));
  return undefined;
}

/** Runs all changes to the index and its files, one after the other. */
export const changeImageIndex = createSerialQueue();

/** Within `changeImageIndex`: stores a new picture in place of the old one, and deletes others if there is no room. */
export async function keepImage(entry: PublicImageCacheEntry) {
  const replaced = entries.get(entry.url);
  entries.set(entry.url, entry);
  await makeRoom();
  await writeIndex();
  if (replaced && replaced.file !== entry.file) await deleteFile(imageFile(replaced.file));
}

/** Within `changeImageIndex`: forgets the picture of an address. */
export async function dropImage(url: string) {
  const entry = entries.get(url);
  entries.delete(url);
  if (entry) await deleteFile(imageFile(entry.file));
  await writeIndex();
}

async function makeRoom() {
  const leastUsedFirst = [...entries.values()].sort((a, b) => a.usedAt - b.usedAt);
  for (const entry of leastUsedFirst) {
    if (entries.size <= MAX_ENTRIES && totalBytes() <= MAX_TOTAL_BYTES) return;
    entries.delete(entry.url);
    await deleteFile(imageFile(entry.file));
  }
}

/** Within `changeImageIndex`. */
export function writeIndex() {
  return writeText(imageFile(INDEX_NAME), JSON.stringify([...entries.values()]));
}

const totalBytes = () => [...entries.values()].reduce((sum, entry) => sum + entry.bytes, 0);
