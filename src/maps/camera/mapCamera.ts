import type { StoreApi } from 'zustand';
import type { LatLng } from '@/core/geo/geoMath';
import { isValidHeading } from '@/core/geo/heading';
import type { CameraMove, CameraView, LngLat } from '@/platform/map';
import type { MapCameraRequest, MapCameraState, MapRegion, NavigationCameraTarget } from '../map/mapTypes';
import {
  biasCenterLatitude,
  cameraForCoordinates,
  centerAfterNewInsets,
  latDeltaForZoom,
  navigationCameraPadding,
  regionToZoom,
  visibleBoundsToRegion,
} from './cameraGeometry';

/** The map's own size, and what bars and sheets cover of it, in pixels. */
export interface MapFrame {
  width: number;
  height: number;
  insetTop: number;
  insetBottom: number;
}

interface Options {
  /** Moves the renderer's camera. Returns false while there is no renderer. */
  move(move: CameraMove): boolean;
  published: StoreApi<MapCameraState>;
  /** What the map shows if there is neither a request nor an initial region. */
  defaultCamera: { center: LngLat; zoom: number };
}

const MIN_WIDTH_PX = 64;
const MIN_HEIGHT_PX = 120;
const MIN_REGION_SPAN = 0.0014; // degrees; a smaller region is shown at this span
const NAVIGATION_ZOOM = 18;
const NAVIGATION_PITCH = 55;

const LEAST_DIFFERENCE = 0.001;

/** Allows small differences: renderers round the requested values, and report west as -90 instead of 270 degrees. */
function looksTheSame(a: MapCameraState, b: MapCameraState): boolean {
  const turn = (((a.heading - b.heading) % 360) + 540) % 360;
  const differences = [a.zoomLevel - b.zoomLevel, a.pitch - b.pitch, turn - 180];
  return differences.every((difference) => Math.abs(difference) < LEAST_DIFFERENCE);
}

export const isDrawable = ({ width, height }: Pick<MapFrame, 'width' | 'height'>): boolean =>
  width >= MIN_WIDTH_PX && height >= MIN_HEIGHT_PX;

export type MapCamera = ReturnType<typeof createMapCamera>;

/**
 * The camera of one map. It keeps the screen's last request in view when the sheet, the size or the map itself changes.
 * After the user has moved the map, it keeps the user's view instead, until the screen's next request.
 */
export function createMapCamera({ move, published, defaultCamera }: Options) {
  let frame: MapFrame = { width: 0, height: 0, insetTop: 0, insetBottom: 0 };
  let pending: MapCameraRequest | null = null; // requested before the map could draw
  let last: MapCameraRequest | null = null;
  let focus: { point: LatLng; zoom: number } | null = null;
  let zoom = published.getState().zoomLevel;
  let phaseKey: string | null = null;
  let navigationHeading: number | null = null;
  let reported: CameraView | null = null;
  let userView: CameraView | null = null;
  let isMovedByUser = false;
  let isUserDragging = false; // until the map comes to rest

  const publish = (camera: MapCameraState) => {
    if (!looksTheSame(camera, published.getState())) published.setState(camera);
  };
  const isStale = (request: MapCameraRequest) => request.kind === 'nav' && request.opts.phaseKey !== phaseKey;

  /** Brings a point to the visual focus, north up. */
  const look = (point: LatLng, zoomLevel: number, duration: number) => {
    focus = { point, zoom: zoomLevel };
    zoom = zoomLevel;
    publish({ zoomLevel, heading: 0, pitch: 0 });
    const { height, insetTop, insetBottom } = frame;
    const latitudeDelta = latDeltaForZoom(zoomLevel, height, point.lat);
    const latitude = biasCenterLatitude(point.lat, latitudeDelta, height, insetTop, insetBottom);
    return move({ center: [point.lng, latitude], zoom: zoomLevel, bearing: 0, pitch: 0, duration });
  };

  const run = (request: MapCameraRequest): boolean => {
    isMovedByUser = false;
    const before = last;
    last = request;
    switch (request.kind) {
      case 'fit': {
        const { coords, focus: around, zoomLevel, maxZoomLevel, durationMs } = request;
        const { width, height, insetTop, insetBottom } = frame;
        const sizes = [height, width, insetTop, insetBottom] as const;
        const fit = cameraForCoordinates(coords, ...sizes, around, zoomLevel, maxZoomLevel);
        const [lng, lat] = fit.focusCoordinate;
        return look({ lat, lng }, fit.zoomLevel, durationMs);
      }
      case 'region': {
        const { latitude, longitude, latitudeDelta } = request.region;
        const zoomLevel = regionToZoom(Math.max(latitudeDelta, MIN_REGION_SPAN));
        return look({ lat: latitude, lng: longitude }, zoomLevel, request.durationMs);
      }
      case 'nav': {
        const isSamePhase = before?.kind === 'nav' && before.opts.phaseKey === request.opts.phaseKey;
        if (!isSamePhase) navigationHeading = null;
        return follow(request.opts, request.durationMs);
      }
    }
  };

  const follow = (target: NavigationCameraTarget, duration: number) => {
    const { lat, lng, heading, zoomLevel = NAVIGATION_ZOOM } = target;
    const bearing = isValidHeading(heading) ? heading : (navigationHeading ?? published.getState().heading);
    navigationHeading = bearing;
    zoom = zoomLevel;
    publish({ zoomLevel, heading: bearing, pitch: NAVIGATION_PITCH });
    const { paddingTop, paddingBottom } = navigationCameraPadding(frame.height, frame.insetTop, frame.insetBottom);
    const padding = { top: paddingTop, bottom: paddingBottom };
    return move({ center: [lng, lat], zoom: zoomLevel, bearing, pitch: NAVIGATION_PITCH, padding, duration });
  };

  /** After the sheet has changed, moves what the user was looking at to the new visual focus. */
  const keepUserView = (before: MapFrame) => {
    if (!reported) return;
    const center = centerAfterNewInsets(reported, before, frame);
    // While the user drags a sheet, its next step comes before the renderer has reported this move.
    if (move({ center, zoom })) reported = { ...reported, center };
  };

  return {
    request(request: MapCameraRequest): void {
      if (isStale(request)) return;
      if (isDrawable(frame)) run(request);
      else pending = request;
    },

    /** The zoom of the map or, while the camera moves, the zoom at the end of the move. */
    zoom: () => zoom,

    /**
     * Positions the camera of a new map. The first of these counts: the pending request, the user's own view, the last
     * request, the initial region, the default. Returns false while there is no camera.
     */
    flush(initialRegion?: MapRegion): boolean {
      if (!isDrawable(frame)) return false;
      const asked = pending && !isStale(pending) ? pending : null;
      pending = null;
      if (asked) return run({ ...asked, durationMs: 0 });
      if (isMovedByUser && userView) {
        const { center, zoom: userZoom, bearing, pitch } = userView;
        return move({ center, zoom: userZoom, bearing, pitch });
      }
      if (last && !isStale(last)) return run({ ...last, durationMs: 0 });
      if (initialRegion) return run({ kind: 'region', region: initialRegion, durationMs: 0 });
      return move(defaultCamera);
    },

    setFrame(next: MapFrame): void {
      const before = frame;
      frame = next;
      if (!isDrawable(next) || before.height === 0) return;
      const isResized = next.width !== before.width || next.height !== before.height;
      const isPlacedAnew =
        next.height !== before.height || next.insetTop !== before.insetTop || next.insetBottom !== before.insetBottom;

      if (isResized && !isMovedByUser && last?.kind === 'fit') run({ ...last, durationMs: 0 });
      else if (!isPlacedAnew) return;
      else if (last?.kind === 'nav') {
        if (!isMovedByUser && !isStale(last)) run({ ...last, durationMs: 0 });
      } else if (focus && !isMovedByUser) look(focus.point, focus.zoom, 0);
      else if (!isUserDragging) keepUserView(before);
    },

    /** From now on, navigation requests with another phase key are ignored. */
    setPhaseKey(key: string | null): void {
      phaseKey = key;
    },
    isNavigating: () => phaseKey !== null,

    /** Stops following the vehicle, because the user has touched the map. */
    releaseNavigation(): void {
      phaseKey = null;
      isMovedByUser = true;
      if (pending?.kind === 'nav') pending = null;
    },

    movedByUser(): void {
      isMovedByUser = true;
    },
    /** The user drags the map. Until it comes to rest, only a request moves the camera. */
    dragStarted(): void {
      isMovedByUser = true;
      isUserDragging = true;
    },

    /** The camera has come to rest. With `keep`, the view is remembered as the user's own. */
    settled(view: CameraView, keep: boolean): MapRegion {
      isUserDragging = false;
      reported = view;
      zoom = view.zoom;
      publish({ zoomLevel: view.zoom, heading: view.bearing, pitch: view.pitch });
      if (keep) userView = view;
      return visibleBoundsToRegion(view.center, view.bounds);
    },

    /** A new map replaces this one: the view that the old map reported no longer counts. */
    forgetReportedView(): void {
      reported = null;
      isUserDragging = false;
    },
  };
}
