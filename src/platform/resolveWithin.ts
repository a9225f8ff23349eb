/** The promise's value, or the fallback when it fails or `ms` pass first. Never fails; the promise itself goes on. */
export function resolveWithin<T, F = T>(promise: PromiseLike<T>, ms: number, fallback: F): Promise<T | F> {
  return failAfter(ms, promise).catch(() => fallback);
}

/** The promise's outcome, or a failure when `ms` pass first; the promise itself goes on. */
export function failAfter<T>(ms: number, promise: PromiseLike<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(`No outcome within ${ms} ms.`)), ms);
    const settleWith =
      <Outcome>(settle: (outcome: Outcome) => void) =>
      (outcome: Outcome) => {
        clearTimeout(timer);
        settle(outcome);
      };
    promise.then(settleWith(resolve), settleWith(reject));
  });
}
