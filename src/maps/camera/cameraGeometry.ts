import type { LatLng } from '@/core/geo/geoMath';
import type { CameraView, LngLat } from '@/platform/map';
import type { MapRegion } from '../map/mapTypes';

/*
 * Computes cameras for a Web Mercator map whose top and bottom are partly covered by bars and sheets. The visual focus
 * is the middle of the visible band between them; cameras put there what they are meant to show.
 */

/** Where the camera must go so that a point appears at the visual focus. */
export interface CameraFit {
  centerCoordinate: [lng: number, lat: number];
  focusCoordinate: [lng: number, lat: number];
  zoomLevel: number;
}

const WORLD_PX = 512; // at zoom 0
const EARTH_CIRCUMFERENCE_M = 40_075_016.686;
const METERS_PER_DEGREE = 111_320;
const EYE_HEIGHTS = 1.5; // the renderer's eye is that many map heights away from the middle of the map
const MIN_ZOOM = 3;
const MAX_ZOOM = 18;

const FIT_MAX_ZOOM = 16; // a single point is shown with the streets around it
const FIT_MARGIN = 1.5;
const FIT_MIN_SPAN = 0.001; // degrees to each side of the focus
const FIT_WIDTH_FRACTION = 0.92;
const FIT_MIN_WIDTH_PX = 64;
const UNMEASURED_WIDTH_PX = 390;

const MAX_BOTTOM_FRACTION = 0.78;
const MIN_FREE_FRACTION = 0.22;

const clampZoom = (zoom: number) => Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, zoom));

/** The length of a degree of longitude, as a fraction of a degree of latitude. */
export const lngShrink = (lat: number) => Math.max(0.2, Math.cos((lat * Math.PI) / 180));

/** The band between bar and sheet: at least a strip remains, however tall the sheet is. */
function freeBand(height: number, insetTop: number, insetBottom: number) {
  const top = Math.max(0, insetTop);
  const bottom = Math.max(0, Math.min(insetBottom, MAX_BOTTOM_FRACTION * height));
  return { top, height: Math.max(height - top - bottom, MIN_FREE_FRACTION * height) };
}

/** The visual focus as a fraction of the map's height, from the top. */
export function visualFocusTopFraction(height: number, insetTop: number, insetBottom: number): number {
  if (height <= 0) return 0.5;
  const band = freeBand(height, insetTop, insetBottom);
  return (band.top + band.height / 2) / height;
}

/** How far the visual focus lies above the middle of the map, as a fraction of its height. */
export function cameraBiasFrac(height: number, insetTop: number, insetBottom: number): number {
  return height <= 0 ? 0 : 0.5 - visualFocusTopFraction(height, insetTop, insetBottom);
}

/** The camera's latitude that brings `latitude` to the visual focus of a map spanning `latitudeDelta`. */
export function biasCenterLatitude(
  latitude: number,
  latitudeDelta: number,
  height: number,
  insetTop: number,
  insetBottom: number,
): number {
  if (height <= 0 || latitudeDelta <= 0) return latitude;
  return latitude - cameraBiasFrac(height, insetTop, insetBottom) * latitudeDelta;
}

/** The latitude that lies at the visual focus of a camera, for screens with a pin fixed there. */
export function latitudeUnderVisualFocus(
  centerLatitude: number,
  latitudeDelta: number,
  height: number,
  insetTop: number,
  insetBottom: number,
): number {
  return centerLatitude + cameraBiasFrac(height, insetTop, insetBottom) * latitudeDelta;
}

type Band = { height: number; insetTop: number; insetBottom: number };

/**
 * After bars or sheets have changed height: the new centre of the map, so that the point at the old visual focus moves
 * to the new one. Also works for turned and tilted maps.
 */
export function centerAfterNewInsets(
  { center: [lng, lat], zoom, bearing, pitch }: Omit<CameraView, 'bounds'>,
  before: Band,
  now: Band,
): LngLat {
  const px = groundToFocus(before, pitch) - groundToFocus(now, pitch); // towards the upper edge of the screen
  const latPerPx = metersPerPixel(zoom, lat) / METERS_PER_DEGREE;
  const turn = (bearing * Math.PI) / 180;
  return [lng + (px * Math.sin(turn) * latPerPx) / lngShrink(lat), lat + px * Math.cos(turn) * latPerPx];
}

/**
 * From the middle of the map up to its visual focus, in pixels on the ground. Above the middle of a tilted map, one
 * screen pixel covers more ground than in the middle.
 */
function groundToFocus({ height, insetTop, insetBottom }: Band, pitch: number): number {
  const up = cameraBiasFrac(height, insetTop, insetBottom) * height;
  const tilt = (pitch * Math.PI) / 180;
  const eye = EYE_HEIGHTS * height;
  return height <= 0 ? 0 : (up * eye) / (eye * Math.cos(tilt) - up * Math.sin(tilt));
}

export function metersPerPixel(zoom: number, latitude: number): number {
  return (lngShrink(latitude) * EARTH_CIRCUMFERENCE_M) / (WORLD_PX * 2 ** zoom);
}

/** How many degrees of latitude a map of this height spans. */
export function latDeltaForZoom(zoom: number, height: number, latitude: number): number {
  return (Math.max(height, 1) * metersPerPixel(zoom, latitude)) / METERS_PER_DEGREE;
}

export function zoomForLatSpan(span: number, px: number, latitude: number): number {
  return zoomForScale((span * METERS_PER_DEGREE) / Math.max(px, 1), latitude);
}

export function zoomForLngSpan(span: number, px: number, latitude: number): number {
  return zoomForScale((span * METERS_PER_DEGREE * lngShrink(latitude)) / Math.max(px, 1), latitude);
}

function zoomForScale(metersPerPx: number, latitude: number): number {
  return clampZoom(Math.log2((lngShrink(latitude) * EARTH_CIRCUMFERENCE_M) / (WORLD_PX * metersPerPx)));
}

export function regionToZoom(latitudeDelta: number): number {
  return clampZoom(Math.log2(360 / Math.max(latitudeDelta, 0.0001)));
}

export function boundsOf(points: LatLng[]) {
  const lats = points.map(({ lat }) => lat);
  const lngs = points.map(({ lng }) => lng);
  const [minLat, maxLat, minLng, maxLng] = [least(lats), greatest(lats), least(lngs), greatest(lngs)];
  return { minLat, maxLat, minLng, maxLng, midLat: (minLat + maxLat) / 2, midLng: (minLng + maxLng) / 2 };
}

// Spreading a long route into Math.min could exceed the engine's number of arguments.
const least = (values: number[]) => values.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
const greatest = (values: number[]) => values.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY);

/** The camera that shows all points. It is centred on the middle of `focus` or, without that, of the points. */
export function cameraForCoordinates(
  points: LatLng[],
  height: number,
  width: number,
  insetTop: number,
  insetBottom: number,
  focus?: LatLng[],
  zoomLevel?: number,
  maxZoomLevel?: number,
): CameraFit {
  const bounds = boundsOf(points);
  const { midLat, midLng } = focus?.length ? boundsOf(focus) : bounds;
  const reach = (a: number, b: number) => Math.max(Math.abs(a), Math.abs(b), FIT_MIN_SPAN);
  const latSpan = 2 * reach(bounds.maxLat - midLat, bounds.minLat - midLat);
  const lngSpan = 2 * reach(bounds.maxLng - midLng, bounds.minLng - midLng);

  const freeHeight = height > 0 ? freeBand(height, insetTop, insetBottom).height : 1;
  const freeWidth = Math.max(FIT_WIDTH_FRACTION * (width > 0 ? width : UNMEASURED_WIDTH_PX), FIT_MIN_WIDTH_PX);
  const fittingZoom = () =>
    Math.min(
      zoomForLatSpan(FIT_MARGIN * latSpan, freeHeight, midLat),
      zoomForLngSpan(FIT_MARGIN * lngSpan, freeWidth, midLat),
      FIT_MAX_ZOOM,
    );
  const wanted = zoomLevel === undefined ? fittingZoom() : clampZoom(zoomLevel);
  const zoom = maxZoomLevel === undefined ? wanted : Math.min(wanted, clampZoom(maxZoomLevel));

  const latitudeDelta = latDeltaForZoom(zoom, height, midLat);
  return {
    centerCoordinate: [midLng, biasCenterLatitude(midLat, latitudeDelta, height, insetTop, insetBottom)],
    focusCoordinate: [midLng, midLat],
    zoomLevel: zoom,
  };
}

/** Converts the centre and the bounds that the renderer reports to a region. */
export function visibleBoundsToRegion(
  [longitude, latitude]: [lng: number, lat: number],
  [west, south, east, north]: [west: number, south: number, east: number, north: number],
): MapRegion {
  const span = (a: number, b: number) => Math.max(Math.abs(a - b), 0.000001);
  return { latitude, longitude, latitudeDelta: span(north, south), longitudeDelta: span(east, west) };
}

const FOLLOWED_BAND_FRACTION = 0.72;
const UNPADDED_HEIGHT_PX = 64;

/** The padding that holds a followed vehicle low in the visible band, so that the road ahead shows above it. */
export function navigationCameraPadding(
  height: number,
  insetTop: number,
  insetBottom: number,
): { paddingTop: number; paddingBottom: number } {
  if (height <= 0) return { paddingTop: 0, paddingBottom: 0 };
  const top = Math.min(height, Math.max(0, insetTop));
  const bottom = Math.max(0, height - Math.max(0, insetBottom));
  const anchor = top < bottom ? top + (bottom - top) * FOLLOWED_BAND_FRACTION : (top + bottom) / 2;
  const limit = Math.max(0, height - UNPADDED_HEIGHT_PX);
  const offset = Math.min(limit, Math.max(-limit, Math.round(2 * anchor - height)));
  return { paddingTop: Math.max(0, offset), paddingBottom: Math.max(0, -offset) };
}
