import { isSimulatorRuntime } from '@/core/config/appVariant';
import { isLatLng, type LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import type { Unsubscribe } from '@/platform/types';
import { rememberFix } from './lastKnownLocation';

const listeners = new Set<(fix: LocationFix) => void>();
let override: LocationFix | null = null;

/** The position that was set for the simulator; it replaces every position of the device. */
export function getSimulatorOverride(): LocationFix | null {
  return override;
}

export function onSimulatorOverride(listener: (fix: LocationFix) => void): Unsubscribe {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Sets the position of a simulator. False on a phone, and for an invalid point. */
export function applySimulatorLocationOverride(point: LatLng): boolean {
  if (!isSimulatorRuntime() || !isLatLng(point)) return false;
  override = { lat: point.lat, lng: point.lng };
  rememberFix(override);
  for (const listener of [...listeners]) listener(override);
  return true;
}
