/*
 * Checks the placing of addresses by its result on the screen. Trips are laid out in pixels,
 * turned into coordinates by `tripOf`, placed, and turned back into rectangles by
 * `labelsOnScreen`. Many directions and distances are then searched for overlaps, for labels out
 * of view and for labels nearer to a wrong pin. The last tests fix the exact places for simple
 * trips and the results where a placement is impossible.
 */
import { expect, test } from '@jest/globals';
import { interactiveMapLabelFrame, type LabelPlace, mapLabelWidth, wayOnScreen } from './markerLabels';
import { placeTripLabels, type TripPin } from './tripLabels';

const LABEL_HEIGHT = 47;
/**
 * Each is long enough for the greatest width: 28 letters would give 28 * 6.2 + 12 = 185.6 px, cut
 * to 150.
 */
const ADDRESSES = ['280 An Dương Vương, Phường 4', 'Chợ Bến Thành, Phường Bến Thành', 'Bệnh viện Chợ Rẫy, Phường 12'];
const camera = { zoomLevel: 14, heading: 0, pitch: 0 };
const start = { lat: 10.7769, lng: 106.7009 };
const DEGREES_PER_PX = 360 / (512 * 2 ** camera.zoomLevel);

/** Pins at these distances from the first one, in pixels. Their addresses face the middle of the trip. */
function tripOf(pixels: [x: number, y: number][]): TripPin[] {
  const xs = pixels.map(([x]) => x);
  const middle = (Math.min(...xs) + Math.max(...xs)) / 2;
  // On the screen y grows to the south, so the latitude falls. Mercator stretches a degree of
  // latitude by 1 / cos(latitude), which the cosine makes up for.
  return pixels.map(([x, y], index) => ({
    at: {
      lat: start.lat - y * DEGREES_PER_PX * Math.cos((start.lat * Math.PI) / 180),
      lng: start.lng + x * DEGREES_PER_PX,
    },
    label: ADDRESSES[index],
    side: x <= middle ? 'right' : 'left',
  }));
}

function labelsOnScreen(pins: TripPin[], labelHeight = LABEL_HEIGHT) {
  return placeTripLabels(pins, camera, labelHeight).map((place, index) => {
    const width = mapLabelWidth(pins[index].label);
    const frame = interactiveMapLabelFrame(width, labelHeight, place);
    const tip = wayOnScreen(start, pins[index].at, camera) ?? { x: Number.NaN, y: Number.NaN };
    // From the tip back to the corner of the frame, then on to the label inside it.
    const left = tip.x + frame.labelLeft - frame.anchor.x * frame.width;
    const top = tip.y + frame.labelTop - frame.anchor.y * frame.height;
    return { left, top, right: left + width, bottom: top + labelHeight };
  });
}

type Label = ReturnType<typeof labelsOnScreen>[number];
/**
 * Labels that only touch do not cover each other.
 */
const cover = (a: Label, b: Label) => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;

/**
 * A full circle in steps of 15 degrees.
 */
const DIRECTIONS = Array.from({ length: 24 }, (_, index) => (index * Math.PI) / 12);

test.each<[string, number | null, number]>([
  // where the stop is on the way, and how far aside
  ['without a stop', null, 0],
  ['with a stop halfway', 0.5, 0],
  ['with a stop beside the pickup', 0.1, 0],
  ['with a stop at the destination', 1, 0],
  ['with a stop aside', 0.4, 0.3],
  ['with a stop beyond the destination', 1.3, -0.1],
])('no address of a trip %s covers another one, in any direction and at any distance', (_name, stopAt, aside) => {
  for (const direction of DIRECTIONS) {
    const [x, y] = [Math.cos(direction), Math.sin(direction)];
    for (let distance = 0; distance <= 400; distance += 20) {
      // `part` runs along the trip and `off` square to it, both as shares of the distance. To the
      // east over 100 px, a stop at 0.4 and 0.3 aside lies at (40, 30).
      const at = (part: number, off = 0): [number, number] => [
        (part * x - off * y) * distance,
        (part * y + off * x) * distance,
      ];
      const pins = tripOf(stopAt === null ? [at(0), at(1)] : [at(0), at(stopAt, aside), at(1)]);
      // The taller label also checks that the room kept free depends on the height given.
      for (const labelHeight of [LABEL_HEIGHT, 85]) {
        const labels = labelsOnScreen(pins, labelHeight);
        const covered = labels.filter((label, index) => labels.slice(index + 1).some((other) => cover(label, other)));
        // Direction, distance and height are there only to be shown on a failure.
        expect({ direction, distance, labelHeight, covered }).toMatchObject({ covered: [] });
      }
    }
  }
});

test('on a trip that fills a small phone, all addresses are in view, each nearest to its own pin', () => {
  for (const direction of DIRECTIONS) {
    const [x, y] = [Math.cos(direction) * 220, Math.sin(direction) * 220];
    const tips: [number, number][] = [
      [0, 0],
      [x / 2, y / 2],
      [x, y],
    ];
    const found = labelsOnScreen(tripOf(tips)).map(({ left, top, right, bottom }) => {
      // Measured to the middle of the pin, which is 12 px above its tip.
      const distances = tips.map(([tipX, tipY]) =>
        Math.hypot((left + right) / 2 - tipX, (top + bottom) / 2 - tipY + 12),
      );
      // The trip's middle is taken as the middle of the screen, with 184 px to each side.
      const isInView = left >= x / 2 - 184 && right <= x / 2 + 184; // 4 px of an edge may be cut
      return [isInView, distances.indexOf(Math.min(...distances))];
    });
    expect({ direction, found }).toEqual({
      direction,
      found: [
        [true, 0],
        [true, 1],
        [true, 2],
      ],
    });
  }
});

// Pins 220 px apart on one level are close, so the labels go below and above. 117 px up or down
// exceed the limit of 47 + 2 = 49, so both stay beside their pins.
test.each<[string, [number, number][], LabelPlace[]]>([
  [
    'that fill a phone',
    [
      [0, 0],
      [220, 0],
    ],
    [
      { across: 1, level: 'below' },
      { across: -1, level: 'above' },
    ],
  ],
  [
    'one above the other',
    [
      [0, 0],
      [60, 117],
    ],
    [
      { across: 1, level: 'center' },
      { across: -1, level: 'center' },
    ],
  ],
])('addresses of two pins %s', (_name, pixels, places) => {
  expect(placeTripLabels(tripOf(pixels), camera, LABEL_HEIGHT)).toEqual(places);
});

test('with an unknown camera addresses stay beside their pins, and addresses without room overlap', () => {
  const pins = tripOf([
    [0, 0],
    [50, 0],
  ]);
  // Without a zoom there are no distances on the screen, so each address gets its first choice.
  expect(placeTripLabels(pins, { ...camera, zoomLevel: Number.NaN }, LABEL_HEIGHT)).toEqual([
    { across: 1, level: 'center' },
    { across: -1, level: 'center' },
  ]);
  // Six labels on one spot cannot all be free of each other, but each pin must still get a place.
  const relay = Array.from({ length: 6 }, () => pins[0]);
  expect(placeTripLabels(relay, camera, LABEL_HEIGHT)).toHaveLength(6);
  expect(placeTripLabels([], camera, LABEL_HEIGHT)).toEqual([]);
});
