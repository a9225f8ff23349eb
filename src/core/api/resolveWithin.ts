/** As long as anybody waits for the phone's storage. */
export const STORAGE_LIMIT_MS = 3_500;

/** The promise's value, or the fallback when it fails or `ms` pass first. Never fails; the promise itself goes on. */
export function resolveWithin<T, F = T>(promise: PromiseLike<T>, ms: number, fallback: F): Promise<T | F> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(fallback), ms);
    const settle = (value: T | F) => {
      clearTimeout(timer);
      resolve(value);
    };
    promise.then(settle, () => settle(fallback));
  });
}
