// The streets as a network: where they cross, and the stretches between the crossings.
import { distanceMeters, type LatLng } from '../../src/core/geo/geoMath.ts';
import { between, lengthOf, nearestOnLine, partOfLine } from './lines.ts';
import { type Street, streets } from './streets.ts';

/** A stretch of one street between two crossings or ends. */
export interface Stretch {
  street: Street;
  line: LatLng[];
  lengthM: number;
  from: Crossing;
  to: Crossing;
}

export interface Crossing {
  at: LatLng;
  stretches: Stretch[];
}

/** A point on the network: on which stretch, and how far from the stretch's start. */
export interface Spot {
  stretch: Stretch;
  alongM: number;
  at: LatLng;
  /** The distance from the point that was asked for. */
  distanceM: number;
}

const SAME_CROSSING_M = 12;

export const crossings: Crossing[] = [];
export const stretches: Stretch[] = streets.flatMap(cutAtCrossings);

/** The nearest point of the network, however far away it is. */
export function nearestSpot(point: LatLng): Spot {
  let best: Spot | undefined;
  for (const stretch of stretches) {
    const foot = nearestOnLine(stretch.line, point);
    if (!best || foot.distanceM < best.distanceM) best = { stretch, ...foot };
  }
  return best as Spot;
}

function cutAtCrossings(street: Street): Stretch[] {
  const totalM = lengthOf(street.line);
  const cutsM = [0, totalM];
  for (const other of streets) {
    if (other === street) continue;
    for (const meeting of meetings(street.line, other.line)) cutsM.push(nearestOnLine(street.line, meeting).alongM);
  }
  const atM = cutsM
    .sort((a, b) => a - b)
    .filter((cut, index, all) => index === 0 || cut - all[index - 1] > SAME_CROSSING_M);
  // The last stretch ends at the street's end, not at a crossing just before it.
  if (totalM - atM[atM.length - 1] > 0) atM[atM.length - 1] = totalM;

  return atM.slice(1).map((toM, index) => {
    const line = partOfLine(street.line, atM[index], toM);
    const [from, to] = [crossingAt(line[0]), crossingAt(line[line.length - 1])];
    line[0] = from.at;
    line[line.length - 1] = to.at;
    const stretch = { street, line, lengthM: lengthOf(line), from, to };
    from.stretches.push(stretch);
    to.stretches.push(stretch);
    return stretch;
  });
}

/** The points where two streets cross, or where a bend or an end of one lies on the other. */
function meetings(line: LatLng[], other: LatLng[]): LatLng[] {
  const touching = (points: LatLng[], on: LatLng[]) => points.filter((point) => nearestOnLine(on, point).distanceM < 2);
  const found = [...touching(line, other), ...touching(other, line)];
  for (let i = 1; i < line.length; i++) {
    for (let j = 1; j < other.length; j++) {
      const crossing = intersection(line[i - 1], line[i], other[j - 1], other[j]);
      if (crossing) found.push(crossing);
    }
  }
  return found;
}

function intersection(a: LatLng, b: LatLng, c: LatLng, d: LatLng): LatLng | null {
  const ab = { lat: b.lat - a.lat, lng: b.lng - a.lng };
  const cd = { lat: d.lat - c.lat, lng: d.lng - c.lng };
  const cross = ab.lat * cd.lng - ab.lng * cd.lat;
  if (cross === 0) return null;
  const onAb = ((c.lat - a.lat) * cd.lng - (c.lng - a.lng) * cd.lat) / cross;
  const onCd = ((c.lat - a.lat) * ab.lng - (c.lng - a.lng) * ab.lat) / cross;
  return onAb >= 0 && onAb <= 1 && onCd >= 0 && onCd <= 1 ? between(a, b, onAb) : null;
}

function crossingAt(at: LatLng): Crossing {
  const known = crossings.find((crossing) => distanceMeters(crossing.at, at) <= SAME_CROSSING_M);
  if (known) return known;
  const crossing: Crossing = { at, stretches: [] };
  crossings.push(crossing);
  return crossing;
}
