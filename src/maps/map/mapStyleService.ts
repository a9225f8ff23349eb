import { steadyNow } from '@/core/clock/steadyNow';
import { accessError } from '@/core/diagnostics/accessClassifiers';
import { accessDiag, beginAccessStep } from '@/core/diagnostics/accessDiagnostics';
import { logWarning } from '@/platform/log';
import type { Unsubscribe } from '@/platform/types';
import { resourceCachePolicy } from '@/ui/images/resourceCachePolicy';
import { withinProviderLimit } from '../places/goongRequest';
import { MapLookupError } from '../places/mapLookupError';
import { GOONG_MAPTILES_KEY, GOONG_STYLE_URL } from '../places/providerSettings';
import { EMPTY_MAP_STYLE, injectMaptilesKey, type MapStyle, patchDasharrays, validMapStyle } from './mapStyle';
import { MAX_FRESH_MS, readMapStyle, storeMapStyle } from './mapStyleStorage';

const PAUSE_AFTER_FAILURE_MS = 300_000;

/**
 * What is known since the last `clearMapStyleCache()`. Requests started before it neither publish nor store their
 * style. Times are those of `steadyNow()`.
 */
interface Generation {
  style: MapStyle | null;
  load: Promise<MapStyle> | null;
  refresh: Promise<MapStyle> | null;
  /** When the empty style had to be published; 0 for a provider's style. */
  fallbackAt: number;
  freshUntil: number;
  retryNotBefore: number;
}

const newGeneration = (): Generation => ({
  style: null,
  load: null,
  refresh: null,
  fallbackAt: 0,
  freshUntil: 0,
  retryNotBefore: 0,
});

let current = newGeneration();
const listeners = new Set<(style: MapStyle) => void>();

export const getLoadedMapStyle = (): MapStyle | null => current.style;

/** Calls the listener with every style that comes into use from now on. */
export function subscribeGoongMapStyle(listener: (style: MapStyle) => void): Unsubscribe {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** The style to draw: the one in use, the phone's copy or the provider's. Never fails, but may be the empty style. */
export function loadGoongMapStyle(): Promise<MapStyle> {
  const generation = current;
  if (generation.style) return Promise.resolve(generation.style);
  generation.load ??= load(generation).finally(() => {
    generation.load = null;
  });
  return generation.load;
}

async function load(generation: Generation): Promise<MapStyle> {
  const copy = GOONG_MAPTILES_KEY ? await readMapStyle(GOONG_STYLE_URL) : null;
  if (generation !== current) return styleInUse();
  if (!copy) return refreshStyle();
  generation.freshUntil = copy.freshUntil;
  const style = publishResolvedStyle(readyToDraw(copy.style, GOONG_MAPTILES_KEY), 0);
  if (steadyNow() >= copy.freshUntil) refreshStyle();
  return style;
}

/** Requests the provider's style. If that fails, the style in use stays; without one, the empty style is used. */
export function refreshStyle(): Promise<MapStyle> {
  const generation = current;
  generation.refresh ??= refresh(generation).finally(() => {
    generation.refresh = null;
  });
  return generation.refresh;
}

async function refresh(generation: Generation): Promise<MapStyle> {
  if (!GOONG_MAPTILES_KEY) accessDiag('AD06', 'map_style_skipped', { reason: 'missing_key' });
  const style = GOONG_MAPTILES_KEY ? await fetchPatchedStyle(GOONG_STYLE_URL, GOONG_MAPTILES_KEY, generation) : null;
  if (generation !== current) return styleInUse();
  if (style) {
    generation.retryNotBefore = 0;
    return publishResolvedStyle(style, 0);
  }
  generation.retryNotBefore = steadyNow() + PAUSE_AFTER_FAILURE_MS;
  if (generation.style && generation.style !== EMPTY_MAP_STYLE) return generation.style;
  logWarning('goong', 'maptiles lỗi — dùng nền rỗng nhẹ. Kiểm tra cài đặt goongMaptilesKey của bản build.');
  return publishResolvedStyle(EMPTY_MAP_STYLE, steadyNow());
}

export async function fetchPatchedStyle(
  styleUrl: string,
  tilesKey: string,
  generation: Generation,
): Promise<MapStyle | null> {
  const endStep = beginAccessStep('AD06', 'map_style');
  const failed = (reason: string, status?: number) => {
    endStep('failed', { reason, status });
    return null;
  };
  try {
    return await withinProviderLimit(async (signal) => {
      const answer = await fetch(styleUrl, { signal });
      accessDiag('AD06', 'map_style_http', { status: answer.status });
      if (!answer.ok) return failed('http_response', answer.status);
      const style: unknown = await answer.json();
      if (!validMapStyle(style)) return failed('invalid_style');
      if (generation !== current) return failed('cancelled');

      const { storable, freshMs } = resourceCachePolicy(answer.headers, MAX_FRESH_MS);
      generation.freshUntil = steadyNow() + (storable ? freshMs : 0);
      storeMapStyle(styleUrl, style, answer.headers, () => generation === current);
      endStep('ready');
      return readyToDraw(style, tilesKey);
    });
  } catch (error) {
    if (error instanceof MapLookupError) return failed(error.kind);
    return failed(error instanceof SyntaxError ? 'invalid_json' : (accessError(error).reason ?? 'unclassified'));
  }
}

const readyToDraw = (style: MapStyle, tilesKey: string) => injectMaptilesKey(patchDasharrays(style), tilesKey);

/** Takes the style into use. If its content is the same as before, nothing is published, so that no map reloads. */
export function publishResolvedStyle(style: MapStyle, fallbackAt: number): MapStyle {
  const before = current.style;
  current.fallbackAt = fallbackAt;
  if (before && (before === style || JSON.stringify(before) === JSON.stringify(style))) return before;
  current.style = style;
  for (const listener of listeners) listener(style);
  return style;
}

/** Called on every return of the app to the foreground. */
export async function retryGoongMapStyleIfFallback(): Promise<MapStyle> {
  const { style, fallbackAt, freshUntil, retryNotBefore } = current;
  if (style === EMPTY_MAP_STYLE) {
    if (steadyNow() - fallbackAt < PAUSE_AFTER_FAILURE_MS) return style;
    clearMapStyleCache();
  } else if (style && steadyNow() >= Math.max(freshUntil, retryNotBefore)) {
    refreshStyle();
  }
  return loadGoongMapStyle();
}

/** For the retry button of a map. */
export function forceRetryGoongMapStyle(): Promise<MapStyle> {
  if (current.style === EMPTY_MAP_STYLE) clearMapStyleCache();
  return loadGoongMapStyle();
}

/** Forgets the style in use and ignores running requests. The phone's copy stays. */
export function clearMapStyleCache(): void {
  current = newGeneration();
}

const styleInUse = () => current.style ?? EMPTY_MAP_STYLE;
