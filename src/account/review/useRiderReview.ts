import { useCallback, useEffect } from 'react';
import { followSocket } from '@/core/api/followSocket';
import { onReturnToApp } from '@/core/screen/onReturnToApp';
import { useAuthStore } from '@/core/session/authStore';
import { emitRiderReview, subscribeRiderReview } from './riderReviewBroadcast';
import { riderReviewCache } from './riderReviewCache';
import { type ProfileReviewView, RIDER_REVIEW_EVENT } from './riderReviewModel';
import { riderReviewService } from './riderReviewService';
import { useRiderAccountResource } from './useRiderAccountResource';

/** The rider's reviewed values on a screen, always as the server has them. */
export function useRiderReview() {
  const reader = useRiderAccountResource('rider-profile-review', riderReviewService.get, riderReviewCache);
  const { data: view, loading, error, failed, refresh, replace: take } = reader;
  const token = useAuthStore((state) => state.token);
  const accountId = useAuthStore((state) => state.profile?.id);

  useEffect(() => {
    if (!token) return;
    const readAgain = () => void refresh(false, true); // the read that is running may have come too early
    const read = () => void refresh(false);
    const endings = [
      followSocket({ [RIDER_REVIEW_EVENT]: readAgain }, read),
      onReturnToApp(read),
      subscribeRiderReview((newer) => {
        if (!newer) readAgain();
        else if (newer.userId === accountId && useAuthStore.getState().token === token) take(newer);
      }),
    ];
    return () => {
      for (const end of endings) end();
    };
  }, [token, accountId, refresh, take]);

  /** Shows a newer review here and on every other screen. */
  const replace = useCallback(
    (newer: ProfileReviewView) => {
      take(newer);
      emitRiderReview(newer);
    },
    [take],
  );
  return { view, loading, error, failed, refresh, replace };
}
