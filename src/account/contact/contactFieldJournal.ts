import { isRecord } from '@/core/api/readFields';
import { createSerialQueue } from '@/core/clock/serialQueue';
import { restoredMoment, steadyNow } from '@/core/clock/steadyNow';
import { sha256Hex } from '@/platform/crypto';
import { secureStorage } from '@/platform/secureStorage';
import type { ContactAccount } from './contactAccount';
import type { PendingContactChange } from './contactChangeRules';
import type { ContactPhase, StoredContactChange } from './contactFieldState';
import type { ContactKind } from './contactVerificationService';

/** A change that has begun, as the phone stores it. It is valid for one session only. */
export interface ContactFieldJournal {
  /** SHA-256 of the session's token. */
  binding: string;
  value: StoredContactChange;
  /** Corrects the deadlines if the phone's clock is set back later. */
  savedAt?: number;
}

const storageKey = ({ role, id }: Pick<ContactAccount, 'role' | 'id'>, kind: ContactKind) =>
  `@zuvo/contact-field/v1/${role}:${id}:${kind}` as const;

const STORED_PHASES: ContactPhase[] = ['editing', 'pending', 'rejected', 'verifying', 'uncertain', 'expired'];

export function contactFieldJournal(account: ContactAccount, kind: ContactKind) {
  const key = storageKey(account, kind);
  const inTurn = createSerialQueue();
  let newest: StoredContactChange | null = null;
  let nextWrite: Promise<void> | null = null; // waits for the one before it, then stores the newest change
  let stored: string | null | undefined; // what was stored last; null: nothing; undefined: unknown
  let digest: { token: string; text: string } | null = null;

  const binding = async (): Promise<string> => {
    const token = account.token();
    if (digest?.token !== token) digest = { token, text: await sha256Hex(token) };
    return digest.text;
  };

  const writeNewest = async (): Promise<void> => {
    const change = newest;
    nextWrite = null;
    if (!account.isCurrent()) return;
    const text = change && JSON.stringify([await binding(), change]);
    if (text === stored) return;
    stored = undefined;
    if (change) {
      const entry: ContactFieldJournal = { binding: await binding(), value: change, savedAt: steadyNow() };
      await secureStorage.set(key, JSON.stringify(entry));
    } else await secureStorage.remove(key);
    stored = text;
  };

  return {
    /** The change that this session has stored. Null if there is none, or none that can be used. */
    async read(): Promise<StoredContactChange | null> {
      const text = await secureStorage.get(key);
      if (text) return readEntry(text, await binding());
      stored = null;
      return null;
    },

    /** Null removes what is stored. */
    write(change: StoredContactChange | null): Promise<void> {
      newest = change;
      nextWrite ??= inTurn(writeNewest);
      return nextWrite;
    },
  };
}

/**
 * For the end of the session: the stored changes are of no use any more, and hold a phone number and an e-mail address.
 */
export async function forgetContactChanges(account: Pick<ContactAccount, 'role' | 'id'>): Promise<void> {
  await Promise.all([
    secureStorage.remove(storageKey(account, 'phone')),
    secureStorage.remove(storageKey(account, 'email')),
  ]);
}

function readEntry(text: string, binding: string): StoredContactChange | null {
  let entry: unknown;
  try {
    entry = JSON.parse(text);
  } catch {
    return null;
  }
  if (!isRecord(entry) || entry.binding !== binding || !isRecord(entry.value)) return null;
  const { phase, current, target, draft, pending } = entry.value as unknown as StoredContactChange;
  const isUsable =
    STORED_PHASES.includes(phase) &&
    [current, target, draft].every((value) => typeof value === 'string') &&
    (pending == null || isPendingChange(pending));
  if (!isUsable) return null;
  const savedAt = Number(entry.savedAt) || 0;
  return { phase, current, target, draft, pending: pending ? movedWithClock(pending, savedAt) : null };
}

const isPendingChange = ({ requestId, target, expiresAt }: PendingContactChange) =>
  typeof requestId === 'string' && typeof target === 'string' && Number.isFinite(expiresAt);

const movedWithClock = (pending: PendingContactChange, savedAt: number): PendingContactChange => ({
  ...pending,
  expiresAt: restoredMoment(pending.expiresAt, savedAt),
  requestEndsAt: restoredMoment(pending.requestEndsAt ?? pending.expiresAt, savedAt), // missing in older entries
  retryAt: restoredMoment(pending.retryAt, savedAt),
});
