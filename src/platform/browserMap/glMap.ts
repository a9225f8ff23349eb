import { type GeoJSONSource, Map as GlMap, type StyleSpecification, setWorkerUrl } from 'maplibre-gl';
import { lineData } from '../mapData';
import type { Line, Surface, SurfaceOptions } from './surface';

/** Throws if the browser has no WebGL. */
export function createGlMap({ container, style, camera, keepsNorthUp, on }: SurfaceOptions): Surface {
  setWorkerUrl('/maplibre-gl-worker.mjs');
  const map = new GlMap({
    ...camera,
    container,
    style: style as StyleSpecification,
    validateStyle: false, // Like on phones, small errors in a provider's style must not stop the map.
    attributionControl: false,
    dragRotate: !keepsNorthUp,
    touchPitch: !keepsNorthUp,
  });
  if (keepsNorthUp) {
    map.touchZoomRotate.disableRotation();
    map.keyboard.disableRotation();
  }
  const lines = new Map<string, Line>();
  let state: 'loading' | 'loaded' | 'removed' = 'loading';

  map.on('load', () => {
    state = 'loaded';
    on.loaded();
  });
  map.on('error', ({ error }) => {
    // The address holds the provider's key and the place.
    console.warn('[map]', error.message.replace(/https?:\S+/g, '…'));
    if (state === 'loading') on.failed();
  });
  map.on('render', on.frame);
  map.on('idle', on.fullyDrawn);
  map.on('movestart', (event) => on.moveStart(isByUser(event)));
  map.on('move', on.moved);
  map.on('moveend', (event) => on.moveEnd(isByUser(event)));
  map.on('click', on.press);

  /** The first turn of the wheel has no `originalEvent`. */
  function isByUser({ originalEvent }: { originalEvent?: unknown }) {
    return Boolean(originalEvent) || map.scrollZoom.isActive();
  }

  // Each style, also the first, comes without our lines. So they are drawn again after each one.
  let hasStyle = false;
  map.on('style.load', () => {
    hasStyle = true;
    for (const [id, line] of lines) drawLine(map, id, line);
  });

  return {
    view() {
      const [[west, south], [east, north]] = map.getBounds().toArray();
      return {
        center: map.getCenter().toArray(),
        zoom: map.getZoom(),
        bearing: (map.getBearing() + 360) % 360,
        pitch: map.getPitch(),
        bounds: [west, south, east, north],
      };
    },
    move({ padding, duration = 0, ...target }) {
      // The map keeps the last padding, so all sides are set.
      const sides = { top: padding?.top ?? 0, bottom: padding?.bottom ?? 0, left: 0, right: 0 };
      if (duration > 0) map.easeTo({ ...target, padding: sides, duration });
      else map.jumpTo({ ...target, padding: sides });
    },
    project(point) {
      const { x, y } = map.project(point);
      return [x, y];
    },
    setStyle(next) {
      hasStyle = false;
      map.setStyle(next as StyleSpecification, { diff: false, validate: false });
    },
    setLine(id, line) {
      const before = lines.get(id);
      lines.set(id, line);
      if (hasStyle && state !== 'removed') drawLine(map, id, line, before);
    },
    removeLine(id) {
      const line = lines.get(id);
      lines.delete(id);
      if (!line || !hasStyle || state === 'removed') return;
      for (const layer of line.layers.toReversed()) map.removeLayer(layer.id);
      map.removeSource(id);
    },
    remove() {
      state = 'removed';
      map.remove();
    },
  };
}

function drawLine(map: GlMap, id: string, line: Line, before?: Line) {
  const source = map.getSource<GeoJSONSource>(id);
  if (!source) map.addSource(id, { type: 'geojson', data: lineData(line.points) });
  else if (line.points !== before?.points) source.setData(lineData(line.points));

  for (const old of before?.layers ?? []) {
    if (!line.layers.some((layer) => layer.id === old.id) && map.getLayer(old.id)) map.removeLayer(old.id);
  }
  for (const layer of line.layers) {
    const paint = {
      'line-color': layer.color,
      'line-width': layer.width as number, // May also be an expression, which the package's types describe in detail.
      'line-opacity': layer.opacity ?? 1,
    };
    if (map.getLayer(layer.id)) {
      for (const [name, value] of Object.entries(paint))
        map.setPaintProperty(layer.id, name as keyof typeof paint, value);
    } else {
      const layout = { 'line-cap': 'round', 'line-join': 'round' } as const;
      map.addLayer({ id: layer.id, type: 'line', source: id, layout, paint });
    }
  }
}
