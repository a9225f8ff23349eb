/** Runs one piece of the start after the other. On phones there is nothing to wait for between them. */
export function inTurns(...pieces: (() => unknown)[]): void {
  for (const piece of pieces) piece();
}
