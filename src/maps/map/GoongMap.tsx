/*
 * Draws the map in a box that is measured first, and joins the hooks for camera, loading and the
 * user's position. The canvas is mounted once the box has a drawable size and the style is
 * resolved, or earlier with `progressiveReveal`. Camera and centring check share one canvas ref,
 * and both are told about the start and end of each camera move. The cover and the retry controls
 * lie above the canvas, as its siblings.
 */
import { useIsFocused } from '@react-navigation/native';
import { useCallback, useImperativeHandle, useRef, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useAppActive } from '@/core/screen/useAppActive';
import { MapCanvas, type MapHandle } from '@/platform/map';
import { COLORS } from '@/ui/theme/tokens';
import { isDrawable } from '../camera/mapCamera';
import { useMapCamera } from '../camera/useMapCamera';
import { useMapLocationCentered } from '../camera/useMapLocationCentered';
import { MapCover, MapRetryButton, MapRetryCard } from './MapCover';
import { MapSelfPuck } from './MapSelfPuck';
import { MapCameraContext } from './mapCameraContext';
import type { GoongMapProps } from './mapTypes';
import { useMapPresentation } from './useMapPresentation';
import { useMapUserPosition } from './useMapUserPosition';

/** The map of both apps. It fills the box that its screen gives it; markers and lines are its children. */
export function GoongMap(props: GoongMapProps) {
  // `progressiveReveal` also leaves out the cover. `retryInPlace` chooses between the small button
  // and the card, so the two are never shown together.
  const { showsUserLocation = false, showsUserPuck = true, progressiveReveal = false, retryInPlace = false } = props;
  const canvas = useRef<MapHandle>(null);
  const [size, setSize] = useState({ width: 0, height: 0 });
  const frame = { ...size, insetTop: props.contentInsetTop ?? 0, insetBottom: props.contentInsetBottom ?? 0 };
  const canDraw = isDrawable(size);
  const isFocused = useIsFocused();
  const isAppActive = useAppActive();

  // Comes before the presentation hook, which needs the camera's functions. The returned
  // `generation` is the canvas's key: a new value discards the canvas and mounts another.
  const camera = useMapCamera(canvas, frame, props);
  const map = useMapPresentation({
    isDrawable: canDraw,
    flushCamera: camera.flush,
    onNewStyle: camera.forgetReportedView,
    onPresentationReady: props.onPresentationReady,
  });
  // In the background nothing is watched. `listensBelowPages` only makes up for a missing focus,
  // for a screen that needs positions while another page covers it.
  const self = useMapUserPosition({
    showsUserLocation,
    isWatched: isAppActive && (isFocused || props.listensBelowPages === true),
    highAccuracy: props.highAccuracyLocation ?? false,
    onFix: props.onUserLocationChange,
  });
  const selfPosition = showsUserLocation ? self.position : null;
  // Only `undefined` falls back to the phone's own position. A `null` from the screen is passed on
  // as it is, which `??` would not do.
  const centered = useMapLocationCentered({
    ...frame,
    canvas,
    location: props.currentLocation === undefined ? selfPosition : props.currentLocation,
    enabled: canDraw && map.isPresented && isAppActive && isFocused,
    onChange: props.onCurrentLocationCenteredChange,
  });
  // The ref's object is rebuilt only when one of these two parts changes, so callers can hold on
  // to it between renders.
  useImperativeHandle(props.ref, () => ({ ...camera.handle, refreshUserLocation: self.refreshUserLocation }), [
    camera.handle,
    self.refreshUserLocation,
  ]);

  const measure = useCallback(({ nativeEvent }: LayoutChangeEvent) => {
    const width = Math.round(nativeEvent.layout.width);
    const height = Math.round(nativeEvent.layout.height);
    if (width === 0 && height === 0) return; // browsers report this for screens hidden below the current one
    // Returning the old object makes React skip the render. Rounding helps here: 389.6 and 390.2
    // both become 390.
    setSize((before) => (before.width === width && before.height === height ? before : { width, height }));
  }, []);
  const { onMoveStart, onMoveEnd } = camera.events(map.isPresented);

  return (
    <View testID="map-box" style={[styles.box, props.style]} onLayout={measure}>
      {canDraw && (map.isResolved || progressiveReveal) && (
        <MapCanvas
          key={`map-style-${map.generation}`}
          ref={canvas}
          mapStyle={map.style}
          initialCamera={camera.defaultCamera}
          keepsNorthUp={props.keepsNorthUp}
          {...map.canvasEvents}
          onMoveStart={(byUser) => {
            // The centring check only has to know that a move began; the camera also needs to know
            // who caused it.
            centered.onCameraMoveStart();
            onMoveStart(byUser);
          }}
          onMoveEnd={(view, byUser) => {
            centered.onCameraSettled();
            onMoveEnd(view, byUser);
          }}
          onPress={props.onPress}
          onTouch={camera.onTouch}
        >
          <MapCameraContext value={camera.published}>
            {showsUserPuck && selfPosition && <MapSelfPuck key={self.puckGeneration} position={selfPosition} />}
            {props.children}
          </MapCameraContext>
        </MapCanvas>
      )}
      {map.hasCover && !progressiveReveal && (
        <MapCover isPresented={map.isPresented} insetTop={frame.insetTop} insetBottom={frame.insetBottom} />
      )}
      {map.isCardDue && retryInPlace && (
        <MapRetryButton insetBottom={frame.insetBottom + (props.controlsHeight ?? 0)} onRetry={map.retry} />
      )}
      <MapRetryCard visible={map.isCardDue && !retryInPlace && isFocused} onRetry={map.retry} />
    </View>
  );
}

/**
 * The background colour is what the user sees while there is neither canvas nor cover.
 */
const styles = StyleSheet.create({ box: { flex: 1, overflow: 'hidden', backgroundColor: COLORS.surface } });
