import type { UserRole } from '@/core/config/appVariant';
import { DRIVER_ACTIVE_STATUSES, isDriverActiveStatus } from '@/rides/record/rideStatus';

/** A saved recording. It stays on this phone. */
export interface TripAudioRecord {
  id: string;
  rideId: string;
  /** Who recorded. */
  role: UserRole;
  /** Epoch ms, like `endedAt`. */
  startedAt: number;
  uri: string;
  durationMs: number;
  endedAt: number;
  sizeBytes: number;
  /** Evidence is kept longer, however much room it takes. */
  sosProtected: boolean;
}

const DAY_MS = 86_400_000;

export const TRIP_AUDIO_BIT_RATE = 32_000;
export const TRIP_AUDIO_MAX_DURATION_MS = 4 * 3_600_000;
export const TRIP_AUDIO_RETENTION_MS = 7 * DAY_MS;
export const TRIP_AUDIO_SOS_RETENTION_MS = 30 * DAY_MS;
export const TRIP_AUDIO_CACHE_LIMIT_BYTES = 100 * 1024 * 1024;

/** From the acceptance to the payment: as long as rider and driver have to do with each other. */
export const TRIP_AUDIO_ALLOWED_STATUSES = DRIVER_ACTIVE_STATUSES;
export const canRecordTripAudio = isDriverActiveStatus;

export const tripAudioExpiresAt = (endedAt: number, sosProtected: boolean): number =>
  endedAt + (sosProtected ? TRIP_AUDIO_SOS_RETENTION_MS : TRIP_AUDIO_RETENTION_MS);

/** The recordings that may stay, oldest first. Expired ones go, and the oldest ones if all take too much room. */
export function tripAudioToKeep(records: readonly TripAudioRecord[], now: number): TripAudioRecord[] {
  const unexpired = records
    .filter(({ endedAt, sosProtected }) => tripAudioExpiresAt(endedAt, sosProtected) > now)
    .sort((a, b) => a.endedAt - b.endedAt);
  let totalBytes = unexpired.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0);
  return unexpired.filter(({ sosProtected, sizeBytes }) => {
    if (sosProtected || totalBytes <= TRIP_AUDIO_CACHE_LIMIT_BYTES) return true;
    totalBytes -= sizeBytes;
    return false;
  });
}

/** "02:03"; from an hour on, "1:02:03". */
export function formatRecordingDuration(ms: number): string {
  const seconds = wholeSeconds(ms);
  const hours = Math.floor(seconds / 3_600);
  const rest = [Math.floor((seconds % 3_600) / 60), seconds % 60].map((part) => String(part).padStart(2, '0'));
  return [...(hours > 0 ? [hours] : []), ...rest].join(':');
}

/** The size of a recording of this length. */
export const estimatedTripAudioBytes = (ms: number): number =>
  Math.ceil((Math.max(0, ms) / 1_000) * (TRIP_AUDIO_BIT_RATE / 8));

const wholeSeconds = (ms: number) => Math.max(0, Math.floor(ms / 1_000));

/** Says in words for the user why something is not done. All other errors have texts of the phone's own. */
export class TripAudioRefusal extends Error {}

export const tripAudioErrorText = (error: unknown, fallback: string): string =>
  error instanceof TripAudioRefusal ? error.message : fallback;
