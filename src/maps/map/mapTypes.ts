import type { ReactNode, Ref } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';

/** The middle of what a map shows and how much it shows, in degrees. */
export interface MapRegion {
  latitude: number;
  longitude: number;
  latitudeDelta: number;
  longitudeDelta: number;
}

/** The camera as markers see it. Heading in degrees clockwise from north, pitch in degrees. */
export interface MapCameraState {
  zoomLevel: number;
  heading: number;
  pitch: number;
}

export interface FitCameraOptions {
  animated?: boolean;
  /** Points whose middle stands at the visual focus; without them, the middle of all points does. */
  focus?: LatLng[];
  zoomLevel?: number;
  maxZoomLevel?: number;
}

/** One step of the camera that follows a driving vehicle. */
export interface NavigationCameraTarget extends LatLng {
  /** Must be the map's `navigationPhaseKey`, or the step is ignored. */
  phaseKey: string;
  heading?: number | null;
  zoomLevel?: number;
}

export type MapCameraRequest =
  | {
      kind: 'fit';
      coords: LatLng[];
      focus?: LatLng[];
      zoomLevel?: number;
      maxZoomLevel?: number;
      durationMs: number;
    }
  | { kind: 'region'; region: MapRegion; durationMs: number }
  | { kind: 'nav'; opts: NavigationCameraTarget; durationMs: number };

/** The only way for a screen to move the map. Asked before the map can draw, it comes true once it does. */
export interface GoongMapHandle {
  animateToRegion(region: MapRegion, durationMs?: number): void;
  /** Frames the points in what the bars and sheets leave visible. */
  fitToCoordinates(points: LatLng[], options?: FitCameraOptions): void;
  /** Moves a point to the visual focus at the present zoom. */
  centerOnCoordinate(point: LatLng, durationMs?: number): void;
  animateNavigationCamera(target: NavigationCameraTarget, durationMs?: number): void;
  /** Draws the newest device position at once and asks for a fresh one. */
  refreshUserLocation(): void;
}

export interface GoongMapProps {
  ref?: Ref<GoongMapHandle>;
  style?: StyleProp<ViewStyle>;
  initialRegion?: MapRegion;
  /** Follows the phone's position. */
  showsUserLocation?: boolean;
  /** Draws the followed position; a screen with a marker of its own switches it off. */
  showsUserPuck?: boolean;
  /** The camera follows a vehicle under this key until the user touches the map; a new key follows again. */
  navigationPhaseKey?: string | null;
  highAccuracyLocation?: boolean;
  /** Follows the phone's position also below another page, while the app is in front. */
  listensBelowPages?: boolean;
  /** For a pin that stands still over the map: on a turned or tilted map it would stand for another place. */
  keepsNorthUp?: boolean;
  /** Pixels that the screen's top bar and bottom sheet cover. */
  contentInsetTop?: number;
  contentInsetBottom?: number;
  onUserLocationChange?: (fix: LocationFix) => void;
  /** Given, null included, it stands in for the phone's position where the map asks whether that is centred. */
  currentLocation?: LatLng | null;
  onCurrentLocationCenteredChange?: (isCentered: boolean) => void;
  onRegionChangeStart?: (change: { isUserInteraction: boolean }) => void;
  onRegionChangeComplete?: (region: MapRegion, change: { isUserInteraction: boolean }) => void;
  /** The map is drawn, or will not be. */
  onPresentationReady?: () => void;
  /** Without a cover while the map loads. */
  progressiveReveal?: boolean;
  /** A map that cannot be shown leaves the rest of the screen free: there is more to do on it than to look at the map. */
  retryInPlace?: boolean;
  /** Pixels above `contentInsetBottom` that the screen's own buttons take: the one that tries again stands above them. */
  controlsHeight?: number;
  onPress?: () => void;
  /** Markers and lines. */
  children?: ReactNode;
}
