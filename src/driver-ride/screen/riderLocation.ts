import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { fieldsOf } from '@/core/api/answerFields';
import { answerStatus } from '@/core/api/apiErrors';
import { repeatedByCaller } from '@/core/api/repeatedRead';
import { getSocket } from '@/core/api/socket';
import { useAppActive } from '@/core/screen/useAppActive';
import { rideService } from '@/rides/service/rideService';
import type { OpenedRide } from './openedRide';
import { load } from './readRide';

const READ_EVERY_MS = 10_000;

/** Takes the position that the rider's phone shares with the driver on the way to them. */
export function takeRiderLocation(opened: OpenedRide, location: unknown): void {
  const { lat, lng } = fieldsOf(location);
  const known = opened.get().riderLocation;
  if (typeof lat !== 'number' || typeof lng !== 'number' || (known?.lat === lat && known.lng === lng)) return;
  opened.set({ riderLocation: { lat, lng } });
}

/**
 * Events may be lost, so the position is also read while the driver looks at a ride before its pickup (`isAwaited`).
 * Without a socket, so is the ride, if the server answers: the rider may have cancelled it or moved the pickup.
 */
export function useRiderLocationPoll(opened: OpenedRide, isAwaited: boolean): void {
  const isFocused = useIsFocused();
  const isWatched = useAppActive() && isFocused && isAwaited;
  useEffect(() => {
    if (!isWatched) return;
    let isReading = false; // on a slow line, readings that overlap would become more and more
    let lost = 0; // readings in a row without an answer
    const read = async ({ withRide = true } = {}) => {
      if (isReading) return;
      isReading = true;
      try {
        const { location } = await rideService.riderLocationState(opened.rideId, repeatedByCaller(lost));
        takeRiderLocation(opened, location);
        lost = 0;
      } catch (error) {
        lost = answerStatus(error) ? 0 : lost + 1;
      }
      if (withRide && lost === 0 && !getSocket()?.connected) await load(opened, true);
      isReading = false;
    };
    void read({ withRide: false }); // the page has just read the ride itself
    const timer = setInterval(read, READ_EVERY_MS);
    return () => clearInterval(timer);
  }, [opened, isWatched]);
}
