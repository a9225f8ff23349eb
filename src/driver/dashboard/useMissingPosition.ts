import { useIsFocused } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import { getLocationBlockedReason } from '@/maps/location/locationAccess';
import type { Home } from './home';

/** Who works while the phone's location is switched off or refused is told so, once until there is a position again. */
export function useMissingPosition({ gates, position }: Pick<Home, 'gates' | 'position'>): void {
  const isNeeded = useIsFocused() && gates.isOnline && gates.locationActive;
  const isTold = useRef(false);
  const { location, requestDriverMapLocation } = position;

  useEffect(() => {
    if (!isNeeded) return;
    const check = async () => {
      if (location.getDrawn()) isTold.current = false;
      else if (!isTold.current && (await getLocationBlockedReason()) && !isTold.current) {
        isTold.current = true;
        await requestDriverMapLocation();
      }
    };
    void check();
    return location.subscribe(() => void check());
  }, [isNeeded, location, requestDriverMapLocation]);
}
