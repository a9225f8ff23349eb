import { create } from 'zustand';
import type { PreferenceAccount } from '@/core/hooks';
import type { StoreAccess } from '@/core/storeAccess';
import {
  DEFAULT_APP_PREFERENCES,
  type NotificationPrefs,
  PREFERENCE_KEYS,
  type PreferenceChoices,
  preferenceAccountKey,
} from './preferenceChoices';
import { type PreferenceRecord, preferenceStorage } from './preferenceStorage';

interface SelectedAccount extends PreferenceRecord {
  key: string;
  /** Another number for each selection, so that answers for an earlier one can be dropped. */
  generation: number;
  /** Whether the account may take over the choices that the phone had before each account had its own. */
  mayTakeOver: boolean;
  /** Whether the record on the phone has been read. */
  isRead: boolean;
  reading: Promise<void> | null;
}

/** The choices at one moment, and whose they are. */
export interface PreferenceSnapshot extends PreferenceRecord {
  accountKey: string;
  generation: number;
}

interface PrefsState extends NotificationPrefs {
  /** Whether the phone has been asked for the account's choices. Until then, the defaults are shown. */
  hydrated: boolean;
  accountKey: string | null;
  /** Grows with each choice made on this phone. */
  editRevision: number;
}

const NOTHING_READ: PrefsState = { ...DEFAULT_APP_PREFERENCES, hydrated: false, accountKey: null, editRevision: 0 };

let selected: SelectedAccount | null = null;
let generation = 0;

const operationsOf = ({ set, get }: StoreAccess<PrefsState>) => {
  const show = ({ values }: PreferenceRecord) => set({ ...DEFAULT_APP_PREFERENCES, ...values, hydrated: true });
  const save = ({ key, values, pending }: SelectedAccount) => preferenceStorage.write(key, { values, pending });

  const choose = (choice: keyof NotificationPrefs, enabled: boolean) => {
    const account = selected;
    if (!account || (account.values[choice] === enabled && get()[choice] === enabled)) return;
    account.values = { ...account.values, [choice]: enabled };
    account.pending = { ...account.pending, [choice]: enabled };
    set({ [choice]: enabled, editRevision: get().editRevision + 1 });
    if (account.isRead) save(account);
    else void hydrate(); // reads the record on the phone first, then saves both together
  };

  const readRecord = async (account: SelectedAccount) => {
    // If the record cannot be read, the account starts with the defaults, and its next choice tries to read it again.
    let stored = await preferenceStorage.read(account.key).catch(() => undefined);
    const isNew = stored === null;
    if (isNew && account.mayTakeOver && selected === account) {
      stored = { values: await preferenceStorage.takeOverSharedChoices(account.key), pending: {} };
    }
    if (selected !== account) return;

    account.isRead = stored !== undefined;
    const madeMeanwhile = account.pending;
    account.pending = { ...stored?.pending, ...madeMeanwhile };
    account.values = { ...stored?.values, ...account.values, ...account.pending };
    show(account);
    if (isNew || Object.keys(madeMeanwhile).length > 0) save(account);
  };

  const hydrate = async () => {
    const account = selected;
    if (!account) return set({ hydrated: true });
    if (account.isRead) return;
    account.reading ??= readRecord(account).finally(() => {
      account.reading = null;
    });
    await account.reading;
  };

  return {
    hydrate,

    /** Selecting the selected account again changes nothing, not even `mayTakeOver`. */
    async selectAccount(account: PreferenceAccount | null, mayTakeOver = false) {
      const key = account && preferenceAccountKey(account);
      if (!selected || selected.key !== key) {
        generation += 1;
        selected = key ? { key, generation, mayTakeOver, values: {}, pending: {}, isRead: false, reading: null } : null;
        set({ ...DEFAULT_APP_PREFERENCES, accountKey: key, hydrated: !key });
      }
      if (!get().hydrated) await hydrate();
    },

    syncSnapshot(): PreferenceSnapshot | null {
      if (!selected || !get().hydrated) return null;
      const { key, values, pending } = selected;
      return { accountKey: key, generation: selected.generation, values, pending };
    },

    /**
     * Takes over the server's choices. A choice made on this phone stays until the server has confirmed it: `sent` are
     * the choices that this answer is for.
     */
    applyRemote(snapshot: PreferenceSnapshot, choices: PreferenceChoices, sent: PreferenceChoices = {}) {
      const account = selected;
      if (account?.generation !== snapshot.generation) return;
      const isUnconfirmed = (key: keyof NotificationPrefs) =>
        account.pending[key] !== undefined && account.pending[key] !== sent[key];
      const unconfirmed = PREFERENCE_KEYS.filter(isUnconfirmed).map((key) => [key, account.pending[key]]);
      account.pending = Object.fromEntries(unconfirmed);
      account.values = { ...account.values, ...choices, ...account.pending };
      show(account);
      if (account.isRead) save(account);
    },

    setSoundEnabled: (enabled: boolean) => choose('soundEnabled', enabled),
    setChatNotifyEnabled: (enabled: boolean) => choose('chatNotifyEnabled', enabled),
    setVibrateOnOffer: (enabled: boolean) => choose('vibrateOnOffer', enabled),
  };
};

/**
 * The notification choices of the signed-in account. They are read from the phone first; `createAccountPreferencesSync`
 * keeps them in step with the server.
 */
export const useNotificationPrefsStore = create<PrefsState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...NOTHING_READ,
  ...operationsOf({ set, get }),
}));
