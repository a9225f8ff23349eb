import { useEffect, useRef, useState } from 'react';
import { useLatest } from '@/platform/useLatest';
import type { RoutePreview } from './directionsAnswer';
import { type RoutePreviewInputs, routeIdentity, startRouteRefresh } from './routeRefresh';

/** The route that a screen shows, refreshed while its origin moves. It disappears at once when the target changes. */
export function useRoutePreview(inputs: RoutePreviewInputs): RoutePreview | null {
  const { enabled = true, origin, originSampledAt, needsReroute } = inputs;
  const identity = enabled ? routeIdentity(inputs) : null;
  const [shown, setShown] = useState<{ identity: string; preview: RoutePreview } | null>(null);
  const refresh = useRef<ReturnType<typeof startRouteRefresh> | null>(null);
  const latest = useLatest(inputs);

  useEffect(() => {
    if (!identity) return;
    const running = startRouteRefresh(
      () => latest.current,
      (preview) => setShown(preview && { identity, preview }),
    );
    refresh.current = running;
    return () => {
      running.stop();
      refresh.current = null;
      setShown(null);
    };
  }, [identity, latest]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: any of these changes may call for a new route.
  useEffect(() => refresh.current?.update(), [origin?.lat, origin?.lng, originSampledAt, needsReroute]);

  return shown?.identity === identity ? shown.preview : null;
}
