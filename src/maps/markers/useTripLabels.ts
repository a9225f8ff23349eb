import { useWindowDimensions } from 'react-native';
import { TRIP_ADDRESS_TEXT } from '@/rides/display/TripAddressText';
import { useMapCameraState } from '../map/mapCameraContext';
import type { LabelPlace } from './markerLabels';
import { placeTripLabels, type TripPin } from './tripLabels';

const MAX_LINES = 2;
const LABEL_EDGES = 9; // padding and border, above and below the text

/** Where the addresses stand on the surrounding map, in the order of the pins. */
export function useTripLabels(pins: TripPin[]): LabelPlace[] {
  const { fontScale = 1 } = useWindowDimensions();
  const camera = useMapCameraState();
  return placeTripLabels(pins, camera, MAX_LINES * TRIP_ADDRESS_TEXT.lineHeight * fontScale + LABEL_EDGES);
}
