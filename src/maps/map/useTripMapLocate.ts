import { type RefObject, useState } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { GoongMapHandle } from './mapTypes';

const SPAN_DEGREES = 0.0035;
const MOVE_MS = 450;

/** For the button that moves a trip map to a position. `locateFocused` then stays true until the screen resets it. */
export function useTripMapLocate({ mapRef }: { mapRef: RefObject<GoongMapHandle | null> }) {
  const [locateFocused, setLocateFocused] = useState(false);

  const onLocate = ({ lat, lng }: LatLng) => {
    setLocateFocused(true);
    const region = { latitude: lat, longitude: lng, latitudeDelta: SPAN_DEGREES, longitudeDelta: SPAN_DEGREES };
    mapRef.current?.animateToRegion(region, MOVE_MS);
  };
  return { locateFocused, setLocateFocused, onLocate };
}
