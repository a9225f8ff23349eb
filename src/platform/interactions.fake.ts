import type { transitionListeners as real } from './interactions';

export const transitionListeners: typeof real = { transitionStart() {}, transitionEnd() {} };

/** Unit tests have no transitions, so this needs no timers. */
export function afterInteractions(run: () => void): () => void {
  let cancelled = false;
  queueMicrotask(() => {
    if (!cancelled) run();
  });
  return () => {
    cancelled = true;
  };
}
