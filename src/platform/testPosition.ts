import type { Position } from './location';

export interface TestPosition {
  latitude: number;
  longitude: number;
  heading?: number;
  accuracy?: number;
}

export function positionFromTest(position: TestPosition): Position {
  const { latitude, longitude, heading = null, accuracy = 5 } = position;
  return { coords: { latitude, longitude, heading, accuracy }, timestamp: Date.now() };
}

/** Whether a position meets the limits of `lastKnownPosition`. */
export function isWithin({ coords, timestamp }: Position, limits: { maxAge: number; requiredAccuracy: number }) {
  const { accuracy } = coords;
  return Date.now() - timestamp <= limits.maxAge && accuracy !== null && accuracy <= limits.requiredAccuracy;
}
