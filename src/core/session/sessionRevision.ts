let revision = 0;
let signingOut = false;

/**
 * Rises with every session save and every sign-out: work that began under another number belongs to the past. For what
 * is stored; requests go by `getApiSessionRevision`, which a save of the profile and a renewed token leave as it is.
 */
export const getAuthSessionRevision = () => revision;

export function raiseAuthSessionRevision(): number {
  revision += 1;
  return revision;
}

/** While true, nothing may start a second sign-out or commit session work. */
export const isSignOutInProgress = () => signingOut;

export function markSignOut(running: boolean): void {
  signingOut = running;
}
