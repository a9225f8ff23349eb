import { useCallback, useEffect, useState } from 'react';
import { answerStatus } from '@/core/api/apiErrors';
import { useVisit } from '@/core/screen/useVisit';
import type { Ride } from '@/rides/record/ride';
import { riderLiked } from '@/rides/record/rideRating';
import { rideService } from '@/rides/service/rideService';
import { useRideStore } from '@/rides/store/rideStore';

/**
 * The page's own copy of a ride that has ended: the store lets go of the ride as soon as the page has it. `failure`: it
 * could not be read, or the server does not know it any more.
 */
export function useArrivalRide(rideId: string) {
  const [ride, setRide] = useState(() => completedRideAtHand(rideId));
  const [failure, setFailure] = useState<'failed' | 'gone' | null>(null);
  const begin = useVisit(rideId);

  useEffect(() => useRideStore.getState().releaseCompletedRide(rideId), [rideId]);

  const take = useCallback((record: Ride) => setRide((shown) => (isOutdated(record, shown) ? shown : record)), []);

  const load = useCallback(async () => {
    const visit = begin();
    if (!visit) return;
    setFailure(null);
    try {
      const answer = await rideService.getRide(rideId, { signal: visit.signal });
      if (visit.isCurrent()) take(answer);
    } catch (error) {
      if (visit.isCurrent()) setFailure(answerStatus(error) === 404 ? 'gone' : 'failed');
    }
  }, [begin, rideId, take]);

  useEffect(() => {
    void load();
  }, [load]);

  return { ride, failure, take, retry: load };
}

function completedRideAtHand(rideId: string): Ride | null {
  const { activeRide } = useRideStore.getState();
  return activeRide?.id === rideId && activeRide.status === 'COMPLETED' ? activeRide : null;
}

/** An answer that was asked for before the ride was completed or rated. */
const isOutdated = (answer: Ride, shown: Ride | null) =>
  shown?.status === 'COMPLETED' &&
  (answer.status !== 'COMPLETED' || (riderLiked(shown) !== null && riderLiked(answer) === null));
