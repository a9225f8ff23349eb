import type { LocationObject } from 'expo-location';

export interface Position {
  /** Degrees and metres; a heading of `null` means that the phone knows none. */
  coords: { latitude: number; longitude: number; heading: number | null; accuracy: number | null };
  timestamp: number; // epoch ms
}

export const toPosition = (found: LocationObject): Position => toPositions([found])[0];

/**
 * None of them lies in the future. Satellites date positions, so a phone whose clock is slow would take none of them for
 * a present one.
 */
export function toPositions(batch: LocationObject[]): Position[] {
  const newestAt = batch.reduce((latest, { timestamp }) => Math.max(latest, timestamp), 0);
  const aheadMs = Math.max(0, newestAt - Date.now());
  return batch.map(({ coords, timestamp }) => {
    const { latitude, longitude, accuracy, heading } = coords;
    const known = heading !== null && heading >= 0; // unknown comes as -1, NaN or null
    const place = { latitude, longitude, accuracy, heading: known ? heading : null };
    return { coords: place, timestamp: timestamp - aheadMs };
  });
}
