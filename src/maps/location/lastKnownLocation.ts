import { isSimulatorRuntime } from '@/core/config/appVariant';
import type { LocationFix } from '@/core/geo/locationFix';
import { resolveWithin } from '@/platform/resolveWithin';
import { storage } from '@/platform/storage';
import type { Unsubscribe } from '@/platform/types';
import { DEFAULT_POINT } from '../places/vietnamArea';
import { sanitizeAppCoords } from './locationSample';

const STORAGE_KEY = '@kivra/last_known_coords';
const WRITE_DELAY_MS = 1_500;
const READ_LIMIT_MS = 2_500;
const STORED_MAX_AGE_MS = 24 * 3_600_000;

const listeners = new Set<(fix: LocationFix) => void>();
let known: LocationFix | null = null;
let restoring: Promise<LocationFix | null> | undefined;
let writeTimer: ReturnType<typeof setTimeout> | undefined;

/** The last position that the app has received, without any wait. */
export function getLastKnownCoords(): LocationFix | null {
  return known;
}

/** Calls the listener with every position that the app receives, whichever screen asked for it. */
export function subscribeLocationFix(listener: (fix: LocationFix) => void): Unsubscribe {
  const own = (fix: LocationFix) => listener(fix); // lets the same function be registered twice
  listeners.add(own);
  return () => void listeners.delete(own);
}

export function rememberFix(fix: LocationFix): LocationFix {
  known = fix;
  clearTimeout(writeTimer);
  writeTimer = setTimeout(storeKnownFix, WRITE_DELAY_MS); // written once no newer position has come for a moment
  for (const listener of [...listeners]) listener(fix);
  return fix;
}

function storeKnownFix() {
  if (!known) return;
  const { lat, lng, heading = null } = known;
  storage.set(STORAGE_KEY, JSON.stringify({ lat, lng, heading, savedAt: Date.now() })).catch(() => {});
}

export function forgetLastKnownCoords(): Promise<void> {
  known = null;
  clearTimeout(writeTimer);
  return storage.remove(STORAGE_KEY);
}

/** Restores the position of the last run, unless the app has already received one in this run. */
export function hydrateLastKnownCoords(): Promise<LocationFix | null> {
  if (known) return Promise.resolve(known);
  restoring ??= restore().finally(() => {
    restoring = undefined;
  });
  return restoring;
}

async function restore(): Promise<LocationFix | null> {
  const stored = readStoredFix(await resolveWithin(storage.get(STORAGE_KEY), READ_LIMIT_MS, null));
  known ??= stored ?? (isSimulatorRuntime() ? { ...DEFAULT_POINT } : null);
  return known;
}

function readStoredFix(text: string | null): LocationFix | null {
  try {
    const { lat, lng, heading, savedAt } = JSON.parse(text ?? '');
    const isUsable = Number.isFinite(lat) && Number.isFinite(lng) && Date.now() - savedAt <= STORED_MAX_AGE_MS;
    if (!isUsable || typeof savedAt !== 'number') return null;
    return sanitizeAppCoords({ lat, lng, heading: Number.isFinite(heading) ? heading : null });
  } catch {
    return null;
  }
}
