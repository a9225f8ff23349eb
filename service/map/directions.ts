// Directions as the provider answers them: the line, and what to do at each turn.
import { bearingDeg, distanceMeters, type LatLng } from '../../src/core/geo/geoMath.ts';
import { readLine } from './lines.ts';
import { findWay, type Vehicle, type WayPart } from './route.ts';

const ROUNDABOUT_REACH_M = 30;
/**
 * Each text holds a single point, so the first element of the read line is the centre. If two
 * centres are within reach of a turn, the one listed first wins.
 */
const roundabouts = [
  ['vòng xoay Dân Chủ', '10.77770,106.68151'],
  ['vòng xoay Phù Đổng', '10.77170,106.69300'],
  ['vòng xoay Quách Thị Trang', '10.77132,106.69855'],
  ['Hồ Con Rùa', '10.78267,106.69582'],
  ['vòng xoay Mê Linh', '10.77567,106.70647'],
  ['vòng xoay Hàng Xanh', '10.80150,106.71130'],
  ['vòng xoay Lăng Cha Cả', '10.80080,106.66120'],
  ['vòng xoay Phú Nhuận', '10.79900,106.68020'],
].map(([name, at]) => ({ name, at: readLine(at)[0] }));

/**
 * Without a way the answer is an empty list of routes, not an error; the app then falls back to
 * its own estimate.
 */
export function directions(from: LatLng, to: LatLng, vehicle: Vehicle) {
  const way = findWay(from, to, vehicle);
  if (!way) return { routes: [] };
  const arrival = way.line[way.line.length - 1];
  // The first part has no predecessor, as index -1 gives undefined, and so gets the starting text
  // instead of a turn. If start and end are less than a metre apart there are no parts, and the
  // arrival is the only step.
  const steps = [
    ...way.parts.map((part, index) => step(part, way.parts[index - 1])),
    {
      html_instructions: 'Đã đến điểm đến',
      maneuver: '',
      distance: measure(0, 'm'),
      duration: measure(0, 'giây'),
      start_location: arrival,
      end_location: arrival,
    },
  ];
  // Totals are rounded from the exact sums, so they can differ slightly from the sum of the
  // rounded steps.
  const distance = measure(way.distanceM, 'm');
  const duration = measure(way.durationSec, 'giây');
  return {
    routes: [{ overview_polyline: { points: encodePolyline(way.line) }, legs: [{ distance, duration, steps }] }],
  };
}

const measure = (value: number, unit: string) => ({ text: `${Math.round(value)} ${unit}`, value: Math.round(value) });

function step(part: WayPart, before: WayPart | undefined) {
  const { maneuver, text } = before ? turn(before, part) : { maneuver: '', text: 'Bắt đầu đi trên' };
  return {
    html_instructions: `${text} <b>${part.street}</b>`,
    maneuver,
    distance: measure(part.distanceM, 'm'),
    duration: measure(part.durationSec, 'giây'),
    start_location: part.line[0],
    end_location: part.line[part.line.length - 1],
  };
}

function turn(before: WayPart, after: WayPart) {
  const at = after.line[0];
  // This comes before the angle: near a roundabout even a straight way on is announced as entering
  // it.
  const roundabout = roundabouts.find((place) => distanceMeters(place.at, at) <= ROUNDABOUT_REACH_M);
  if (roundabout) return { maneuver: 'roundabout', text: `Tại ${roundabout.name}, đi vào` };

  // The first of the last two points gives the direction of arrival; a bend further back has no
  // influence.
  const [fromBefore] = before.line.slice(-2);
  // Brings the change of bearing into -180 to just under 180, negative meaning left. From 350° to
  // 20°: 20 - 350 + 540 = 210, minus 180 is 30, slightly right. Adding 540 keeps the remainder
  // from going negative.
  const degrees = ((bearingDeg(at, after.line[1]) - bearingDeg(fromBefore, at) + 540) % 360) - 180;
  const [side, name] = degrees < 0 ? ['left', 'trái'] : ['right', 'phải'];
  const sharpness = Math.abs(degrees);
  if (sharpness < 25) return { maneuver: 'straight', text: 'Đi thẳng vào' };
  if (sharpness < 50) return { maneuver: `turn-slight-${side}`, text: `Chếch ${name} vào` };
  if (sharpness < 160) return { maneuver: `turn-${side}`, text: `Rẽ ${name} vào` };
  return { maneuver: 'uturn', text: 'Quay đầu vào' };
}

/** The published Encoded Polyline Algorithm Format with 5 decimal places. */
function encodePolyline(line: LatLng[]): string {
  let text = '';
  let before = { lat: 0, lng: 0 };
  for (const { lat, lng } of line) {
    // Rounding before subtracting keeps rounding errors from adding up along the line.
    const point = { lat: Math.round(lat * 1e5), lng: Math.round(lng * 1e5) };
    text += encodeNumber(point.lat - before.lat) + encodeNumber(point.lng - before.lng);
    before = point;
  }
  return text;
}

function encodeNumber(value: number): string {
  // The lowest bit carries the sign: 1 becomes 2, and -1 becomes 1.
  let rest = value < 0 ? ~(value << 1) : value << 1;
  let text = '';
  // Five bits at a time, lowest first; the added 32 says that more follow. For 100, rest is 200: 8
  // + 95 gives "g", then 6 + 63 gives "E".
  for (; rest >= 32; rest >>= 5) text += String.fromCharCode((rest & 31) + 32 + 63);
  return text + String.fromCharCode(rest + 63);
}
