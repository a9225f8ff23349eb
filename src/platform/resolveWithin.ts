/**
 * The promise's value, or the fallback if the promise fails or takes longer than `ms`. Never fails, and does not stop
 * what the promise stands for.
 */
export function resolveWithin<T, F = T>(promise: PromiseLike<T>, ms: number, fallback: F): Promise<T | F> {
  return failAfter(ms, promise).catch(() => fallback);
}

/** The promise's outcome, or a failure if it takes longer than `ms`. Does not stop what the promise stands for. */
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
