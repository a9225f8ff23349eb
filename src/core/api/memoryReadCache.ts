import { steadyNow } from '../clock/steadyNow';

export interface MemoryReadCache<T> {
  /** The last known value, however old; null when there is none. */
  peek(): T | null;
  /** The value if it is fresh; otherwise loads it. Concurrent callers share one load. */
  get(load: () => Promise<T>, options?: { force?: boolean }): Promise<T>;
  set(value: T): void;
  clear(): void;
}

const accountCacheClearers = new Set<() => void>();
const outgoingClearers = new Set<() => void>();

/** Registers a function that forgets what was read for the account. It runs at the sign-out and when the token is renewed. */
export function registerAccountCacheClearer(clearer: () => void): void {
  accountCacheClearers.add(clearer);
}

/** Registers a function that forgets what the user writes and sends. It runs at the sign-out only. */
export function registerOutgoingClearer(clearer: () => void): void {
  outgoingClearers.add(clearer);
}

/** For the sign-out: forgets everything that is held in memory for the account. */
export function clearAllMemoryReadCaches(): void {
  clearAccountCaches();
  for (const clear of outgoingClearers) clear();
}

/** For a renewed token: forgets what was read, and keeps what the user is writing. */
export function clearAccountCaches(): void {
  for (const clear of accountCacheClearers) clear();
}

/** Keeps one value in memory. With a `ttlMs` of 0, only concurrent calls share a read, and `peek` gives the last answer. */
export function createMemoryReadCache<T>(ttlMs: number): MemoryReadCache<T> {
  let entry: { value: T; expiresAt: number } | null = null;
  let loading: Promise<T> | null = null;
  let generation = 0; // rises with each clear: the result of a load that began before is not stored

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
