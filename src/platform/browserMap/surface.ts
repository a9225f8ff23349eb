import type { CameraMove, CameraView, LngLat, MapLineLayer } from '../map';

export interface Line {
  points: LngLat[];
  layers: MapLineLayer[];
}

/** Draws the map: with WebGL, or without streets if the browser has none. */
export interface Surface {
  view(): CameraView;
  move(move: CameraMove): void;
  project(point: LngLat): [x: number, y: number];
  setStyle(style: object): void;
  setLine(id: string, line: Line): void;
  removeLine(id: string): void;
  remove(): void;
}

export interface SurfaceOptions {
  container: HTMLElement;
  style: object;
  camera: { center: LngLat; zoom: number };
  keepsNorthUp: boolean;
  on: SurfaceEvents;
}

export interface SurfaceEvents {
  loaded(): void;
  frame(): void;
  fullyDrawn(): void;
  failed(): void;
  moveStart(byUser: boolean): void;
  /** Called before the frame that shows the new camera. */
  moved(): void;
  moveEnd(byUser: boolean): void;
  press(): void;
}
