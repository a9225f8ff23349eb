const RELEASE_DELAY_MS = 350; // the introduction must not appear between two modals

const blockers = new Set<object>();
const listeners = new Set<() => void>();

const notify = () => {
  for (const listener of [...listeners]) listener();
};

/** Blocks the permission introduction while something covers the app. Returns the function that ends the block. */
export function blockPermissionIntroduction(): () => void {
  const blocker = {};
  blockers.add(blocker);
  notify();

  let released = false;
  return () => {
    if (released) return;
    released = true;
    setTimeout(() => {
      blockers.delete(blocker);
      notify();
    }, RELEASE_DELAY_MS);
  };
}

export function isPermissionIntroductionBlocked(): boolean {
  return blockers.size > 0;
}

/** Calls the listener whenever a blocker comes or goes. */
export function subscribePermissionIntroductionBlockers(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
