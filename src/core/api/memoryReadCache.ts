import { steadyNow } from '../clock/steadyNow';

export interface MemoryReadCache<T> {
  /** The last known value, however old; null when there is none. */
  peek(): T | null;
  /** The value while it is fresh, else that of a load which concurrent callers share. */
  get(load: () => Promise<T>, options?: { force?: boolean }): Promise<T>;
  set(value: T): void;
  clear(): void;
}

const accountCacheClearers = new Set<() => void>();
const outgoingClearers = new Set<() => void>();

/** Adds memory of what was read for the account. */
export function registerAccountCacheClearer(clearer: () => void): void {
  accountCacheClearers.add(clearer);
}

/** Adds memory of what the user writes and sends. It ends with the account as well, but a renewed token leaves it alone. */
export function registerOutgoingClearer(clearer: () => void): void {
  outgoingClearers.add(clearer);
}

/** Empties everything that is held for the account that ends. */
export function clearAllMemoryReadCaches(): void {
  forgetWhatWasRead();
  for (const clear of outgoingClearers) clear();
}

/** For an account that stays, with a renewed token. */
export function forgetWhatWasRead(): void {
  for (const clear of accountCacheClearers) clear();
}

/** One value in memory. With a time-to-live of 0 it only joins concurrent reads and remembers the last answer. */
export function createMemoryReadCache<T>(ttlMs: number): MemoryReadCache<T> {
  let entry: { value: T; expiresAt: number } | null = null;
  let loading: Promise<T> | null = null;
  let generation = 0; // a load that began before a clear belongs to the past and is not stored

  const store = (value: T) => {
    entry = { value, expiresAt: steadyNow() + ttlMs };
  };

  const clear = () => {
    generation += 1;
    entry = null;
    loading = null;
  };

  const start = (load: () => Promise<T>): Promise<T> => {
    const startedIn = generation;
    const run = (async () => load())()
      .then((value) => {
        if (generation === startedIn) store(value);
        return value;
      })
      .finally(() => {
        if (loading === run) loading = null;
      });
    loading = run;
    return run;
  };

  registerAccountCacheClearer(clear);

  return {
    peek: () => entry?.value ?? null,
    get(load, { force = false } = {}) {
      if (!force && entry && entry.expiresAt > steadyNow()) return Promise.resolve(entry.value);
      return loading ?? start(load);
    },
    set: store,
    clear,
  };
}
