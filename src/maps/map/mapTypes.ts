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

/** How screens move the map. A request made before the map can draw is carried out as soon as it can. */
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
  /** Draws the phone's position. Screens with a marker of their own switch it off. */
  showsUserPuck?: boolean;
  /** While this key is set, the camera follows a vehicle until the user moves the map. A new key follows again. */
  navigationPhaseKey?: string | null;
  highAccuracyLocation?: boolean;
  /** Follows the phone's position also below another page, while the app is in front. */
  listensBelowPages?: boolean;
  /** Prevents turning and tilting, because a pin fixed over the map would then point at another place. */
  keepsNorthUp?: boolean;
  /** Pixels that the screen's top bar and bottom sheet cover. */
  contentInsetTop?: number;
  contentInsetBottom?: number;
  onUserLocationChange?: (fix: LocationFix) => void;
  /** Used instead of the phone's position to report whether that is centred. Null means that there is none. */
  currentLocation?: LatLng | null;
  onCurrentLocationCenteredChange?: (isCentered: boolean) => void;
  onRegionChangeStart?: (change: { isUserInteraction: boolean }) => void;
  onRegionChangeComplete?: (region: MapRegion, change: { isUserInteraction: boolean }) => void;
  /** The map is drawn, or could not be. */
  onPresentationReady?: () => void;
  /** Shows the map while it loads, without a cover. */
  progressiveReveal?: boolean;
  /**
   * If the map cannot be shown, a small retry button appears instead of a card over the whole screen. For screens that
   * are useful without the map.
   */
  retryInPlace?: boolean;
  /** Height of the screen's own buttons above `contentInsetBottom`. The retry button is placed above them. */
  controlsHeight?: number;
  onPress?: () => void;
  /** Markers and lines. */
  children?: ReactNode;
}
