import { fileInfo } from '@/platform/files';
import { deleteTakenPhotos, isPhotoFile, needPhotos } from '@/platform/photoFiles';
import { secureStorage } from '@/platform/secureStorage';
import { createSerialQueue } from '../clock/serialQueue';

/**
 * What the camera was opened for. Some phones end the app behind the camera, each time: the next run finds here what was
 * entered until then. There is one at most, as there is one photo at most.
 */
export interface CameraDraft<Entries extends object = object> {
  /** Names the account and all else that must still be the same. */
  subject: string;
  /** Photos by their files, wherever they stand. */
  entries: Entries;
  /** An hour when nothing is said. */
  lifetimeMs?: number;
}

const KEY = 'camera_draft';
const LIFETIME_MS = 3_600_000;

interface StoredDraft extends Omit<CameraDraft, 'lifetimeMs'> {
  /** Epoch ms. */
  until: number;
}

/** The camera may answer while the draft is still being written. */
const inTurn = createSerialQueue();

/** Before the camera opens. */
export const keepCameraDraft = ({ subject, entries, lifetimeMs = LIFETIME_MS }: CameraDraft): Promise<void> =>
  inTurn(async () => {
    const draft: StoredDraft = { subject, entries, until: Date.now() + lifetimeMs };
    await secureStorage.set(KEY, JSON.stringify(draft)); // first: a full phone keeps at least what was typed
    await needPhotos(photosIn(entries), draft.until);
  });

/** Once the app has heard of the camera: the form itself has everything then. */
export const forgetCameraDraft = (): Promise<void> => inTurn(remove);

/** For the start: a draft that nobody came back for, and what the camera has taken for it. */
export const forgetOldCameraDraft = (): Promise<void> =>
  inTurn(async () => {
    const draft = await read();
    if (draft && !isCurrent(draft)) await Promise.all([remove(), deleteTakenPhotos()]);
  });

/** What was entered for this subject when the phone ended the app, once. A photo that is gone has an empty text. Never fails. */
export const takeCameraDraft = <Entries extends object>(subject: string): Promise<Entries | null> =>
  inTurn(async () => {
    const draft = await read();
    if (draft?.subject !== subject || !isCurrent(draft)) return null;
    const entries = await withoutLostPhotos(draft.entries);
    await remove();
    return entries as Entries;
  }).catch(() => null);

async function read(): Promise<StoredDraft | null> {
  return JSON.parse((await secureStorage.get(KEY)) ?? 'null');
}

async function remove(): Promise<void> {
  await secureStorage.remove(KEY);
  await needPhotos([], 0);
}

const isCurrent = ({ until }: StoredDraft) => Date.now() < until;

function photosIn(value: unknown): string[] {
  if (isPhotoFile(value)) return [value];
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(photosIn) : [];
}

/** The phone may have emptied its cache. */
async function withoutLostPhotos(entries: object): Promise<object> {
  const lost: string[] = [];
  for (const photo of new Set(photosIn(entries))) if (!(await fileInfo(photo)).exists) lost.push(photo);
  return JSON.parse(JSON.stringify(entries), (_key, value) => (lost.includes(value) ? '' : value));
}
