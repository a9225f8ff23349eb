import { useEffect, useState } from 'react';
import { startRepeatedRead } from '@/core/api/repeatedRead';
import type { LatLng } from '@/core/geo/geoMath';
import { rideService } from '@/rides/service/rideService';

const NOBODY: LatLng[] = [];
const SPREAD_MS = 2_000;

/** The positions of drivers near the rider, during the search for one. */
export function useSearchingDriverMarkers({ rideId, enabled }: { rideId?: string | null; enabled: boolean }): LatLng[] {
  const searchedRideId = enabled && rideId ? rideId : null;
  const [found, setFound] = useState<{ rideId: string; markers: LatLng[] } | null>(null);

  useEffect(() => {
    if (!searchedRideId) return;
    const stop = startRepeatedRead({
      read: (signal) => rideService.nearbyDriverMap(searchedRideId, signal),
      take: ({ markers }) => setFound({ rideId: searchedRideId, markers }),
      pauseMs: (failures) => pauseMs(failures) + Math.random() * SPREAD_MS,
    });
    return () => {
      stop();
      setFound(null);
    };
  }, [searchedRideId]);

  return found && found.rideId === searchedRideId ? found.markers : NOBODY;
}

function pauseMs(failures: number): number {
  if (failures === 1) return 10_000; // after a single failure, the next read follows soon
  return 15_000 * 2 ** Math.min(failures, 3);
}
