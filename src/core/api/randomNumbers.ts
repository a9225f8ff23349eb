/** For tests with random orders of events: the same seed gives the same choices. */
export function randomNumbers(seed: number) {
  let state = seed * 7_919;
  const next = () => {
    state = (state * 1_664_525 + 1_013_904_223) % 2 ** 32;
    return state / 2 ** 32;
  };
  const upTo = (most: number) => Math.floor(next() * most);
  return {
    /** A whole number from 0 to below `most`. */
    upTo,
    oneOf: <T>(...choices: T[]): T => choices[upTo(choices.length)],
  };
}
