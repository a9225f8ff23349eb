import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { fieldsOf } from '@/core/api/answerFields';
import { useAppActive } from '@/core/screen/useAppActive';
import { rideService } from '@/rides/service/rideService';
import type { OpenedRide } from './openedRide';

const READ_EVERY_MS = 10_000;

/** Where the rider is, as their phone shares it with the driver who looks for them. */
export function takeRiderLocation(opened: OpenedRide, location: unknown): void {
  const { lat, lng } = fieldsOf(location);
  const known = opened.get().riderLocation;
  if (typeof lat !== 'number' || typeof lng !== 'number' || (known?.lat === lat && known.lng === lng)) return;
  opened.set({ riderLocation: { lat, lng } });
}

/** Asks for it as well, while the driver looks at the ride before its pickup (`isAwaited`): events can be lost. */
export function useRiderLocationPoll(opened: OpenedRide, isAwaited: boolean): void {
  const isFocused = useIsFocused();
  const isWatched = useAppActive() && isFocused && isAwaited;
  useEffect(() => {
    if (!isWatched) return;
    let isReading = false;
    const read = async () => {
      if (isReading) return;
      isReading = true;
      const state = await rideService.riderLocationState(opened.rideId).catch(() => null);
      isReading = false;
      takeRiderLocation(opened, state?.location);
    };
    void read();
    const timer = setInterval(read, READ_EVERY_MS);
    return () => clearInterval(timer);
  }, [opened, isWatched]);
}
