import { useIsFocused } from '@react-navigation/native';
import { type RefObject, useEffect, useRef } from 'react';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import type { LocationFix } from '@/core/geo/locationFix';
import { isUsableDriverLocation } from '@/core/geo/locationFreshness';
import { useAppActive } from '@/core/screen/useAppActive';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import type { Ride } from '@/rides/record/ride';
import { useRidePhase } from '../screen/ridePhase';
import { type FollowPose, nextFollowStep } from './followStep';
import { useRideGuide, useRideNavigation } from './RideGuide';
import { tripFraming } from './tripFraming';

interface Props {
  map: RefObject<GoongMapHandle | null>;
  ride: Ride;
  isRelay: boolean;
  runningRide: Ride | null;
  /** The route of the whole trip. */
  route: RoutePreview | null;
  /** The map has moved to the driver. */
  onDriverShown: () => void;
}

/** Moves the map. A component of its own, so that a new position does not draw the map again. */
export function RideCamera({ map, ...shown }: Props) {
  useTripFraming(map, shown);
  useFollowing(map);
  return null;
}

function useTripFraming(map: Props['map'], { onDriverShown, ...shown }: Omit<Props, 'map'>) {
  const { position } = useRideGuide();
  const { mode } = useRideNavigation();
  const phase = useRidePhase(shown.ride);
  const isFocused = useIsFocused();
  const isShown = useAppActive() && isFocused;
  const framedKey = useRef('');

  useEffect(() => {
    if (mode) framedKey.current = ''; // when the guidance ends, the driver sees again where they are
    if (mode || !isShown || !map.current) return;
    // A step of the ride has just read a position, which may be newer.
    const driver = newerOf(position, getLastKnownCoords());
    const isDriverFresh = isUsableDriverLocation(driver, isSimulatorRuntime());
    const framing = tripFraming({ ...shown, phase, driver, isDriverFresh });
    if (!framing || framing.key === framedKey.current) return;
    framedKey.current = framing.key;
    const { points, focus, zoomLevel } = framing;
    map.current.fitToCoordinates(points, { focus, zoomLevel });
    if (zoomLevel) onDriverShown();
  });
}

const newerOf = (shown: LocationFix | null, known: LocationFix | null) =>
  (known?.sampledAt ?? 0) > (shown?.sampledAt ?? 0) ? known : shown;

/** The camera follows a driver who is guided. */
function useFollowing(map: Props['map']) {
  const { followKey: phaseKey } = useRideNavigation();
  const { guidance } = useRideGuide();
  const { position, heading = null, awaitingLocation = true, fixSampledAt } = guidance ?? {};
  const last = useRef<FollowPose>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new position of the phone may need a step
  useEffect(() => {
    if (!phaseKey) last.current = null;
    if (!phaseKey || !position || awaitingLocation) return;
    const step = nextFollowStep(last.current, { phaseKey, position, heading }, performance.now());
    if (!step) return;

    const { waitMs, durationMs, ...pose } = step;
    const move = () => {
      last.current = { ...pose, at: performance.now() };
      map.current?.animateNavigationCamera(pose, durationMs);
    };
    if (waitMs === 0) return move();
    const timer = setTimeout(move, waitMs);
    return () => clearTimeout(timer);
  }, [map, phaseKey, position?.lat, position?.lng, heading, awaitingLocation, fixSampledAt]);
}
