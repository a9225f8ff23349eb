/**
 * Runs one piece of the start after the other, each in a turn of its own: browsers send the requests of a piece once it has
 * run through, and look at the answers between two.
 */
export function inTurns(...[piece, ...others]: (() => unknown)[]): void {
  setTimeout(() => {
    piece();
    if (others.length) inTurns(...others);
  });
}
