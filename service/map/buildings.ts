// Houses along the streets of the centre, wherever there is room for them.
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { parks, waterways } from './ground.ts';
import { HOUSE_FRONT_M, houseNumber, type Side } from './houseNumbers.ts';
import { type Street, type StreetClass, streets } from './streets.ts';

interface House {
  number: number;
  corners: LatLng[];
}

/** Metres east and north of the centre's south-western corner. */
interface Point {
  x: number;
  y: number;
}

/** A place on a street, and the way along it. */
interface Step extends Point {
  alongM: number;
  ahead: Point;
}

const CORNER = { lat: 10.7655, lng: 106.6825 };
const SIZE_M = 3_200;
const METRES_PER_DEGREE = { lat: 110_574, lng: 109_350 };

const HALF_STREET_M: Record<StreetClass, number> = { trunk: 9, main: 7, local: 4.5 };
const PAVEMENT_M = 3;
const GAP_M = 1;
const FRONTS = [1, 3, 2, 1, 3]; // in house numbers
const DEPTHS_M = [20, 27, 23, 30];

/** Rows of houses on both sides of every street, none on a street, in a park or in the water. */
export function drawHouses(): House[] {
  const ground = createGround();
  for (const street of streets) ground.take(strip(toPoints(street.line), HALF_STREET_M[street.class]));
  for (const { line, widthM } of waterways) ground.take(strip(toPoints(line), widthM / 2 + 10));
  for (const { ring } of parks) ground.take(inside(toPoints(ring)));

  return streets.flatMap((street, index) => [
    ...rowOfHouses(ground, street, 'left', index),
    ...rowOfHouses(ground, street, 'right', index),
  ]);
}

/** Houses of different sizes, one after the other. Where the ground is taken, there is a gap. */
function rowOfHouses(ground: Ground, street: Street, side: Side, firstSize: number): House[] {
  const houses: House[] = [];
  const steps = walk(toPoints(street.line), 1);
  for (let size = firstSize, alongM = 4; alongM < steps.length; size++) {
    const frontM = HOUSE_FRONT_M * FRONTS[size % FRONTS.length];
    const depthM = DEPTHS_M[size % DEPTHS_M.length];
    const corners = lot(steps[alongM], side, HALF_STREET_M[street.class] + PAVEMENT_M, frontM - GAP_M, depthM);
    const covered = isInCentre(corners[0]) ? inside(shrunk(corners)) : [];
    if (covered.length > 0 && ground.isFree(covered)) {
      ground.take(covered);
      houses.push({ number: houseNumber(alongM, side), corners: corners.map(toLatLng) });
    }
    alongM += frontM;
  }
  return houses;
}

/** The inner part of a lot. Only this must be free, because neighbouring houses touch each other. */
function shrunk(corners: Point[]): Point[] {
  const [first, , opposite] = corners;
  const middle = { x: (first.x + opposite.x) / 2, y: (first.y + opposite.y) / 2 };
  return corners.map(({ x, y }) => ({ x: x + (middle.x - x) * 0.2, y: y + (middle.y - y) * 0.2 }));
}

function lot({ ahead, ...at }: Step, side: Side, fromStreetM: number, frontM: number, depthM: number): Point[] {
  const inward = side === 'left' ? { x: -ahead.y, y: ahead.x } : { x: ahead.y, y: -ahead.x };
  const front = moved(at, inward, fromStreetM);
  const end = moved(front, ahead, frontM);
  return [front, end, moved(end, inward, depthM), moved(front, inward, depthM)];
}

const isInCentre = ({ x, y }: Point) => x >= 0 && y >= 0 && x < SIZE_M && y < SIZE_M;

type Ground = ReturnType<typeof createGround>;

/** Remembers which ground is taken, in squares of two metres. */
function createGround() {
  const squares = SIZE_M / 2;
  const taken = new Uint8Array(squares * squares);
  const squareOf = ({ x, y }: Point) => Math.floor(y / 2) * squares + Math.floor(x / 2);
  return {
    isFree: (points: Point[]) => points.every((point) => isInCentre(point) && taken[squareOf(point)] === 0),
    take(points: Point[]) {
      for (const point of points) if (isInCentre(point)) taken[squareOf(point)] = 1;
    },
  };
}

/** Points along a line, every `stepM` metres. */
function walk(line: Point[], stepM: number): Step[] {
  const steps: Step[] = [];
  let passedM = 0;
  for (let index = 1; index < line.length; index++) {
    const [start, end] = [line[index - 1], line[index]];
    const lengthM = Math.hypot(end.x - start.x, end.y - start.y);
    const ahead = { x: (end.x - start.x) / lengthM, y: (end.y - start.y) / lengthM };
    for (let alongM = steps.length * stepM; alongM < passedM + lengthM; alongM += stepM) {
      steps.push({ ...moved(start, ahead, alongM - passedM), alongM, ahead });
    }
    passedM += lengthM;
  }
  return steps;
}

/** Points all over a strip of ground along a line. */
function strip(line: Point[], halfWidthM: number): Point[] {
  const points: Point[] = [];
  for (const step of walk(line, 1.5)) {
    if (!isInCentre(step)) continue;
    const across = { x: -step.ahead.y, y: step.ahead.x };
    for (let offM = -halfWidthM; offM <= halfWidthM; offM += 1.5) points.push(moved(step, across, offM));
  }
  return points;
}

/** Points all over the ground within a ring. */
function inside(ring: Point[]): Point[] {
  const [xs, ys] = [ring.map(({ x }) => x), ring.map(({ y }) => y)];
  const points: Point[] = [];
  for (let x = Math.min(...xs) + 1; x < Math.max(...xs); x += 2) {
    for (let y = Math.min(...ys) + 1; y < Math.max(...ys); y += 2) {
      const crossings = ring.filter((end, index) => {
        const start = ring.at(index - 1) as Point;
        return end.y > y !== start.y > y && x < start.x + ((y - start.y) * (end.x - start.x)) / (end.y - start.y);
      });
      if (crossings.length % 2 === 1) points.push({ x, y });
    }
  }
  return points;
}

const moved = (from: Point, direction: Point, metres: number): Point => ({
  x: from.x + direction.x * metres,
  y: from.y + direction.y * metres,
});

const toPoints = (line: LatLng[]): Point[] =>
  line.map(({ lat, lng }) => ({
    x: (lng - CORNER.lng) * METRES_PER_DEGREE.lng,
    y: (lat - CORNER.lat) * METRES_PER_DEGREE.lat,
  }));

const toLatLng = ({ x, y }: Point): LatLng => ({
  lat: CORNER.lat + y / METRES_PER_DEGREE.lat,
  lng: CORNER.lng + x / METRES_PER_DEGREE.lng,
});
