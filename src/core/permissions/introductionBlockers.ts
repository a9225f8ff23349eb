const RELEASE_DELAY_MS = 350; // a modal that follows another leaves no gap

const blockers = new Set<object>();
const listeners = new Set<() => void>();

const notify = () => {
  for (const listener of [...listeners]) listener();
};

/** Keeps the permission introduction away while something covers the app. Gives the release. */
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
