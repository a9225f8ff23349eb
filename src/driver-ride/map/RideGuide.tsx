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
  /** The driver's. */
  position: LocationFix | null;
  /** To the next point of the ride. */
  route: RoutePreview | null;
  /** Of a driver who is led turn by turn. */
  guidance: DriverRouteGuidance | null;
}

interface TimeLeft {
  /** 0 while it is not known, and for a ride that follows another one. */
  pickupMinutes: number;
  /** During the trip, to its next point; null while nobody can tell. */
  minutesLeft: number | null;
  kmLeft: number | null;
}

interface Navigation {
  /** The driver is on the way with this ride: they can be led. */
  isNavigable: boolean;
  /** Null while they are not led. */
  mode: RideNavigationMode | null;
  /** Names the way that is led along. */
  phaseKey: string | null;
  /** The same while the camera follows the driver. */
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

/** Where the driver is, and the way ahead. Who asks is drawn with each position: keep it small. */
export const useRideGuide = (): Guide => useContext(GuideContext);
/** Whether the driver is led turn by turn. It changes with their choice, not with their position. */
export const useRideNavigation = (): Navigation => useContext(NavigationContext);
/** For the map, which follows the phone. */
export const useTakeFix = () => useContext(TakeFixContext);

interface Props {
  opened: OpenedRide;
  ride: Ride;
  children: ReactNode;
}

/** Works out position, way and guidance once for the whole screen. Inside, only those who ask are drawn again. */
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
    enabled: isFocused || phaseKey !== null, // below another page, the turns are still said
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

/** How the driver wants to be led, as long as they can be. */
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

/** For what the phone shows of the ride outside the app. A ride that waits for its turn does not interfere. */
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
