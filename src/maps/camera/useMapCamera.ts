/*
 * Creates one camera controller for a mounted map and connects it to the screen on one side and
 * the renderer on the other. Screen calls on `handle` become requests to the camera, which reaches
 * the map only through `move`. The renderer's reports come back through `events`, where the camera
 * takes in each reported move before the screen's callback runs. Layout effects keep the frame and
 * the navigation phase up to date.
 */
import { type RefObject, useCallback, useLayoutEffect, useMemo, useState } from 'react';
import type { MapCanvasProps, MapHandle } from '@/platform/map';
import { useLatest } from '@/platform/useLatest';
import { getLastKnownCoords } from '../location/lastKnownLocation';
import { createPublishedCamera } from '../map/mapCameraContext';
import type { GoongMapHandle, GoongMapProps, MapRegion } from '../map/mapTypes';
import { DEFAULT_POINT } from '../places/vietnamArea';
import { regionToZoom } from './cameraGeometry';
import { createMapCamera, type MapFrame } from './mapCamera';
import { useNavigationRelease } from './useNavigationRelease';

const FIRST_SPAN = 0.02; // degrees around the last known position
const FIRST_ZOOM = 13; // without any position

type Props = Pick<
  GoongMapProps,
  'initialRegion' | 'navigationPhaseKey' | 'onRegionChangeStart' | 'onRegionChangeComplete'
>;

/** The camera of a mounted map. It takes the screen's requests and the renderer's reports. */
export function useMapCamera(canvas: RefObject<MapHandle | null>, frame: MapFrame, props: Props) {
  const latest = useLatest(props);
  // The state is never set again, so the camera and the published store keep their identity while
  // the map is mounted. A later `initialRegion` does not rebuild them; it is passed on by `flush`.
  const [{ camera, published, defaultCamera }] = useState(() => {
    const defaultCamera = firstCamera(props.initialRegion);
    const published = createPublishedCamera({
      zoomLevel: props.initialRegion ? defaultCamera.zoom : FIRST_ZOOM,
      heading: 0,
      pitch: 0,
    });
    // Reads the ref at every move, because the camera exists before the renderer is attached.
    // Without a renderer the answer is false.
    const move = (target: Parameters<MapHandle['moveCamera']>[0]) => canvas.current?.moveCamera(target) ?? false;
    return { camera: createMapCamera({ move, published, defaultCamera }), published, defaultCamera };
  });

  // The effect depends on the four values, so a new frame object with the same numbers does not
  // set the frame again.
  const { width, height, insetTop, insetBottom } = frame;
  useLayoutEffect(
    () => camera.setFrame({ width, height, insetTop, insetBottom }),
    [camera, width, height, insetTop, insetBottom],
  );

  const phaseKey = props.navigationPhaseKey ?? null;
  // A layout effect, because the screen's own effects may send the first step of the new phase in the same update.
  useLayoutEffect(() => camera.setPhaseKey(phaseKey), [camera, phaseKey]);
  const release = useCallback(() => {
    // One drag calls this for every move past 6 px, so calls are let through only while the camera
    // still follows.
    if (!camera.isNavigating()) return;
    camera.releaseNavigation();
    // `onMoveStart` stays silent during navigation, so the takeover is reported here. Reading the
    // props through `latest` keeps `release` stable; a new `release` would rebuild the touch
    // handler and lose a touch in progress.
    latest.current.onRegionChangeStart?.({ isUserInteraction: true });
  }, [camera, latest]);
  const onTouch = useNavigationRelease(phaseKey, release);

  const flush = useCallback(() => camera.flush(latest.current.initialRegion), [camera, latest]);

  const handle = useMemo(
    (): Omit<GoongMapHandle, 'refreshUserLocation'> => ({
      animateToRegion: (region, durationMs = 500) =>
        camera.request({ kind: 'region', region: { ...region }, durationMs }),
      fitToCoordinates(points, { animated = true, focus, zoomLevel, maxZoomLevel } = {}) {
        if (points.length === 0) return;
        const durationMs = animated ? 500 : 0;
        const limits = { zoomLevel, maxZoomLevel, durationMs };
        camera.request({ kind: 'fit', coords: [...points], focus: focus && [...focus], ...limits });
      },
      // A fit of a single point at the present zoom: the centre moves and the zoom stays as it is
      // at the call.
      centerOnCoordinate: (point, durationMs = 400) =>
        camera.request({ kind: 'fit', coords: [point], focus: [point], zoomLevel: camera.zoom(), durationMs }),
      animateNavigationCamera: (target, durationMs = 300) =>
        camera.request({ kind: 'nav', opts: { ...target }, durationMs }),
    }),
    [camera],
  );

  /** The renderer's reports; `isPresented` tells whether the user already sees this map. */
  const events = (isPresented: boolean): Required<Pick<MapCanvasProps, 'onMoveStart' | 'onMoveEnd'>> => ({
    onMoveStart(byUser) {
      if (camera.isNavigating()) return; // camera moves that follow the vehicle are not reported
      if (byUser) camera.dragStarted();
      props.onRegionChangeStart?.({ isUserInteraction: byUser });
    },
    onMoveEnd(view, byUser) {
      // The camera hears of every settled view, even before the map is presented. Only the user's
      // move and the screen's callback depend on `isPresented`.
      const region = camera.settled(view, isPresented);
      if (!isPresented) return;
      if (byUser && !camera.isNavigating()) camera.movedByUser();
      props.onRegionChangeComplete?.(region, { isUserInteraction: byUser });
    },
  });

  return {
    published,
    defaultCamera,
    handle,
    flush,
    forgetReportedView: camera.forgetReportedView,
    onTouch,
    events,
  };
}

/**
 * Picks the start view: the requested region, else the last known position with a span of 0.02
 * degrees, else the default point at zoom 13. Centres are in the order longitude, latitude.
 */
function firstCamera(initialRegion?: MapRegion): { center: [lng: number, lat: number]; zoom: number } {
  if (initialRegion) {
    const { latitude, longitude, latitudeDelta } = initialRegion;
    return { center: [longitude, latitude], zoom: regionToZoom(latitudeDelta) };
  }
  const known = getLastKnownCoords();
  if (known) return { center: [known.lng, known.lat], zoom: regionToZoom(FIRST_SPAN) };
  return { center: [DEFAULT_POINT.lng, DEFAULT_POINT.lat], zoom: FIRST_ZOOM };
}
