import { useCallback, useEffect, useRef, useState } from 'react';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import type { MapCanvasProps } from '@/platform/map';
import { useLatest } from '@/platform/useLatest';
import { EMPTY_MAP_STYLE, type MapStyle } from './mapStyle';
import { forceRetryGoongMapStyle, getLoadedMapStyle, subscribeGoongMapStyle } from './mapStyleService';

const FIRST_FLUSH_MS = 50;
const FLUSH_MS = 80;
const FIRST_FRAME_LIMIT_MS = 12_000;

interface Options {
  /** The box is large enough for a map. If not, no map is mounted. */
  isDrawable: boolean;
  /** Positions the camera; false while there is none. */
  flushCamera: () => boolean;
  /** A new map replaces the old one, whose reported camera no longer counts. */
  onNewStyle: () => void;
  onPresentationReady?: () => void;
}

/** Presented: the user has seen a frame of the present map, with its camera in place. */
type Phase = 'loading' | 'presented' | 'unavailable' | 'retrying';

/** For `setPhase`: the first frame may have come since the last render, so the rendered phase may be out of date. */
const unlessPresented = (next: Phase) => (before: Phase) => (before === 'presented' ? before : next);

/** Which map is drawn, and when the user may see it. */
export function useMapPresentation({ isDrawable, flushCamera, onNewStyle, onPresentationReady }: Options) {
  const [phase, setPhase] = useState<Phase>('loading');
  const isPresented = phase === 'presented';
  const progress = useRef({ isLoaded: false, isFlushed: false }); // of the present map
  const beginAnew = useCallback(() => {
    progress.current = { isLoaded: false, isFlushed: false };
  }, []);
  const flush = useCallback(() => {
    if (flushCamera()) progress.current.isFlushed = true;
  }, [flushCamera]);

  const { style, isResolved, generation, applyStyle, drawAfresh } = useDrawing(
    useCallback(() => {
      beginAnew();
      onNewStyle();
      setPhase((before) => (before === 'retrying' ? before : 'loading'));
    }, [beginAnew, onNewStyle]),
  );
  const hasStreets = isResolved && style !== EMPTY_MAP_STYLE;

  useEffect(() => {
    if (!isDrawable) return;
    const timer = setTimeout(flush, FIRST_FLUSH_MS);
    return () => {
      clearTimeout(timer);
      beginAnew(); // the map was unmounted
      setPhase((before) => (before === 'presented' ? 'loading' : before));
    };
  }, [isDrawable, flush, beginAnew]);

  useEffect(() => {
    if (!isDrawable || generation === 0) return;
    const timer = setTimeout(flush, FLUSH_MS);
    return () => clearTimeout(timer);
  }, [isDrawable, generation, flush]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new map gets the full time limit
  useEffect(() => {
    if (!isDrawable || isPresented || !hasStreets) return;
    const timer = setTimeout(() => setPhase(unlessPresented('unavailable')), FIRST_FRAME_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [isDrawable, isPresented, hasStreets, style, generation]);

  const isSettled = isPresented || phase === 'unavailable' || (isResolved && !hasStreets);
  useEffect(() => {
    if (isSettled) onPresentationReady?.();
  }, [isSettled, onPresentationReady]);

  const firstFrame = useOnceReported('map_first_frame');
  const loadFailed = useOnceReported('map_load_failed');
  const present = () => {
    const { isLoaded, isFlushed } = progress.current;
    if (isPresented || !hasStreets || !isLoaded || !isFlushed) return;
    setPhase('presented');
    firstFrame();
  };
  const canvasEvents: Pick<MapCanvasProps, 'onLoaded' | 'onFrame' | 'onFullyDrawn' | 'onFailed'> = {
    onLoaded() {
      progress.current.isLoaded = true;
      flush();
      setPhase(unlessPresented('loading'));
    },
    onFrame: present,
    onFullyDrawn() {
      progress.current.isLoaded = true;
      present();
    },
    onFailed() {
      loadFailed();
      if (!hasStreets) return;
      progress.current.isLoaded = false;
      setPhase('unavailable');
    },
  };

  const isRetrying = useRef(false);
  const retry = async () => {
    if (isRetrying.current) return;
    isRetrying.current = true;
    beginAnew();
    setPhase('retrying');
    if (hasStreets) drawAfresh();
    const next = await forceRetryGoongMapStyle().catch(() => EMPTY_MAP_STYLE);
    if (next === EMPTY_MAP_STYLE) setPhase((before) => (before === 'retrying' ? 'loading' : before));
    applyStyle(next);
    isRetrying.current = false;
  };

  const isCardDue = phase === 'unavailable' || (isResolved && !hasStreets && phase === 'loading');
  return {
    style,
    isResolved,
    generation,
    isPresented,
    hasCover: !isCardDue && (hasStreets || !isResolved),
    isCardDue,
    canvasEvents,
    retry,
  };
}

interface Drawing {
  style: MapStyle;
  /** The style service has answered, if only with the empty style. */
  isResolved: boolean;
  /** Changes with each new map. */
  generation: number;
}

/** Null for the empty style: the provider may have recovered, so each map that opens asks again. */
function loadedStreets(): MapStyle | null {
  const loaded = getLoadedMapStyle();
  return loaded === EMPTY_MAP_STYLE ? null : loaded;
}

/** The style that is drawn. Another style needs a new map. */
function useDrawing(onChange: () => void) {
  const [drawing, setDrawing] = useState((): Drawing => {
    const loaded = loadedStreets();
    return { style: loaded ?? EMPTY_MAP_STYLE, isResolved: loaded !== null, generation: 0 };
  });
  const drawn = useLatest(drawing.style);

  const applyStyle = useCallback(
    (style: MapStyle) => {
      if (style !== drawn.current) onChange();
      setDrawing((before) => {
        if (style !== before.style) return { style, isResolved: true, generation: before.generation + 1 };
        return before.isResolved ? before : { ...before, isResolved: true };
      });
    },
    [drawn, onChange],
  );

  useEffect(() => {
    let isMounted = true;
    const apply = (style: MapStyle) => isMounted && applyStyle(style);
    const unsubscribe = subscribeGoongMapStyle(apply);
    const loaded = loadedStreets();
    if (loaded) apply(loaded);
    else forceRetryGoongMapStyle().then(apply);
    return () => {
      isMounted = false;
      unsubscribe();
    };
  }, [applyStyle]);

  const drawAfresh = () => setDrawing((before) => ({ ...before, generation: before.generation + 1 }));
  return { ...drawing, applyStyle, drawAfresh };
}

function useOnceReported(event: string): () => void {
  const isReported = useRef(false);
  return () => {
    if (!isReported.current) accessDiag('AD06', event);
    isReported.current = true;
  };
}
