import type { UserRole } from '@/core/config/appVariant';
import { storage } from '@/platform/storage';
import { deleteRegistrationImages, registrationImageUris } from './registrationImages';

/** A sign-up form that was left half filled. */
export interface RegistrationDraft {
  /** Epoch ms of the last write. */
  updatedAt: number;
  value: object;
}

const LIFETIME_MS = 24 * 3_600_000;
const TYPING_PAUSE_MS = 300;

/** Each number has its own draft. */
export const draftKeyOf = (role: UserRole, phone: string) =>
  role === 'driver' ? `driver-basic:${phone}` : `rider:${phone || 'new'}`;

const queuedSaves = new Map<string, ReturnType<typeof setTimeout>>();

export const storageKey = (draftKey: string) => `@zuvo/registration-draft/v1/${draftKey}`;

/** The draft of the last 24 hours, as it was stored. Undefined if there is none. Never throws. */
export async function loadRegistrationDraft(draftKey: string): Promise<unknown> {
  try {
    const text = await storage.get(storageKey(draftKey));
    if (text === null) return undefined;
    const draft: Partial<RegistrationDraft> | null = JSON.parse(text);
    if (isCurrent(draft)) return draft?.value;
    await storage.remove(storageKey(draftKey));
    await deleteRegistrationImages(registrationImageUris(draft?.value));
  } catch {
    // a draft that cannot be read counts as none, and the next save replaces it
  }
  return undefined;
}

/** Stores the draft at once, instead of a queued save. */
export function saveRegistrationDraft(draftKey: string, value: object): Promise<void> {
  dropQueuedSave(draftKey);
  const draft: RegistrationDraft = { updatedAt: Date.now(), value };
  return storage.set(storageKey(draftKey), JSON.stringify(draft));
}

/** Stores the draft after a short pause, so that quick changes are stored only once. */
export function queueRegistrationDraftSave(draftKey: string, value: object): void {
  dropQueuedSave(draftKey);
  const save = () => void saveRegistrationDraft(draftKey, value).catch(() => {});
  queuedSaves.set(draftKey, setTimeout(save, TYPING_PAUSE_MS));
}

export function deleteRegistrationDraft(draftKey: string): Promise<void> {
  dropQueuedSave(draftKey);
  return storage.remove(storageKey(draftKey));
}

/** Called after a registration. Never throws. */
export async function clearSubmittedRegistrationDraft(draftKey: string, imageUris: string[]): Promise<void> {
  await Promise.allSettled([deleteRegistrationDraft(draftKey), deleteRegistrationImages(imageUris)]);
}

function isCurrent(draft: Partial<RegistrationDraft> | null): boolean {
  return typeof draft?.updatedAt === 'number' && Date.now() - draft.updatedAt <= LIFETIME_MS;
}

function dropQueuedSave(draftKey: string): void {
  clearTimeout(queuedSaves.get(draftKey));
  queuedSaves.delete(draftKey);
}
