import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import { isRecentLocation } from '@/core/geo/locationFreshness';
import { appState, onAppState } from '@/platform/appState';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import type { RoutePreview } from './directionsAnswer';
import { NAV_FIX_MAX_AGE_MS } from './navFixes';
import { getPickupRoutePreview, getRoutePreview } from './routePreview';

export interface RoutePreviewInputs {
  /** Identifies what the route is for, such as ride, phase and destination. Without it there is no route. */
  targetKey?: string | null;
  origin?: LatLng | null;
  destination?: LatLng | null;
  vehicleType?: VehicleType | null;
  /** "pickup" and "vehicle" take only the vehicle's own kind of route. */
  mode?: 'trip' | 'pickup' | 'vehicle';
  enabled?: boolean;
  /** If above 0, the route guides a driver: it is kept until they have moved this far or have left it. */
  minimumOriginMovementM?: number;
  /** When the phone stood at the origin; needed to guide a driver. */
  originSampledAt?: number | null;
  needsReroute?: boolean;
}

const REFRESH_MS = 10_000;
const REPEAT_MS = 30_000;

/** Identifies the route. When it changes, another route is needed. */
export function routeIdentity(inputs: RoutePreviewInputs): string | null {
  const { targetKey, origin, destination, vehicleType, mode = 'trip', minimumOriginMovementM = 0 } = inputs;
  if (!targetKey || !destination || !(origin || minimumOriginMovementM > 0)) return null;
  return JSON.stringify([targetKey, destination.lat, destination.lng, vehicleType, mode]);
}

/**
 * Keeps one route fresh while its origin moves, with one request in ten seconds at most and none in the background.
 * `read` gives the newest inputs; `update` is called whenever they change.
 */
export function startRouteRefresh(read: () => RoutePreviewInputs, show: (preview: RoutePreview | null) => void) {
  const nothingAsked = {
    isWaiting: false,
    askedAt: Number.NEGATIVE_INFINITY,
    askedFrom: null as LatLng | null,
    hasRoute: false,
  };
  let state = { ...nothingAsked }; // each request sets a new object, so that answers to older requests are ignored
  let isActive = appState() === 'active';
  let timer: ReturnType<typeof setTimeout> | undefined;

  const forget = () => {
    state = { ...nothingAsked };
    clearTimeout(timer);
  };

  const update = () => {
    const inputs = read();
    const { origin, destination, minimumOriginMovementM = 0, needsReroute = false } = inputs;
    if (!isActive || state.isWaiting || !origin || !destination) return;

    const isGuiding = minimumOriginMovementM > 0;
    const hasMoved = !state.askedFrom || distanceMeters(state.askedFrom, origin) >= minimumOriginMovementM;
    const wantsRoute = !state.hasRoute || needsReroute;
    if (isGuiding) {
      const sampledAt = inputs.originSampledAt ?? undefined;
      if (!isRecentLocation({ ...origin, sampledAt }, NAV_FIX_MAX_AGE_MS)) return;
      if (!hasMoved && !wantsRoute) return;
    }

    const waitMs = state.askedAt + (hasMoved ? REFRESH_MS : REPEAT_MS) - performance.now();
    if (waitMs <= 0) {
      ask(origin, destination, inputs);
    } else if (isGuiding && wantsRoute) {
      clearTimeout(timer);
      timer = setTimeout(update, waitMs);
    }
  };

  const ask = async (origin: LatLng, destination: LatLng, { mode = 'trip', vehicleType }: RoutePreviewInputs) => {
    clearTimeout(timer);
    const asked = { isWaiting: true, askedAt: performance.now(), askedFrom: origin, hasRoute: false };
    state = asked;
    const preview = await (mode === 'trip' ? getRoutePreview : getPickupRoutePreview)(origin, destination, vehicleType);
    if (state !== asked) return;
    asked.isWaiting = false;
    asked.hasRoute = !preview.isFallback;
    show(preview);
    if (preview.isFallback && (read().minimumOriginMovementM ?? 0) > 0) update();
  };

  const stopListening = onAppState((name) => {
    if (isActive === (name === 'active')) return;
    isActive = !isActive;
    forget();
    show(null);
    update();
  });
  update();

  return {
    update,
    stop() {
      forget();
      stopListening();
    },
  };
}
