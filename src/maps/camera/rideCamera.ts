import type { LatLng } from '@/core/geo/geoMath';
import { lngShrink, regionToZoom } from './cameraGeometry';

const MIN_SPAN = 0.002; // degrees
const MARGIN = 1.5;
const MAX_ZOOM = 16;

/** The closest zoom that shows both the pickup and the driver on the way to it. */
export function pickupApproachZoom(from: LatLng, pickup: LatLng): number {
  const midLat = (from.lat + pickup.lat) / 2;
  const span = Math.max(Math.abs(from.lat - pickup.lat), lngShrink(midLat) * Math.abs(from.lng - pickup.lng), MIN_SPAN);
  return Math.min(MAX_ZOOM, regionToZoom(MARGIN * span));
}

/** The route line to draw. An estimated route has none. */
export function mapRouteCoordinates(route?: { coordinates: LatLng[]; isFallback: boolean } | null): LatLng[] {
  return route && !route.isFallback && route.coordinates.length > 1 ? route.coordinates : [];
}

interface CameraPhase {
  status?: string | null;
  activeRideId?: string | null;
  pickup?: LatLng | null;
  dropoff?: LatLng | null;
  intermediateDestination?: LatLng | null;
  intermediateArrived: boolean;
  driverReady: boolean;
}

/** Changes whenever the map should frame the trip anew. A point that moves by less than a metre does not change it. */
export function buildCameraPhaseKey(phase: CameraPhase): string {
  const place = (point?: LatLng | null) => (point ? `${point.lat.toFixed(5)},${point.lng.toFixed(5)}` : 'none');
  return [
    phase.status || 'idle',
    phase.activeRideId || 'draft',
    place(phase.pickup),
    place(phase.dropoff),
    place(phase.intermediateDestination),
    `arrived${Number(phase.intermediateArrived)}`,
    `driver${Number(phase.driverReady)}`,
  ].join('|');
}
