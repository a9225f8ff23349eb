let revision = 0;
let signingOut = false;

/**
 * Rises with every save of the session and every sign-out. Work on the stored session is outdated if this has risen
 * since it began. For requests use `getApiSessionRevision`: a save of the profile and a renewed token do not change
 * that one.
 */
export const getAuthSessionRevision = () => revision;

export function raiseAuthSessionRevision(): number {
  revision += 1;
  return revision;
}

/** While true, no second sign-out may start, and no session may be stored. */
export const isSignOutInProgress = () => signingOut;

export function markSignOut(running: boolean): void {
  signingOut = running;
}
