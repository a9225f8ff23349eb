/** Browsers would have to fetch it, and their storage answers at once. */
export function loadAhead(): void {}
