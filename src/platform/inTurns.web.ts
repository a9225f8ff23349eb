/**
 * Runs one piece of the start after the other, each in a turn of its own: browsers send the requests of a piece once it has
 * run through, and look at the answers between two.
 */
export const inTurns = <T>(first: () => T, second: (result: T) => void): void => {
  setTimeout(() => {
    const result = first();
    setTimeout(() => second(result));
  });
};
