import { isRecord } from '@/core/api/readFields';

interface MapStyleSource {
  url?: string;
  tiles?: string[];
  [field: string]: unknown;
}

interface MapStyleLayer {
  id: string;
  paint?: Record<string, unknown>;
  [field: string]: unknown;
}

/** The provider's vector style: what the map draws, from where and how. */
export interface MapStyle {
  version: 8;
  sources: Record<string, MapStyleSource>;
  layers: MapStyleLayer[];
  [field: string]: unknown;
}

const MAX_LAYERS = 4_096;

/** Drawn if no style could be loaded. Always this very object: callers compare it by identity. */
export const EMPTY_MAP_STYLE: MapStyle = {
  version: 8,
  sources: {},
  layers: [{ id: 'background', type: 'background', paint: { 'background-color': '#EEEEEA' } }],
};

/** Checks only the fields that the app relies on. */
export function validMapStyle(document: unknown): document is MapStyle {
  if (!isRecord(document) || document.version !== 8) return false;
  const { sources, layers } = document;
  return (
    isRecord(sources) &&
    Object.values(sources).every(isSource) &&
    Array.isArray(layers) &&
    layers.length >= 1 &&
    layers.length <= MAX_LAYERS &&
    layers.every(isLayer)
  );
}

function isSource(value: unknown): value is MapStyleSource {
  if (!isRecord(value)) return false;
  const { url, tiles } = value;
  return (url === undefined || isText(url)) && (tiles === undefined || (Array.isArray(tiles) && tiles.every(isText)));
}

const isLayer = (value: unknown): value is MapStyleLayer =>
  isRecord(value) && isText(value.id) && (value.paint === undefined || isRecord(value.paint));

const isText = (value: unknown): value is string => typeof value === 'string';

/** The phone's renderer refuses dash lists of one number. Changes the style itself. */
export function patchDasharrays(style: MapStyle): MapStyle {
  if (!Array.isArray(style.layers)) return style;
  for (const { paint } of style.layers) {
    const dashes = paint?.['line-dasharray'];
    if (paint && Array.isArray(dashes) && dashes.length < 2) paint['line-dasharray'] = [Number(dashes[0]) || 1, 0];
  }
  return style;
}

/** Adds the tiles key to every address that lacks one. Changes the style itself. */
export function injectMaptilesKey(style: MapStyle, key: string): MapStyle {
  if (!key || !isRecord(style.sources)) return style;
  const withKey = (address: string) =>
    address.includes('api_key=')
      ? address
      : `${address}${address.includes('?') ? '&' : '?'}api_key=${encodeURIComponent(key)}`;
  for (const source of Object.values(style.sources)) {
    if (source.tiles) source.tiles = source.tiles.map(withKey);
    if (source.url) source.url = withKey(source.url);
  }
  return style;
}
