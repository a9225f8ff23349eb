import { useCallback, useEffect, useState } from 'react';
import { answerStatus } from '@/core/api/apiErrors';
import { getSocket } from '@/core/api/socket';
import { useVisit } from '@/core/screen/useVisit';
import { useLatest } from '@/platform/useLatest';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { useRideStore } from '@/rides/store/rideStore';
import { shownArrivalRide, takesRecord } from './arrivalRecord';

/** The ride that has ended. `failure`: it could not be read, or the server does not know it any more. */
export function useArrivalRide(rideId: string) {
  const followed = useRideStore(({ activeRide }) => (activeRide?.id === rideId ? activeRide : null));
  const [read, setRead] = useState<Ride | null>(null);
  const [failure, setFailure] = useState<'failed' | 'gone' | null>(null);
  const ride = shownArrivalRide(rideId, followed, read);
  const shown = useLatest(ride);
  const begin = useVisit(rideId);

  const take = useCallback(
    (record: Ride) => {
      if (!takesRecord(record, shown.current)) return;
      setRead(record);
      useRideStore.getState().takeRecord(record);
    },
    [shown],
  );

  useEffect(() => {
    if (followed?.status !== 'COMPLETED') return;
    setRead(followed);
    useRideStore.getState().releaseCompletedRide(rideId); // the rider's next ride must not wait until they leave the page
  }, [followed, rideId]);

  const load = useCallback(async () => {
    const visit = begin();
    if (!visit || isKeptCurrent(shown.current)) return;
    setFailure(null);
    try {
      const answer = await rideService.getRide(rideId, { signal: visit.signal });
      if (visit.isCurrent()) take(answer);
    } catch (error) {
      if (!visit.isCurrent() || shown.current?.status === 'COMPLETED') return;
      setFailure(answerStatus(error) === 404 ? 'gone' : 'failed');
    }
  }, [begin, rideId, shown, take]);

  useEffect(() => {
    void load();
  }, [load]);

  return { ride, failure, take, retry: load };
}

/** Nothing but the rating of a completed ride still changes, and the socket tells the store of that. */
const isKeptCurrent = (ride: Ride | null) =>
  ride?.status === 'COMPLETED' && useRideStore.getState().activeRide?.id === ride.id && Boolean(getSocket()?.connected);
