// Lines of points on the ground, and distances along them.
import { distanceMeters, type LatLng, projectOntoSegment } from '../../src/core/geo/geoMath.ts';

/** Reads "10.77250,106.69800 10.77300,106.69900": latitude and longitude of each point. */
export const readLine = (text: string): LatLng[] =>
  text.split(' ').map((point) => {
    // Latitude comes first. Points must be separated by exactly one space: a second one would add
    // a point with latitude 0 and no longitude.
    const [lat, lng] = point.split(',').map(Number);
    return { lat, lng };
  });

/**
 * Of equally near places the one closest to the start wins. A line of one point gives that point
 * at an infinite distance.
 */
export function nearestOnLine(line: LatLng[], point: LatLng) {
  let passedM = 0;
  let best = { at: line[0], alongM: 0, distanceM: Number.POSITIVE_INFINITY };
  for (let index = 1; index < line.length; index++) {
    const segmentM = distanceMeters(line[index - 1], line[index]);
    const { coordinate, fraction, distanceM } = projectOntoSegment(point, line[index - 1], line[index]);
    // A quarter into an 80 m segment that follows one of 100 m is 100 + 0.25 * 80 = 120 m along.
    if (distanceM < best.distanceM) best = { at: coordinate, alongM: passedM + fraction * segmentM, distanceM };
    passedM += segmentM;
  }
  return best;
}

export function lengthOf(line: LatLng[]): number {
  return line.reduce((lengthM, point, index) => lengthM + (index > 0 ? distanceMeters(line[index - 1], point) : 0), 0);
}

/** The part of a line between two distances from its start, with its bends. */
export function partOfLine(line: LatLng[], fromM: number, toM: number): LatLng[] {
  // Expects `fromM` not to exceed `toM`; for the opposite direction route.ts swaps them and
  // reverses the result.
  const part = [pointAt(line, fromM)];
  let passedM = 0;
  for (let index = 1; index < line.length; index++) {
    passedM += distanceMeters(line[index - 1], line[index]);
    // The margin of 0.1 m keeps a bend that coincides with either end from appearing twice.
    if (passedM > fromM + 0.1 && passedM < toM - 0.1) part.push(line[index]);
  }
  return [...part, pointAt(line, toM)];
}

/**
 * Distances before the start give the first point, those beyond the end the last.
 */
export function pointAt(line: LatLng[], alongM: number): LatLng {
  let leftM = alongM;
  for (let index = 1; index < line.length; index++) {
    const [start, end] = [line[index - 1], line[index]];
    const segmentM = distanceMeters(start, end);
    // Two equal points make a segment of 0 m, and dividing by it would give NaN.
    if (leftM <= segmentM) return between(start, end, segmentM > 0 ? Math.max(0, leftM) / segmentM : 0);
    leftM -= segmentM;
  }
  return line[line.length - 1];
}

export function between(start: LatLng, end: LatLng, share: number): LatLng {
  return { lat: start.lat + share * (end.lat - start.lat), lng: start.lng + share * (end.lng - start.lng) };
}

/** The line with every corner cut. */
export function rounded(line: LatLng[]): LatLng[] {
  // Points at a quarter and three quarters of each segment replace the corners, while both ends
  // stay. Three points become six.
  const cuts = line
    .slice(1)
    .flatMap((end, index) => [between(line[index], end, 0.25), between(line[index], end, 0.75)]);
  return [line[0], ...cuts, line[line.length - 1]];
}
