/** Returns a function that runs steps one after the other, in the order of the calls. After a failed step the next runs. */
export function createSerialQueue() {
  let lastStep: Promise<unknown> = Promise.resolve();
  return function inTurn<T>(step: () => Promise<T>): Promise<T> {
    const result = lastStep.then(step);
    lastStep = result.catch(() => {});
    return result;
  };
}
