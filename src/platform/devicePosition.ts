import type { LocationObject } from 'expo-location';

export interface Position {
  /** In degrees and metres. The heading is `null` if the phone does not know it. */
  coords: { latitude: number; longitude: number; heading: number | null; accuracy: number | null };
  timestamp: number; // epoch ms
}

export const toPosition = (found: LocationObject): Position => toPositions([found])[0];

/**
 * Moves positions that lie in the future back to the present. Their times come from satellites: if the phone's clock is
 * slow, the app would accept none of them as current.
 */
export function toPositions(batch: LocationObject[]): Position[] {
  const newestAt = batch.reduce((latest, { timestamp }) => Math.max(latest, timestamp), 0);
  const aheadMs = Math.max(0, newestAt - Date.now());
  return batch.map(({ coords, timestamp }) => {
    const { latitude, longitude, accuracy, heading } = coords;
    const known = heading !== null && heading >= 0; // The phone reports an unknown heading as -1, NaN or null.
    const place = { latitude, longitude, accuracy, heading: known ? heading : null };
    return { coords: place, timestamp: timestamp - aheadMs };
  });
}
