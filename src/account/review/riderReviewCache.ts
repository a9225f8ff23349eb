import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import type { ProfileReviewView } from './riderReviewModel';

let held: { token: string; view: ProfileReviewView } | null = null;
registerAccountCacheClearer(() => {
  held = null;
});

/** The review as last seen in a session. It never goes back to an earlier revision. */
export const riderReviewCache = {
  peek: (token: string | null): ProfileReviewView | null => (token && held?.token === token ? held.view : null),

  set(token: string | null, view: ProfileReviewView): void {
    if (!token) return;
    const known = riderReviewCache.peek(token);
    const isOutdated = known?.userId === view.userId && view.revision < known.revision;
    if (!isOutdated) held = { token, view };
  },
};
