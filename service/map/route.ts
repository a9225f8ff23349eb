// The quickest way along the streets.
import { distanceMeters, type LatLng } from '../../src/core/geo/geoMath.ts';
import { partOfLine } from './lines.ts';
import { type Crossing, nearestSpot, type Spot, type Stretch } from './network.ts';
import type { StreetClass } from './streets.ts';

export type Vehicle = 'bike' | 'car';

/** One street of a way, from where the way enters it to where it leaves it. */
export interface WayPart {
  street: string;
  line: LatLng[];
  distanceM: number;
  durationSec: number;
}

interface Way {
  line: LatLng[];
  distanceM: number;
  durationSec: number;
  parts: WayPart[];
}

const SPEED_KMH: Record<Vehicle, Record<StreetClass, number>> = {
  bike: { trunk: 32, main: 26, local: 18 },
  car: { trunk: 30, main: 22, local: 13 },
};
const CROSSING_SEC = 4;
/** How much longer the way along streets is than the straight line. */
const DETOUR = 1.3;
/** No way is found from or to a point that is farther than this from every street. */
const REACH_M = 5_000;

/** The way between two points, or null if one of them lies off the map. */
export function findWay(from: LatLng, to: LatLng, vehicle: Vehicle): Way | null {
  const [start, end] = [nearestSpot(from), nearestSpot(to)];
  if (start.distanceM > REACH_M || end.distanceM > REACH_M) return null;

  const parts: WayPart[] = [];
  for (const { stretch, fromM, toM, durationSec } of quickestRuns(start, end, vehicle)) {
    const distanceM = Math.abs(toM - fromM);
    if (distanceM < 1) continue;
    const part = { street: stretch.street.name, line: lineOf(stretch, fromM, toM), distanceM, durationSec };
    const last = parts.at(-1);
    if (last?.street === part.street) parts.splice(-1, 1, joined(last, part));
    else parts.push(part);
  }
  if (parts.length === 0) return { line: [start.at, end.at], distanceM: 0, durationSec: 0, parts };
  const { line, distanceM, durationSec } = parts.reduce(joined);
  return { line, distanceM, durationSec, parts };
}

/** Like `findWay`, but estimates the way from the straight line if a point lies off the map. */
export function wayBetween(from: LatLng, to: LatLng, vehicle: Vehicle): Omit<Way, 'parts'> {
  const way = findWay(from, to, vehicle);
  if (way) return way;
  const distanceM = distanceMeters(from, to) * DETOUR;
  return { line: [from, to], distanceM, durationSec: distanceM / (SPEED_KMH[vehicle].trunk / 3.6) };
}

const joined = (first: WayPart, second: WayPart): WayPart => ({
  street: first.street,
  line: [...first.line, ...second.line.slice(1)],
  distanceM: first.distanceM + second.distanceM,
  durationSec: first.durationSec + second.durationSec,
});

const lineOf = ({ line }: Stretch, fromM: number, toM: number) =>
  fromM < toM ? partOfLine(line, fromM, toM) : partOfLine(line, toM, fromM).reverse();

/** A piece of one stretch, in the direction of travel. */
interface Run {
  stretch: Stretch;
  fromM: number;
  toM: number;
  durationSec: number;
}

/** The quickest known way to a crossing: its last run, and the way to the crossing where that run began. */
interface Arrival {
  afterSec: number;
  run: Run;
  before: Arrival | null;
}

function quickestRuns(start: Spot, end: Spot, vehicle: Vehicle): Run[] {
  const travel = (stretch: Stretch, fromM: number, toM: number): Run => {
    const speed = SPEED_KMH[vehicle][stretch.street.class] / 3.6;
    return { stretch, fromM, toM, durationSec: CROSSING_SEC + Math.abs(toM - fromM) / speed };
  };
  if (start.stretch === end.stretch) return [travel(start.stretch, start.alongM, end.alongM)];

  const arrivals = new Map<Crossing, Arrival>();
  const open = new Set<Crossing>();
  const arrive = (crossing: Crossing, arrival: Arrival) => {
    const known = arrivals.get(crossing);
    if (known && known.afterSec <= arrival.afterSec) return;
    arrivals.set(crossing, arrival);
    open.add(crossing);
  };
  const after = (before: Arrival | null, run: Run): Arrival => ({
    afterSec: (before?.afterSec ?? 0) + run.durationSec,
    run,
    before,
  });
  const secondsTo = (crossing: Crossing) => arrivals.get(crossing)?.afterSec ?? Number.POSITIVE_INFINITY;

  const { stretch: first } = start;
  arrive(first.from, after(null, travel(first, start.alongM, 0)));
  arrive(first.to, after(null, travel(first, start.alongM, first.lengthM)));
  while (open.size > 0) {
    const next = [...open].reduce((a, b) => (secondsTo(b) < secondsTo(a) ? b : a));
    open.delete(next);
    const before = arrivals.get(next) ?? null;
    for (const stretch of next.stretches) {
      if (stretch.from === next) arrive(stretch.to, after(before, travel(stretch, 0, stretch.lengthM)));
      if (stretch.to === next) arrive(stretch.from, after(before, travel(stretch, stretch.lengthM, 0)));
    }
  }

  const { stretch: last, alongM } = end;
  const choices = [
    after(arrivals.get(last.from) ?? null, travel(last, 0, alongM)),
    after(arrivals.get(last.to) ?? null, travel(last, last.lengthM, alongM)),
  ];
  const runs: Run[] = [];
  for (let step: Arrival | null = choices[0].afterSec <= choices[1].afterSec ? choices[0] : choices[1]; step; ) {
    runs.unshift(step.run);
    step = step.before;
  }
  return runs;
}
