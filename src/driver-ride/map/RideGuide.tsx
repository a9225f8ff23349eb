import { useIsFocused } from '@react-navigation/native';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { estimateDrivingMinutes, haversineKm } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { useAppActive } from '@/core/screen/useAppActive';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import {
  type RideNavigationMode,
  setRideNavigationMode,
  useRideNavigationChoice,
} from '@/maps/routing/rideNavigationChoice';
import { type DriverRouteGuidance, useDriverRouteGuidance } from '@/maps/routing/useDriverRouteGuidance';
import { useRoutePreview } from '@/maps/routing/useRoutePreview';
import { feedRideMovement } from '@/rides/live/rideMovement';
import type { Ride } from '@/rides/record/ride';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { useRidePhase } from '../screen/ridePhase';
import { guidingRoute, rideTarget, routeTarget } from './rideRoutes';
import { useDriverPosition } from './useDriverPosition';

interface Guide extends TimeLeft {
  /** The driver's position. */
  position: LocationFix | null;
  /** The route to the next point of the ride. */
  route: RoutePreview | null;
  /** The turn-by-turn guidance, while it is on. */
  guidance: DriverRouteGuidance | null;
}

interface TimeLeft {
  /** 0 if it is not known, and for a ride that follows another one. */
  pickupMinutes: number;
  /** During the trip, the minutes to its next point. Null if they are not known. */
  minutesLeft: number | null;
  kmLeft: number | null;
}

interface Navigation {
  /** The driver is on the way with this ride, so they can be guided. */
  isNavigable: boolean;
  /** Null while there is no guidance. */
  mode: RideNavigationMode | null;
  /** Identifies the part of the ride that the guidance is for. */
  phaseKey: string | null;
  /** The same while the camera follows the driver, otherwise null. */
  followKey: string | null;
}

const NOWHERE: Guide = {
  position: null,
  route: null,
  guidance: null,
  pickupMinutes: 0,
  minutesLeft: null,
  kmLeft: null,
};
const GuideContext = createContext(NOWHERE);
const NavigationContext = createContext<Navigation>({
  isNavigable: false,
  mode: null,
  phaseKey: null,
  followKey: null,
});
const TakeFixContext = createContext<(fix: LocationFix) => void>(() => {});

/** Where the driver is, and the route ahead. Components that use this are drawn with each position: keep them small. */
export const useRideGuide = (): Guide => useContext(GuideContext);
/** Whether the driver is guided turn by turn. It changes with their choice, not with their position. */
export const useRideNavigation = (): Navigation => useContext(NavigationContext);
/** For the map, which hands in the positions that it gets from the phone. */
export const useTakeFix = () => useContext(TakeFixContext);

interface Props {
  opened: OpenedRide;
  ride: Ride;
  children: ReactNode;
}

/** Works out position, route and guidance once for the whole page. Only components that use them are drawn again. */
export function RideGuide({ opened, ride, children }: Props) {
  const isRelay = useOpenedRideState(opened, (state) => state.runningRideId !== null);
  const runningRide = useOpenedRideState(opened, (state) => state.runningRide);
  const isFocused = useIsFocused();
  const isAppActive = useAppActive();
  const { newest: position, guiding, takeFix } = useDriverPosition(ride);

  const { isNavigable, mode } = useNavigationChoice(ride, isRelay);
  const isOver = useRidePhase(ride) === 'over';
  const target = isOver ? null : routeTarget(ride, runningRide, mode !== null);
  const phaseKey = mode && target ? target.targetKey : null;
  const [lostPhase, setLostPhase] = useState<string | null>(null);
  const origin = phaseKey ? guiding : (target?.start ?? position);
  const route = useRoutePreview({
    ...target,
    origin,
    vehicleType: ride.vehicleType,
    enabled: isFocused || phaseKey !== null, // below another page, the turns are still announced
    ...(phaseKey && {
      minimumOriginMovementM: 30,
      originSampledAt: guiding?.sampledAt,
      needsReroute: lostPhase === phaseKey,
    }),
  });
  const guidance = useDriverRouteGuidance(phaseKey, isAppActive, guiding, guidingRoute(ride, route));
  const { offRoute } = guidance;
  useEffect(() => setLostPhase(offRoute ? phaseKey : null), [offRoute, phaseKey]);
  useRideProgress(ride, position, route);

  const followKey = isAppActive && isFocused && mode === 'follow' ? phaseKey : null;
  const navigation = useMemo(
    () => ({ isNavigable, mode, phaseKey, followKey }),
    [isNavigable, mode, phaseKey, followKey],
  );
  const timeLeft = timeLeftOf(ride, isRelay, position, route);
  return (
    <TakeFixContext value={takeFix}>
      <NavigationContext value={navigation}>
        <GuideContext value={{ position, route, guidance: phaseKey ? guidance : null, ...timeLeft }}>
          {children}
        </GuideContext>
      </NavigationContext>
    </TakeFixContext>
  );
}

/** Which guidance the driver has chosen. Null while they cannot be guided. */
function useNavigationChoice({ id, status }: Ride, isRelay: boolean) {
  const isActiveRide = useDriverStore(({ activeRide }) => activeRide?.id === id);
  const isNavigable = isActiveRide && !isRelay && (status === 'ACCEPTED' || status === 'ON_RIDE');
  const chosen = useRideNavigationChoice(({ choice }) => (choice?.rideId === id ? choice.mode : null));
  const isOver = status === 'COMPLETED' || status === 'CANCELLED';
  useEffect(() => {
    if (isOver) setRideNavigationMode(id, null);
  }, [id, isOver]);
  return { isNavigable, mode: isNavigable && chosen !== 'overview' ? chosen : null };
}

/** Feeds what the phone shows of the ride outside the app. Only the active ride does so. */
function useRideProgress(ride: Ride, position: LocationFix | null, route: RoutePreview | null) {
  useEffect(() => {
    if (useDriverStore.getState().activeRide?.id === ride.id) feedRideMovement(ride, position, route);
  }, [ride, position, route]);
}

function timeLeftOf(ride: Ride, isRelay: boolean, position: LocationFix | null, route: RoutePreview | null): TimeLeft {
  const { status } = ride;
  const known = route && !route.isFallback ? route : null;
  if (status !== 'ON_RIDE') {
    const leadsToPickup = (status === 'SEARCHING' || status === 'ACCEPTED') && !isRelay;
    return { pickupMinutes: (leadsToPickup && known?.durationMin) || 0, minutesLeft: null, kmLeft: null };
  }
  const { at } = rideTarget(ride);
  return {
    pickupMinutes: 0,
    minutesLeft: position && (known?.durationMin ?? estimateDrivingMinutes(position, at)),
    kmLeft: known?.distanceKm ?? (position && haversineKm(position, at)),
  };
}
