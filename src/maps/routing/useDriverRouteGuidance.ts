import { useEffect, useMemo, useState } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import type { RoutePreview } from './directionsAnswer';
import { NAV_FIX_MAX_AGE_MS, usableNavigationFix } from './navFixes';
import { type NavGuidance, resolveNavGuidance } from './navGuidance';
import { buildNavRoute, type NavRoute } from './navRoute';
import {
  advanceNavTracking,
  initialNavTracking,
  type NavProgress,
  type NavTrackingState,
  navIsOffRoute,
  splitRouteAtMatch,
} from './navTracking';

export interface DriverRouteGuidance {
  /** The route that the driver follows. It may be older than the newest preview. */
  route: NavRoute | null;
  offRoute: boolean;
  /** The driver has been on the route. */
  hasBegun: boolean;
  progress: NavProgress | null;
  guidance: NavGuidance | null;
  awaitingLocation: boolean;
  fixSampledAt: number | undefined;
  /** Moved onto the route while the driver follows it. */
  position: LatLng | null;
  heading: number | null;
}

/** One phase of the guidance, with the position and the route that it has used last. */
interface Phase {
  key: string | null;
  fix: LocationFix | null;
  route: NavRoute | null;
  tracking: NavTrackingState;
}

const NO_PHASE: Phase = { key: null, fix: null, route: null, tracking: initialNavTracking };

/**
 * Guides a driver along a route. Another phase key (ride, leg, destination, vehicle) starts the guidance anew, null
 * ends it. While `enabled` is false, positions are ignored and the driver's progress is kept.
 */
export function useDriverRouteGuidance(
  phaseKey: string | null,
  enabled: boolean,
  newestFix: LocationFix | null,
  routePreview: RoutePreview | null,
): DriverRouteGuidance {
  const fix = useFreshFix(enabled ? newestFix : null);
  const newRoute = useMemo(() => (phaseKey ? buildNavRoute(routePreview) : null), [phaseKey, routePreview]);

  const [phase, setPhase] = useState(NO_PHASE);
  const now = continuePhase(phase, phaseKey, fix, newRoute);
  if (now !== phase) setPhase(now); // set during the render: in an effect, each position would be drawn twice

  const { tracking } = now;
  const { route } = tracking;
  const offRoute = navIsOffRoute(tracking);
  const match = offRoute ? null : tracking.match;
  const progress = useMemo(() => route && match && splitRouteAtMatch(route, match), [route, match]);
  return {
    route,
    offRoute,
    hasBegun: tracking.match !== null,
    progress,
    guidance: fix && resolveNavGuidance(tracking),
    awaitingLocation: !fix,
    fixSampledAt: tracking.fix?.sampledAt,
    position: match?.point ?? tracking.fix,
    heading: match?.heading ?? tracking.course ?? tracking.fix?.heading ?? null,
  };
}

function continuePhase(phase: Phase, key: string | null, fix: LocationFix | null, route: NavRoute | null): Phase {
  if (!key) return NO_PHASE;
  if (key === phase.key && fix === phase.fix && route === phase.route) return phase;
  const tracking = key === phase.key ? phase.tracking : initialNavTracking;
  return { key, fix, route, tracking: fix ? advanceNavTracking(tracking, fix, route) : tracking };
}

/** The position while it is recent enough to guide. Renders again when it becomes too old. */
function useFreshFix(newest: LocationFix | null): LocationFix | null {
  const [expired, setExpired] = useState<LocationFix | null>(null);
  const fix = newest === expired ? null : usableNavigationFix(newest);

  useEffect(() => {
    if (fix?.sampledAt === undefined) return;
    const timer = setTimeout(() => setExpired(fix), fix.sampledAt + NAV_FIX_MAX_AGE_MS - Date.now());
    return () => clearTimeout(timer);
  }, [fix]);
  return fix;
}
