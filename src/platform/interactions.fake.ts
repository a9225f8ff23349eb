import type { transitionListeners as real } from './interactions';

export const transitionListeners: typeof real = { transitionStart() {}, transitionEnd() {} };

/** No transition runs in unit tests, and no clock is needed. */
export function afterInteractions(run: () => void): () => void {
  let cancelled = false;
  queueMicrotask(() => {
    if (!cancelled) run();
  });
  return () => {
    cancelled = true;
  };
}
