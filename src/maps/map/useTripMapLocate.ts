import { type RefObject, useState } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { GoongMapHandle } from './mapTypes';

const SPAN_DEGREES = 0.0035;
const MOVE_MS = 450;

/** The button that brings a trip map back to a position; it shows as active until the screen says otherwise. */
export function useTripMapLocate({ mapRef }: { mapRef: RefObject<GoongMapHandle | null> }) {
  const [locateFocused, setLocateFocused] = useState(false);

  const onLocate = ({ lat, lng }: LatLng) => {
    setLocateFocused(true);
    const region = { latitude: lat, longitude: lng, latitudeDelta: SPAN_DEGREES, longitudeDelta: SPAN_DEGREES };
    mapRef.current?.animateToRegion(region, MOVE_MS);
  };
  return { locateFocused, setLocateFocused, onLocate };
}
