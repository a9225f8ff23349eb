/** Runs one piece of the start after the other. On phones there is nothing to wait for between them. */
export const inTurns = <T>(first: () => T, second: (result: T) => void): void => second(first());
