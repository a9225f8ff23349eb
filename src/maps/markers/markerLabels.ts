import type { LatLng } from '@/core/geo/geoMath';
import type { MapCameraState } from '../map/mapTypes';

export type LabelSide = 'left' | 'right';
export type LabelLevel = 'center' | 'above' | 'below';

export interface LabelPlace {
  /** From -1, left of the pin, to 1, right of it. A value in between is for a label above or below the pin. */
  across: number;
  level: LabelLevel;
}

/** The box around a pin and its label; the anchor is the pin's tip in it. */
export interface MapLabelFrame {
  width: number;
  height: number;
  pinLeft: number;
  pinTop: number;
  labelLeft: number;
  labelTop: number;
  anchor: { x: number; y: number };
}

export const MAP_LABEL_MAX_WIDTH = 150;
/** As tall as the drawn pin. */
export const MAP_LABEL_PIN_HEIGHT = 24;
export const MAP_LABEL_PIN_WIDTH = 36;

const LABEL_MIN_WIDTH = 64;
const LABEL_PADDING = 12;
const CHARACTER_WIDTH = 6.2;
const LABEL_DISTANCE = 34; // from the far edge of the pin's box
const LABEL_TOP = 3;
const LABEL_GAP = 4; // above and below the pin

export function mapLabelWidth(text: string): number {
  return Math.min(MAP_LABEL_MAX_WIDTH, Math.max(LABEL_MIN_WIDTH, text.length * CHARACTER_WIDTH + LABEL_PADDING));
}

export function interactiveMapLabelFrame(
  labelWidth: number,
  labelHeight: number,
  { across, level }: LabelPlace,
): MapLabelFrame {
  // `labelX` and `labelY` count from the corner of the pin's box, the result from the corner of the whole frame.
  const middle = (MAP_LABEL_PIN_WIDTH - labelWidth) / 2;
  const labelX = middle + across * (LABEL_DISTANCE - middle);
  const labelY = { above: -labelHeight - LABEL_GAP, below: MAP_LABEL_PIN_HEIGHT + LABEL_GAP, center: LABEL_TOP }[level];
  const left = Math.min(0, labelX);
  const top = Math.min(0, labelY);
  const width = Math.max(MAP_LABEL_PIN_WIDTH, labelX + labelWidth) - left;
  const height = Math.max(MAP_LABEL_PIN_HEIGHT, labelY + labelHeight) - top;
  return {
    width,
    height,
    pinLeft: 0 - left,
    pinTop: 0 - top,
    labelLeft: labelX - left,
    labelTop: labelY - top,
    anchor: { x: (MAP_LABEL_PIN_WIDTH / 2 - left) / width, y: (MAP_LABEL_PIN_HEIGHT - top) / height },
  };
}

const CLOSE_X_PX = 2 * MAP_LABEL_MAX_WIDTH + 32;
const CLOSE_Y_PX = 40;
const CLEARANCE_PX = 2;

/** If the labels of two pins would overlap, the pickup's label goes below its pin, and the other one above. */
export function labelVerticalPositionForPair(
  point: LatLng,
  peer: LatLng | null | undefined,
  kind: string,
  camera: MapCameraState,
  labelHeight = 0,
): LabelLevel {
  const way = peer && wayOnScreen(point, peer, camera);
  if (!way) return 'center';
  if (Math.abs(way.x) > CLOSE_X_PX || Math.abs(way.y) > Math.max(CLOSE_Y_PX, labelHeight + CLEARANCE_PX))
    return 'center';
  return kind === 'pickup' ? 'below' : 'above';
}

/** The way from one point to the other on the screen, in pixels. Null if a point or the camera is not known. */
export function wayOnScreen(from: LatLng, to: LatLng, camera: MapCameraState): { x: number; y: number } | null {
  const { zoomLevel, heading, pitch } = camera;
  if (![from.lat, from.lng, to.lat, to.lng, zoomLevel, heading, pitch].every(Number.isFinite)) return null;

  const worldPx = 512 * 2 ** clamp(zoomLevel, 0, 24);
  const east = ((((to.lng - from.lng + 540) % 360) - 180) / 360) * worldPx; // the shorter way round
  const south = (mercatorY(to.lat) - mercatorY(from.lat)) * worldPx;
  const turn = radians(heading);
  return {
    x: east * Math.cos(turn) + south * Math.sin(turn),
    y: (south * Math.cos(turn) - east * Math.sin(turn)) * Math.cos(radians(clamp(pitch, 0, 60))),
  };
}

/** If two pins of a trip are close, the earlier pin has its label below, and the later one above. */
export function labelLevelOnTrip(
  point: LatLng,
  trip: LatLng[],
  camera: MapCameraState,
  labelHeight?: number,
): LabelLevel {
  const place = trip.indexOf(point);
  const isClose = (peer: LatLng) =>
    labelVerticalPositionForPair(point, peer, 'pickup', camera, labelHeight) !== 'center';
  if (trip.slice(0, Math.max(0, place)).some(isClose)) return 'above';
  return place >= 0 && trip.slice(place + 1).some(isClose) ? 'below' : 'center';
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;
const clamp = (value: number, least: number, greatest: number) => Math.min(greatest, Math.max(least, value));

/** 0 to 1 from north to south. */
function mercatorY(lat: number): number {
  const sin = Math.sin(radians(clamp(lat, -85.051129, 85.051129)));
  return 0.5 - Math.log((1 + sin) / (1 - sin)) / (4 * Math.PI);
}

const SAME_LONGITUDE = 0.00001; // degrees

/** The side towards the middle of the trip, where the edge of the map does not cut off the label. */
export function labelSideTowardTripCenter(point: LatLng, tripPoints: LatLng[], fallback: LabelSide): LabelSide {
  const longitudes = tripPoints.map(({ lng }) => lng).filter(Number.isFinite);
  if (longitudes.length === 0 || !Number.isFinite(point.lng)) return fallback;
  const middle = (Math.min(...longitudes) + Math.max(...longitudes)) / 2;
  if (Math.abs(point.lng - middle) <= SAME_LONGITUDE) return fallback;
  return point.lng < middle ? 'right' : 'left';
}

/** The picture of a vehicle grows with the zoom, like the streets. */
export function driverMarkerSizeForZoom(zoom: number): { width: number; height: number } {
  const width = Math.round(10 + 28 * clamp((zoom - 8) / 10, 0, 1));
  return { width, height: Math.round((width * 30) / 19) };
}
