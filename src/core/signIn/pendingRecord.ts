import { restoredMoment, steadyNow } from '../clock/steadyNow';

interface TextStore {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

/**
 * One record that lets a flow go on after a restart: in memory at once, on the phone in the order of the changes.
 * `moments` are its fields that hold a `steadyNow`.
 */
export function createPendingRecord<T extends object>(
  store: TextStore,
  key: string,
  moments: (keyof T)[],
  isValid: (stored: Partial<T>) => boolean,
) {
  let current: T | null = null;
  let changed = false; // what was written in this run is newer than what the last one left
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
    /** Reads the phone once per run, unless that fails; never fails itself. */
    load(): Promise<void> {
      loading ??= load().catch(() => {
        loading = undefined; // the storage may answer the next time
      });
      return loading;
    },
    current: () => current,
    /** Settles when the phone holds the change, and fails when it refused. */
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
