import { fileInfo } from '@/platform/files';
import { deleteTakenPhotos, isPhotoFile, needPhotos } from '@/platform/photoFiles';
import { secureStorage } from '@/platform/secureStorage';
import { createSerialQueue } from '../clock/serialQueue';

/**
 * The entries of a form that has opened the camera. Phones with little memory end the app behind the camera; the next
 * run of the app then gets the entries back from this draft. There is only one draft at a time.
 */
export interface CameraDraft<Entries extends object = object> {
  /** Names the account and the form. Only the same subject gets the entries back. */
  subject: string;
  /** May contain addresses of photo files, at any depth. */
  entries: Entries;
  /** Default: one hour. */
  lifetimeMs?: number;
}

const KEY = 'camera_draft';
const LIFETIME_MS = 3_600_000;

interface StoredDraft extends Omit<CameraDraft, 'lifetimeMs'> {
  /** Epoch ms. */
  until: number;
}

/** All steps run in turn, because the camera may answer while the draft is still being written. */
const inTurn = createSerialQueue();

/** Call this before the camera opens. */
export const keepCameraDraft = ({ subject, entries, lifetimeMs = LIFETIME_MS }: CameraDraft): Promise<void> =>
  inTurn(async () => {
    const draft: StoredDraft = { subject, entries, until: Date.now() + lifetimeMs };
    await secureStorage.set(KEY, JSON.stringify(draft)); // first, so that a full phone keeps at least what was typed
    await needPhotos(photosIn(entries), draft.until);
  });

/** Call this when the camera has answered: the app is still running, so the form still has its entries. */
export const forgetCameraDraft = (): Promise<void> => inTurn(remove);

/** For the start of the app: removes an expired draft and the photos that the camera has taken for it. */
export const forgetOldCameraDraft = (): Promise<void> =>
  inTurn(async () => {
    const draft = await read();
    if (draft && !isCurrent(draft)) await Promise.all([remove(), deleteTakenPhotos()]);
  });

/** Returns the entries of this subject's draft, and removes it. A photo whose file is gone becomes "". Never fails. */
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

/** The photos lie in the phone's cache, which the phone may have emptied. */
async function withoutLostPhotos(entries: object): Promise<object> {
  const lost: string[] = [];
  for (const photo of new Set(photosIn(entries))) if (!(await fileInfo(photo)).exists) lost.push(photo);
  return JSON.parse(JSON.stringify(entries), (_key, value) => (lost.includes(value) ? '' : value));
}
