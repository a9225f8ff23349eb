import { useEffect } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { useAuthStore } from '@/core/session/authStore';
import { emitRiderReview, subscribeRiderReview } from './riderReviewBroadcast';
import { type ProfileReviewView, RIDER_REVIEW_EVENT } from './riderReviewModel';
import { riderReviewService } from './riderReviewService';

/** The review that was read last. The next screen shows it until it has read the review itself. */
const lastSeen = createMemoryReadCache<ProfileReviewView>(0);

/** The rider's reviewed values on a screen, always as the server has them. */
export function useRiderReview() {
  const accountId = useAuthStore((state) => state.profile?.id);
  const review = useServerRecord<ProfileReviewView>({
    subject: 'rider-profile-review',
    read: ({ signal }) => riderReviewService.get(signal),
    known() {
      const view = lastSeen.peek();
      return view?.userId === accountId ? view : null;
    },
    isOlder: (next, shown) => next.revision < shown.revision,
    events: { [RIDER_REVIEW_EVENT]: () => true },
  });
  const { value: view, loading, error, refresh, readAgain, take } = review;

  useEffect(() => {
    if (view) lastSeen.set(view);
  }, [view]);

  useEffect(
    () =>
      subscribeRiderReview((newer) => {
        if (!newer) void readAgain();
        else if (newer.userId === accountId) take(newer);
      }),
    [accountId, readAgain, take],
  );

  return {
    view,
    loading,
    failed: error !== null,
    /** Why the last reading failed, in words for the user; null also where the network notice says it. */
    error: error !== null && !loading ? extractFormError(error, 'Chưa tải được thông tin.') : null,
    refresh,
    /** Shows a newer review here and on every other screen that shows it. */
    replace: emitRiderReview,
  };
}
