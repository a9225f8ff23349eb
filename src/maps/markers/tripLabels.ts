import type { LatLng } from '@/core/geo/geoMath';
import type { MapCameraState } from '../map/mapTypes';
import {
  interactiveMapLabelFrame,
  type LabelLevel,
  type LabelPlace,
  type LabelSide,
  labelLevelOnTrip,
  MAP_LABEL_PIN_HEIGHT,
  mapLabelWidth,
  wayOnScreen,
} from './markerLabels';

/** A pin with its address beside it, or without one. */
export interface TripPin {
  at: LatLng;
  label: string;
  /** The side on which the address stands if there is room. */
  side: LabelSide;
}

interface Point {
  x: number;
  y: number;
}

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

interface Option {
  place: LabelPlace;
  box: Box;
}

const PIN_HALF_WIDTH = 10;
const VIEW_WIDTH = 368; // a small phone, plus the edges of labels, which may be cut off
const MAX_TRIES = 5_000; // three pins need fewer; a driver's map may show six

/**
 * Finds a place for each address. No address covers another one or a pin, all are in view on a small phone with the
 * trip in the middle, and each is nearer to its own pin than to the others. If that is not possible, these conditions
 * are given up one by one, the last one first. Earlier pins choose first.
 */
export function placeTripLabels(pins: TripPin[], camera: MapCameraState, labelHeight: number): LabelPlace[] {
  const trip = pins.map(({ at }) => at);
  const usual = pins.map(({ at, side }) => usualPlaces(side, labelLevelOnTrip(at, trip, camera, labelHeight)));
  const tips = trip.map((at) => wayOnScreen(trip[0], at, camera)).filter((tip) => tip !== null);
  const firstChoices = usual.map(([first]) => first);
  if (tips.length < pins.length) return firstChoices;

  const pinBoxes = tips.map(({ x, y }) => ({
    left: x - PIN_HALF_WIDTH,
    top: y - MAP_LABEL_PIN_HEIGHT,
    right: x + PIN_HALF_WIDTH,
    bottom: y,
  }));
  const options = pins.map(({ label }, index) =>
    usual[index].map((place) => ({ place, box: labelBox(tips[index], label, labelHeight, place) })),
  );
  const [west, east] = [Math.min(...tips.map(({ x }) => x)), Math.max(...tips.map(({ x }) => x))];
  const reach = Math.max(VIEW_WIDTH, east - west) / 2;
  const middle = (west + east) / 2;
  const isInView = ({ box }: Option) => box.left >= middle - reach && box.right <= middle + reach;
  const isOffPins = ({ box }: Option, index: number) =>
    !pinBoxes.some((pin, other) => other !== index && overlap(pin, box));
  const isNearestToItsPin = ({ box }: Option, index: number) =>
    !pinBoxes.some((pin, other) => other !== index && distance(pin, box) < distance(pinBoxes[index], box));

  const among = (...conditions: ((option: Option, index: number) => boolean)[]) =>
    withoutOverlap(
      options.map((places, index) => places.filter((option) => conditions.every((is) => is(option, index)))),
    );
  const chosen =
    among(isOffPins, isInView, isNearestToItsPin) ??
    among(isOffPins, isInView) ??
    among(isOffPins) ??
    oneByOne(options);
  return chosen.map(({ place }) => place);
}

/** All places of one label, the best ones first. */
function usualPlaces(side: LabelSide, level: LabelLevel): LabelPlace[] {
  const toward = side === 'right' ? 1 : -1;
  const beside = (across: number): LabelPlace => ({ across, level: 'center' });
  const row = (rowLevel: LabelLevel) =>
    [1, 0.5, 0.25, 0, -0.25, -0.5, -1].map((part) => ({ across: part * toward, level: rowLevel }));
  if (level === 'center') return [beside(toward), ...row('below'), ...row('above'), beside(-toward)];
  return [...row(level), ...row(level === 'below' ? 'above' : 'below'), beside(toward), beside(-toward)];
}

function labelBox({ x, y }: Point, label: string, height: number, place: LabelPlace): Box {
  if (!label) return { left: x, top: y, right: x, bottom: y };
  const width = mapLabelWidth(label);
  const frame = interactiveMapLabelFrame(width, height, place);
  const left = x - frame.anchor.x * frame.width + frame.labelLeft;
  const top = y - frame.anchor.y * frame.height + frame.labelTop;
  return { left, top, right: left + width, bottom: top + height };
}

const overlap = (a: Box, b: Box) => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
/** From centre to centre. */
const distance = (a: Box, b: Box) =>
  Math.hypot((a.left + a.right - b.left - b.right) / 2, (a.top + a.bottom - b.top - b.bottom) / 2);
const isFree = ({ box }: Option, chosen: Option[]) => !chosen.some((other) => overlap(other.box, box));

/** One option for each label, so that no labels overlap. Null if there is no such choice. */
function withoutOverlap(options: Option[][]): Option[] | null {
  let tries = 0;
  const choose = (chosen: Option[]): Option[] | null => {
    if (chosen.length === options.length) return chosen;
    for (const option of options[chosen.length]) {
      tries += 1;
      if (tries > MAX_TRIES) return null;
      const all = isFree(option, chosen) && choose([...chosen, option]);
      if (all) return all;
    }
    return null;
  };
  return choose([]);
}

/** Used if not all labels have room. Each label takes a place that no earlier label covers, if there is one. */
function oneByOne(options: Option[][]): Option[] {
  const chosen: Option[] = [];
  for (const places of options) chosen.push(places.find((option) => isFree(option, chosen)) ?? places[0]);
  return chosen;
}
