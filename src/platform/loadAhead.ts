/** Runs code that the next screen needs while the app waits for something else. On phones all of it is there already. */
export function loadAhead(load: () => Promise<unknown>): void {
  load().catch(() => {}); // whoever needs it loads it again
}
