import { useEffect } from 'react';
import { answerStatus } from '@/core/api/apiErrors';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { Ride } from '@/rides/record/ride';
import { riderLiked } from '@/rides/record/rideRating';
import { rideService } from '@/rides/service/rideService';
import { useRideStore } from '@/rides/store/rideStore';

/**
 * The page's own copy of a ride that has ended, because the store drops the ride as soon as the page has it. `failure`:
 * the ride could not be read, or the server does not know it any more.
 */
export function useArrivalRide(rideId: string) {
  const { value, loading, error, take, refresh } = useServerRecord({
    subject: rideId,
    read: ({ signal }) => rideService.getRide(rideId, { signal }),
    known: () => knownCompletedRide(rideId),
    isOlder: isOutdated,
  });
  useEffect(() => useRideStore.getState().releaseCompletedRide(rideId), [rideId]);

  const isGone = answerStatus(error) === 404;
  return { ride: value, loading, failure: error ? (isGone ? 'gone' : 'failed') : null, take, retry: refresh };
}

function knownCompletedRide(rideId: string): Ride | null {
  const { activeRide } = useRideStore.getState();
  return activeRide?.id === rideId && activeRide.status === 'COMPLETED' ? activeRide : null;
}

/** Whether the answer is from before the ride was completed or rated. */
const isOutdated = (answer: Ride, shown: Ride) =>
  shown.status === 'COMPLETED' &&
  (answer.status !== 'COMPLETED' || (riderLiked(shown) !== null && riderLiked(answer) === null));
