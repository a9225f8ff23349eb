import { restoredMoment, steadyNow } from '../clock/steadyNow';

interface TextStore {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

/**
 * Keeps one record that lets a flow go on after a restart of the app. A change counts in memory at once; the phone
 * stores the changes one after the other. `moments` names the fields with a time of `steadyNow`.
 */
export function createPendingRecord<T extends object>(
  store: TextStore,
  key: string,
  moments: (keyof T)[],
  isValid: (stored: Partial<T>) => boolean,
) {
  let current: T | null = null;
  let changed = false; // in this run: the stored record is outdated then
  let loading: Promise<void> | undefined;
  let lastWrite: Promise<void> = Promise.resolve();

  const load = async () => {
    const stored: (T & { savedAt?: number }) | null = JSON.parse((await store.get(key)) ?? 'null');
    if (changed || !stored || !isValid(stored)) return;
    const { savedAt = 0, ...record } = stored;
    const restored = moments.flatMap((name) => {
      const moment = stored[name];
      return typeof moment === 'number' ? [[name, restoredMoment(moment, savedAt)]] : [];
    });
    current = { ...record, ...Object.fromEntries(restored) };
  };

  return {
    /** Reads the stored record, once per run. Never fails. */
    load(): Promise<void> {
      loading ??= load().catch(() => {
        loading = undefined; // the next call tries again
      });
      return loading;
    },
    current: () => current,
    /** Resolves when the phone has stored the change, and fails if it could not. */
    replace(record: T | null): Promise<void> {
      current = record;
      changed = true;
      const write = () =>
        record ? store.set(key, JSON.stringify({ ...record, savedAt: steadyNow() })) : store.remove(key);
      const written = lastWrite.then(write);
      lastWrite = written.catch(() => {});
      return written;
    },
  };
}

export const isRole = (value: unknown) => value === 'rider' || value === 'driver';
export const isTenDigitPhone = (value: unknown) => typeof value === 'string' && /^[0-9]{10}$/.test(value);
