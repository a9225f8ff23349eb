import { storage } from '@/platform/storage';
import { type PreferenceChoices, readPreferenceChoices } from './preferenceChoices';

export interface PreferenceRecord {
  /** All known choices of the account. */
  values: PreferenceChoices;
  /** Those of them that the server has not confirmed. */
  pending: PreferenceChoices;
}

const recordKey = (accountKey: string) => `kivra_account_prefs_v2:${accountKey}`;

// Before each account had choices of its own, the phone had one set of them. One account may take it over.
const SHARED_CHOICES_KEY = 'kivra_notification_prefs_v1';
const SHARED_CHOICES_OWNER_KEY = 'kivra_notification_prefs_v1_owner';

const waiting = new Map<string, PreferenceRecord>(); // the next record to be written for each account
let writing: Promise<void> | null = null;

/** The choices that this phone keeps for each account. */
export const preferenceStorage = {
  /** Null if the account has no record yet. Throws if the storage cannot be read. */
  async read(accountKey: string): Promise<PreferenceRecord | null> {
    await writing;
    const record = parseRecord(await storage.get(recordKey(accountKey)));
    return record && { values: readPreferenceChoices(record.values), pending: readPreferenceChoices(record.pending) };
  },

  /**
   * Writes one record after the other. A failed write is not repeated, because the next record has all choices again.
   */
  write(accountKey: string, record: PreferenceRecord): void {
    waiting.set(accountKey, record);
    writing ??= writeWaiting().finally(() => {
      writing = null;
    });
  },

  /**
   * The choices that the phone had before each account had its own. Empty unless this account is the first to ask for
   * them.
   */
  async takeOverSharedChoices(accountKey: string): Promise<PreferenceChoices> {
    try {
      const owner = await storage.get(SHARED_CHOICES_OWNER_KEY);
      if (owner && owner !== accountKey) return {};
      const shared = await storage.get(SHARED_CHOICES_KEY);
      await storage.set(SHARED_CHOICES_OWNER_KEY, accountKey);
      return readPreferenceChoices(parseRecord(shared));
    } catch {
      return {};
    }
  },
};

async function writeWaiting(): Promise<void> {
  for (let [next] = waiting; next; [next] = waiting) {
    const [accountKey, record] = next;
    waiting.delete(accountKey);
    await storage.set(recordKey(accountKey), JSON.stringify({ version: 2, ...record })).catch(() => {});
  }
}

function parseRecord(text: string | null): Record<string, unknown> | null {
  try {
    const record: unknown = JSON.parse(text ?? 'null');
    return typeof record === 'object' ? (record as Record<string, unknown> | null) : null;
  } catch {
    return null;
  }
}
