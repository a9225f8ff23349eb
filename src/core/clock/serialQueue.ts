/** Answers a function that runs steps one after the other, as they came. A failed step does not hold up the next. */
export function createSerialQueue() {
  let lastStep: Promise<unknown> = Promise.resolve();
  return function inTurn<T>(step: () => Promise<T>): Promise<T> {
    const result = lastStep.then(step);
    lastStep = result.catch(() => {});
    return result;
  };
}
