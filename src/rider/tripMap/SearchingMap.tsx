import { useIsFocused } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import { GoongMap } from '@/maps/map/GoongMap';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { GoongDriverMarker } from '@/maps/markers/GoongDriverMarker';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import type { Ride } from '@/rides/record/ride';
import type { SheetLayout } from '../booking/useSheetLayout';
import { regionAround } from './bookingFraming';
import { RiderSearchRadar } from './RiderSearchRadar';
import { searchingMapFrame } from './tripMapFrame';
import { useSearchingDriverMarkers } from './useSearchingDriverMarkers';
import { useTripPoints } from './useTripPoints';

const SPAN = 0.008; // degrees: the streets around the rider

interface SearchingMapProps {
  ride: Ride;
  sheet: SheetLayout;
  /** The map has been drawn. */
  onDrawn(): void;
}

/** The map during the search for a driver, with the pickup in its middle. */
export function SearchingMap({ ride, sheet, onDrawn }: SearchingMapProps) {
  const map = useRef<GoongMapHandle>(null);
  const { pickup } = useTripPoints(ride);
  const { lat, lng } = pickup ?? {};
  useEffect(() => {
    if (lat !== undefined && lng !== undefined) map.current?.animateToRegion(regionAround({ lat, lng }, SPAN), 0);
  }, [lat, lng]);

  return (
    <GoongMap
      ref={map}
      initialRegion={pickup ? regionAround(pickup, SPAN) : undefined}
      {...searchingMapFrame(sheet)}
      progressiveReveal
      retryInPlace
      showsUserLocation
      showsUserPuck={false}
      onPresentationReady={onDrawn}
    >
      <NearbyDrivers ride={ride} />
      {pickup && (
        <GoongMarker id={`rider-search-pickup-${ride.id}`} kind="user" coordinate={pickup} title="Điểm đón">
          <RiderSearchRadar />
        </GoongMarker>
      )}
    </GoongMap>
  );
}

/** Drivers near the pickup, asked for while the rider looks at the screen. */
function NearbyDrivers({ ride }: { ride: Ride }) {
  const isSearching = ride.status === 'SEARCHING';
  const isFocused = useIsFocused();
  const drivers = useSearchingDriverMarkers({ rideId: ride.id, enabled: isSearching && isFocused });
  const seen = new Map<string, number>();
  return drivers.map((position) => {
    const place = `nearby-driver-${ride.id}-${position.lat.toFixed(3)}-${position.lng.toFixed(3)}`;
    const before = seen.get(place) ?? 0; // several drivers may be in one place, and each needs an id of its own
    seen.set(place, before + 1);
    const id = before === 0 ? place : `${place}-${before + 1}`;
    return <GoongDriverMarker key={id} id={id} coordinate={position} vehicleType={ride.vehicleType} />;
  });
}
