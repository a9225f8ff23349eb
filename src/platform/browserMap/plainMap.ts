/*
 * Draws lines on a 2D canvas through a camera object that is replaced, not changed, at each step.
 * Gestures, animations, jumps and size changes all go through `show`, which reports the move and
 * asks for a frame. Each frame first advances a running animation, then draws the lines and
 * reports its events. Move events come in pairs, so a running animation is ended before another
 * move starts.
 */
import type { CameraMove } from '../map';
import { centerFor, type FlatCamera, project, unproject } from './mercator';
import type { Line, Surface, SurfaceOptions } from './surface';

/**
 * A finger that stays within this distance of where it went down still counts as a tap.
 */
const TAP_PX = 3;

/** The map for browsers without WebGL. It has no streets, but the same camera, lines, events and gestures. */
export function createPlainMap({ container, style, camera: initial, on }: SurfaceOptions): Surface {
  const canvas = document.createElement('canvas');
  // Without `touchAction: 'none'` the browser would scroll or zoom the page and cancel the pointer
  // events of a drag.
  Object.assign(canvas.style, { width: '100%', height: '100%', touchAction: 'none' });
  canvas.style.background = backgroundOf(style);
  container.append(canvas);

  const lines = new Map<string, Line>();
  let camera: FlatCamera = {
    ...initial,
    bearing: 0,
    pitch: 0,
    padding: { top: 0, bottom: 0 },
    width: container.clientWidth,
    height: container.clientHeight,
  };
  let nextFrame = 0;
  let loaded = false;
  let animation: { from: FlatCamera; to: FlatCamera; startedAt: number; duration: number } | null = null;

  const redraw = () => {
    // Zero means that no frame is pending, so several changes before the next frame share one
    // drawing.
    nextFrame ||= requestAnimationFrame(drawFrame);
  };

  const show = (change: Partial<FlatCamera>) => {
    camera = { ...camera, ...change };
    on.moved();
    redraw();
  };

  function drawFrame(now: number) {
    // Cleared before the animation step, because that step calls `redraw` to get the next frame.
    nextFrame = 0;
    if (animation) animate(animation, now);
    drawLines(canvas, camera, lines.values());
    if (!loaded) {
      loaded = true;
      on.loaded();
    }
    on.frame();
    // While an animation runs, its step has already requested another frame, so the map counts as
    // fully drawn only after the last one.
    if (!nextFrame) on.fullyDrawn();
  }

  function animate({ from, to, startedAt, duration }: NonNullable<typeof animation>, now: number) {
    // A frame's timestamp can be slightly earlier than `startedAt`, which would make the progress
    // negative.
    const progress = Math.min(1, Math.max(0, (now - startedAt) / duration));
    // Fast at first, then slower: after half the time, 1 - 0.5 ** 3 = 87.5% of the way is done.
    show(between(from, to, 1 - (1 - progress) ** 3));
    if (progress === 1) endMove();
  }

  function endMove() {
    // Without this check, every gesture or move that interrupts nothing would report an end
    // without a start.
    if (!animation) return;
    animation = null;
    on.moveEnd(false);
  }

  // The observer also reports the size the box has at the beginning. That requests the first
  // frame, which leads to `on.loaded`.
  const resized = new ResizeObserver(() => show({ width: container.clientWidth, height: container.clientHeight }));
  resized.observe(container);

  const stopGestures = listenToGestures(canvas, {
    camera: () => camera,
    start() {
      endMove();
      on.moveStart(true);
    },
    show,
    end: () => on.moveEnd(true),
    tap: on.press,
  });

  return {
    view() {
      const { center, zoom, bearing, pitch, width, height } = camera;
      // On a turned or tilted map the visible area is no upright rectangle, so the bounds are the
      // smallest box around all four corners.
      const corners = [unproject(camera, [0, 0]), unproject(camera, [width, 0])];
      corners.push(unproject(camera, [0, height]), unproject(camera, [width, height]));
      const longitudes = corners.map(([longitude]) => longitude);
      const latitudes = corners.map(([, latitude]) => latitude);
      return {
        center,
        zoom,
        bearing,
        pitch,
        bounds: [Math.min(...longitudes), Math.min(...latitudes), Math.max(...longitudes), Math.max(...latitudes)],
      };
    },
    move(move) {
      endMove();
      on.moveStart(false);
      const to = moved(camera, move);
      // Without a duration, the start, the move and the end are all reported before this call
      // returns.
      if (move.duration) {
        animation = { from: camera, to, startedAt: performance.now(), duration: move.duration };
        redraw();
      } else {
        show(to);
        on.moveEnd(false);
      }
    },
    project: (point) => project(camera, point),
    setStyle(next) {
      canvas.style.background = backgroundOf(next);
    },
    setLine(id, line) {
      // A line that is set again keeps its place in the drawing order.
      lines.set(id, line);
      redraw();
    },
    removeLine(id) {
      lines.delete(id);
      redraw();
    },
    remove() {
      cancelAnimationFrame(nextFrame);
      nextFrame = -1; // No further frame is requested.
      resized.disconnect();
      stopGestures();
      canvas.remove();
    },
  };
}

/**
 * Zoom, bearing and pitch keep their values if the move leaves them out, but the padding goes back
 * to zero.
 */
function moved(camera: FlatCamera, move: CameraMove): FlatCamera {
  return {
    ...camera,
    center: move.center,
    zoom: move.zoom ?? camera.zoom,
    bearing: move.bearing ?? camera.bearing,
    pitch: move.pitch ?? camera.pitch,
    padding: move.padding ?? { top: 0, bottom: 0 },
  };
}

function between(from: FlatCamera, to: FlatCamera, share: number): Partial<FlatCamera> {
  const mix = (a: number, b: number) => a + (b - a) * share;
  // From 350 to 10 degrees: -340 + 540 = 200, minus 180 gives a turn of 20 instead of -340.
  const turn = ((((to.bearing - from.bearing) % 360) + 540) % 360) - 180; // The shorter way round.
  return {
    center: [mix(from.center[0], to.center[0]), mix(from.center[1], to.center[1])],
    zoom: mix(from.zoom, to.zoom),
    bearing: (from.bearing + turn * share + 360) % 360,
    pitch: mix(from.pitch, to.pitch),
    padding: { top: mix(from.padding.top, to.padding.top), bottom: mix(from.padding.bottom, to.padding.bottom) },
  };
}

function drawLines(canvas: HTMLCanvasElement, camera: FlatCamera, lines: Iterable<Line>) {
  const density = window.devicePixelRatio;
  canvas.width = Math.round(camera.width * density); // Setting the width also clears the canvas.
  canvas.height = Math.round(camera.height * density);
  const pen = canvas.getContext('2d');
  if (!pen) return;
  // Lets the lines be drawn in CSS pixels. Setting the canvas size has also reset the scale and
  // the line style, so they are set for each frame.
  pen.scale(density, density);
  pen.lineCap = 'round';
  pen.lineJoin = 'round';
  for (const { points, layers } of lines) {
    if (points.length < 2) continue;
    const path = new Path2D();
    // On an empty path, the first `lineTo` only sets the starting point.
    for (const point of points) path.lineTo(...project(camera, point));
    for (const layer of layers) {
      pen.strokeStyle = layer.color;
      pen.lineWidth = widthAt(camera.zoom, layer.width);
      pen.globalAlpha = layer.opacity ?? 1;
      pen.stroke(path);
    }
  }
}

/** `width` is a number, or `['interpolate', ['linear'], ['zoom'], zoom, width, zoom, width, …]`. */
export function widthAt(zoom: number, width: number | unknown[]): number {
  if (typeof width === 'number') return width;
  const stops = width.slice(3) as number[];
  // Starting with the first stop as its own lower neighbour gives a share of 1 there, so a lower
  // zoom gets the first width and nothing is divided by zero.
  let [zoomBelow = 0, widthBelow = 1] = stops;
  for (let index = 0; index < stops.length; index += 2) {
    const [zoomAbove = 0, widthAbove = 1] = stops.slice(index);
    if (zoom <= zoomAbove) {
      const share = zoomAbove > zoomBelow ? Math.max(0, (zoom - zoomBelow) / (zoomAbove - zoomBelow)) : 1;
      return widthBelow + (widthAbove - widthBelow) * share;
    }
    [zoomBelow, widthBelow] = [zoomAbove, widthAbove];
  }
  return widthBelow;
}

/**
 * Uses the first background layer. A colour given as an expression cannot be used by CSS here, so
 * it gets the default, like a missing one.
 */
function backgroundOf(style: object): string {
  const { layers = [] } = style as { layers?: { type: string; paint?: { 'background-color'?: unknown } }[] };
  const color = layers.find((layer) => layer.type === 'background')?.paint?.['background-color'];
  return typeof color === 'string' ? color : '#eef0f2';
}

/**
 * What the gestures need from the map. `start` comes before the first `show` and `end` after the
 * last; a tap calls neither.
 */
interface Gestures {
  camera(): FlatCamera;
  start(): void;
  show(change: Partial<FlatCamera>): void;
  end(): void;
  tap(): void;
}

/** One finger drags the map; two fingers or the wheel zoom it. */
function listenToGestures(canvas: HTMLCanvasElement, map: Gestures) {
  const fingers = new Map<number, [x: number, y: number]>();
  let pressedAt: [x: number, y: number] | null = null; // Null once the finger has moved.
  const stop = new AbortController();
  const on = <Type extends 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel' | 'wheel'>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ) => canvas.addEventListener(type, listener, { signal: stop.signal });

  /** The middle of the fingers, and the sum of their distances from it. */
  const grip = () => {
    // For one finger the reach is 0; for two it is the distance between them. There must be at
    // least one finger.
    const all = [...fingers.values()];
    const x = all.reduce((sum, finger) => sum + finger[0], 0) / all.length;
    const y = all.reduce((sum, finger) => sum + finger[1], 0) / all.length;
    const reach = all.reduce((sum, finger) => sum + Math.hypot(finger[0] - x, finger[1] - y), 0);
    return { middle: [x, y] as [x: number, y: number], reach };
  };

  on('pointerdown', (event) => {
    // Keeps the events coming when the finger leaves the canvas.
    canvas.setPointerCapture(event.pointerId);
    fingers.set(event.pointerId, [event.offsetX, event.offsetY]);
    if (fingers.size === 1) pressedAt = [event.offsetX, event.offsetY];
  });

  on('pointermove', (event) => {
    if (!fingers.has(event.pointerId)) return;
    // The finger's stored position stays as it was, so the first real move also makes up for these
    // pixels.
    if (pressedAt && Math.hypot(event.offsetX - pressedAt[0], event.offsetY - pressedAt[1]) < TAP_PX) return;
    if (pressedAt) map.start();
    pressedAt = null;
    const before = grip();
    // Must be read before the finger's new position is stored: this is the place that has to stay
    // under the fingers.
    const held = unproject(map.camera(), before.middle);
    fingers.set(event.pointerId, [event.offsetX, event.offsetY]);
    const after = grip();
    // Fingers that move from 100 to 200 px apart zoom in by log2(2) = 1 level. One finger has no
    // reach and only drags.
    zoomTo(held, after.middle, before.reach && after.reach ? Math.log2(after.reach / before.reach) : 0);
  });

  const release = (event: PointerEvent) => {
    if (!fingers.delete(event.pointerId) || fingers.size > 0) return;
    // A null `pressedAt` means that `start` was called, so the move must be ended. A cancelled
    // press that never moved reports nothing.
    if (!pressedAt) map.end();
    else if (event.type === 'pointerup') map.tap();
    pressedAt = null;
  };
  on('pointerup', release);
  on('pointercancel', release);

  // Each wheel event is a complete move of its own. A `deltaY` of -450 zooms in by one level,
  // around the pointer.
  on('wheel', (event) => {
    event.preventDefault();
    const pixel: [x: number, y: number] = [event.offsetX, event.offsetY];
    map.start();
    zoomTo(unproject(map.camera(), pixel), pixel, -event.deltaY / 450);
    map.end();
  });

  function zoomTo(held: [x: number, y: number], pixel: [x: number, y: number], steps: number) {
    // The zoom is limited before the centre is calculated. Otherwise the map would slide at the
    // lowest and highest zoom.
    const camera = { ...map.camera(), zoom: Math.min(22, Math.max(0, map.camera().zoom + steps)) };
    map.show({ zoom: camera.zoom, center: centerFor(camera, held, pixel) });
  }

  return () => stop.abort();
}
