import type { LngLat } from '../map';

/** A camera above the flat world map, and the size of the box that shows the map. */
export interface FlatCamera {
  center: LngLat;
  zoom: number;
  bearing: number;
  pitch: number;
  padding: { top: number; bottom: number };
  width: number;
  height: number;
}

type Pair = [x: number, y: number];

const WORLD_PX = 512; // The width of the world at zoom 0.
const RADIANS = Math.PI / 180;

/** The pixel of the box that shows a point. */
export function project(camera: FlatCamera, point: LngLat): Pair {
  const { sin, cos, tiltSin, tiltCos, distance, focus } = lens(camera);
  const [x, y] = toWorld(point);
  const [centerX, centerY] = toWorld(camera.center);
  const scale = WORLD_PX * 2 ** camera.zoom;
  const right = ((x - centerX) * cos + (y - centerY) * sin) * scale;
  const down = ((y - centerY) * cos - (x - centerX) * sin) * scale;
  const nearness = distance / (distance - down * tiltSin); // On a tilted map, the lower half is closer to the camera.
  return [focus[0] + right * nearness, focus[1] + down * tiltCos * nearness];
}

/** The point that a pixel of the box shows. */
export function unproject(camera: FlatCamera, [pixelX, pixelY]: Pair): LngLat {
  const { sin, cos, tiltSin, tiltCos, distance, focus } = lens(camera);
  const scale = WORLD_PX * 2 ** camera.zoom;
  const fromFocus = pixelY - focus[1];
  const down = (fromFocus * distance) / (distance * tiltCos + fromFocus * tiltSin);
  const right = ((pixelX - focus[0]) * (distance - down * tiltSin)) / distance;
  const [centerX, centerY] = toWorld(camera.center);
  return fromWorld([centerX + (right * cos - down * sin) / scale, centerY + (down * cos + right * sin) / scale]);
}

/** The centre that the camera needs for `pixel` to show `point`. */
export function centerFor(camera: FlatCamera, point: LngLat, pixel: Pair): LngLat {
  const [x, y] = toWorld(point);
  const [underX, underY] = toWorld(unproject(camera, pixel));
  const [centerX, centerY] = toWorld(camera.center);
  return fromWorld([centerX + x - underX, centerY + y - underY]);
}

function lens({ bearing, pitch, padding, width, height }: FlatCamera) {
  return {
    sin: Math.sin(bearing * RADIANS),
    cos: Math.cos(bearing * RADIANS),
    tiltSin: Math.sin(pitch * RADIANS),
    tiltCos: Math.cos(pitch * RADIANS),
    distance: height * 1.5, // From the camera to the middle of the map, as on the WebGL map.
    focus: [width / 2, (height + padding.top - padding.bottom) / 2] as Pair,
  };
}

/** Web Mercator: 0 to 1 from west to east and from north to south. */
function toWorld([longitude, latitude]: LngLat): Pair {
  const north = Math.log(Math.tan(Math.PI / 4 + (latitude * RADIANS) / 2));
  return [(longitude + 180) / 360, (1 - north / Math.PI) / 2];
}

function fromWorld([x, y]: Pair): LngLat {
  return [x * 360 - 180, (2 * Math.atan(Math.exp(Math.PI * (1 - 2 * y))) - Math.PI / 2) / RADIANS];
}
