import { useIsFocused } from '@react-navigation/native';
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import { useRoutePreview } from '@/maps/routing/useRoutePreview';
import type { Ride } from '@/rides/record/ride';

interface Guide {
  position: LocationFix | null;
  /** From where the driver is, or will be, to the pickup. */
  approach: RoutePreview | null;
  /** 0 while it is not known, and for a ride that follows another one. */
  pickupMinutes: number;
}

const GuideContext = createContext<Guide>({ position: null, approach: null, pickupMinutes: 0 });
const TakeFixContext = createContext<(fix: LocationFix) => void>(() => {});

/** Where the driver is, and the way to the rider. */
export const useRideGuide = (): Guide => useContext(GuideContext);
/** For the map, which follows the phone. */
export const useTakeFix = () => useContext(TakeFixContext);

interface Props {
  ride: Ride;
  /** The ride that this one would follow. */
  runningRide: Ride | null;
  children: ReactNode;
}

/** Works out position and way once for the whole screen. Inside, only those who ask are drawn again. */
export function RideGuide({ ride, runningRide, children }: Props) {
  const [position, setPosition] = useState(getLastKnownCoords);
  const isFocused = useIsFocused();
  const isOffer = ride.status === 'SEARCHING';
  const origin = runningRide?.status === 'ON_RIDE' ? dropoffOf(runningRide) : position;
  const approach = useRoutePreview({
    targetKey: approachKey(ride, runningRide),
    origin,
    destination: { lat: ride.pickupLat, lng: ride.pickupLng },
    vehicleType: ride.vehicleType,
    mode: 'pickup',
    enabled: isFocused && isOffer,
  });
  const guide = useMemo(() => {
    const isKnown = isOffer && !runningRide && approach && !approach.isFallback;
    return { position, approach, pickupMinutes: isKnown ? approach.durationMin : 0 };
  }, [position, approach, isOffer, runningRide]);

  return (
    <TakeFixContext value={setPosition}>
      <GuideContext value={guide}>{children}</GuideContext>
    </TakeFixContext>
  );
}

const dropoffOf = ({ dropoffLat, dropoffLng }: Ride): LatLng => ({ lat: dropoffLat, lng: dropoffLng });

/** A driver who moves keeps the route; the end of the running ride, if it changes, begins another one. */
function approachKey({ id, pickupChangedAt, vehicleType }: Ride, runningRide: Ride | null): string {
  const start = runningRide?.status === 'ON_RIDE' ? [runningRide.dropoffLat, runningRide.dropoffLng] : ['', ''];
  return [id, 'pickup', pickupChangedAt, vehicleType, ...start].join(':');
}
