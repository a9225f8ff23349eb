/*
 * Polls the number of online drivers near a pickup and returns it by vehicle. The hook turns rider
 * and request into one string key; each new key starts its own polling run, and a null key means
 * that nothing is asked. Answers are stored with their key, so counts of an earlier request are
 * never returned for a later one. A run ends for good after too many reads or failures, and only a
 * changed key, such as after a return to the app, starts another.
 */
import { useEffect, useState } from 'react';
import { startRepeatedRead } from '@/core/api/repeatedRead';
import type { LatLng } from '@/core/geo/geoMath';
import { useAppActive } from '@/core/screen/useAppActive';
import { useAuthStore } from '@/core/session/authStore';
import type { NearbyAvailability, NearbyAvailabilityRequest } from '@/rides/service/riderRideOperations';
import { rideService } from '@/rides/service/rideService';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';

/** Drivers who are online near the pickup, by vehicle. */
type DriverCounts = Record<VehicleType, number>;

interface Options {
  enabled: boolean;
  pickup: LatLng | null;
  vehicleTypes: VehicleType[];
  preferredFuelType: string | null;
}

const UNKNOWN: DriverCounts = {};

const FIRST_PAUSE_MS = 250;
const PAUSE_MS = 30_000;
const SPREAD_MS = 3_000;
const MOST_READS = 30;
const MOST_FAILURES = 3;

/** Counts the drivers nearby while the rider chooses a vehicle. Counts that are not fresh are removed. */
export function useNearbyDriverAvailability({ enabled, pickup, vehicleTypes, preferredFuelType }: Options) {
  const riderId = useAuthStore(({ profile }) => (profile?.role === 'rider' ? profile.id : null));
  const isActive = useAppActive();
  const isAsked = enabled && isActive && riderId && pickup && vehicleTypes.length > 0;
  const request = isAsked && { pickup: { lat: pickup.lat, lng: pickup.lng }, vehicleTypes, preferredFuelType };
  // A string compares by content, so new but equal `pickup` or `vehicleTypes` objects on a render
  // do not restart the polling. The effect reads the request back from it and needs no other
  // dependency.
  const key = request ? JSON.stringify([riderId, request]) : null;
  const [answer, setAnswer] = useState<{ key: string; counts: DriverCounts } | null>(null);

  useEffect(() => {
    if (!key) return;
    const [, asked]: [string, NearbyAvailabilityRequest] = JSON.parse(key);
    const stop = countDrivers(asked, (counts) => setAnswer({ key, counts }));
    return () => {
      stop();
      setAnswer(null);
    };
  }, [key]);

  // On the render where the key changes, the effect has not yet cleared the old answer, so the
  // keys are compared here.
  return answer && answer.key === key ? answer.counts : UNKNOWN;
}

/** Also ends after `MOST_READS`: a rider who has not chosen by then is no longer looking. */
function countDrivers(request: NearbyAvailabilityRequest, show: (counts: DriverCounts) => void): () => void {
  let reads = 0;
  let expiry: ReturnType<typeof setTimeout> | undefined;
  const stop = startRepeatedRead({
    async read(signal) {
      reads += 1;
      return readCounts(await rideService.nearbyAvailability(request, signal), request.vehicleTypes);
    },
    take(counts) {
      show(counts);
      // No later read will replace or remove these counts, so a timer does. If the last read
      // fails, `onFailure` has removed them already.
      if (reads === MOST_READS) expiry = setTimeout(show, PAUSE_MS, UNKNOWN);
    },
    onFailure: () => show(UNKNOWN),
    pauseMs(failures) {
      if (reads === MOST_READS || failures === MOST_FAILURES) return null;
      // Without failures 30 to 33 s, after one 60 to 63 s, after two 120 to 123 s.
      return PAUSE_MS * 2 ** failures + Math.random() * SPREAD_MS;
    },
    firstPauseMs: FIRST_PAUSE_MS,
  });
  return () => {
    stop();
    clearTimeout(expiry);
  };
}

/** Leaves out entries that are not valid. */
function readCounts({ availability }: NearbyAvailability, vehicleTypes: VehicleType[]): DriverCounts {
  const isCount = (value: unknown) => Number.isSafeInteger(value) && Number(value) >= 0;
  // For a null entry, `includes(undefined)` is false, so its count is never read. A vehicle left
  // out has no key in the result, while a valid 0 is kept.
  const known = availability.filter(
    (entry) => vehicleTypes.includes(entry?.vehicleType) && isCount(entry.onlineDriverCount),
  );
  return Object.fromEntries(known.map(({ vehicleType, onlineDriverCount }) => [vehicleType, onlineDriverCount]));
}
