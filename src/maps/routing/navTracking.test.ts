/*
 * Drives the navigation core with made-up positions, laid out in metres around one point so that
 * expected distances can be read off the coordinates. A preview becomes a route, each fix is
 * folded into a tracking state by `advanceNavTracking`, and guidance, the off-route flag and the
 * split line are derived from that state. States are passed from call to call, so the seconds
 * given to the fixes must rise unless a test is about repeated or older ones. The last tests check
 * route building, wording, distances and fix filters without a journey.
 */
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import type { RoutePreview, RouteStep } from './directionsAnswer';
import { isAccurateNavFix, shouldUseNavSample, usableNavigationFix } from './navFixes';
import { formatNavDistanceM, maneuverIconName, navVoiceStage, resolveNavGuidance } from './navGuidance';
import { buildNavRoute, localizedInstruction, normalizeManeuver } from './navRoute';
import {
  advanceNavTracking,
  initialNavTracking,
  type NavTrackingState,
  navIsOffRoute,
  splitRouteAtMatch,
} from './navTracking';

const MARKET: LatLng = { lat: 10.7725, lng: 106.698 };
/**
 * Holds for latitude. A degree of longitude is shorter by the cosine of the latitude, so `at`
 * divides by that cosine for metres east.
 */
const METRES_PER_DEGREE = 111_319.49;

/** A place by its metres east and north of the market. */
const at = (eastM: number, northM: number): LatLng => ({
  lat: MARKET.lat + northM / METRES_PER_DEGREE,
  lng: MARKET.lng + eastM / METRES_PER_DEGREE / Math.cos((MARKET.lat * Math.PI) / 180),
});
/**
 * Start and end coincide and the lengths are zero, so a turn can only come from the place, the
 * words and the maneuver.
 */
const step = (start: LatLng, instruction: string, maneuver: string | null = null): RouteStep => ({
  instruction,
  maneuver,
  start,
  end: start,
  distanceM: 0,
  durationSec: 0,
});
/**
 * Distance and duration are fixed and don't fit the line. Positions along the route come from the
 * coordinates: the arrival on `CORNERS` is expected at 800 m although the preview says 1 km.
 */
const preview = (coordinates: LatLng[], steps?: RouteStep[]): RoutePreview => ({
  coordinates,
  steps,
  distanceKm: 1,
  durationMin: 3,
  isFallback: false,
});
/**
 * Throws instead of returning null, so a route that can't be built fails here and not in a later
 * expectation.
 */
const route = (...args: Parameters<typeof preview>) => {
  const built = buildNavRoute(preview(...args));
  if (!built) throw new Error('This route cannot be followed.');
  return built;
};
/**
 * With the default accuracy of 5 m, a fix matches within 17 m of the line, and 7 m of movement
 * gives a course.
 */
const fix = (place: LatLng, second: number, accuracy = 5): LocationFix => ({
  ...place,
  accuracy,
  sampledAt: second * 1_000,
});

/** 300 m north, 300 m east, 200 m north. */
const CORNERS = [at(0, 0), at(0, 300), at(300, 300), at(300, 500)];
/**
 * The first step makes no turn despite its maneuver, because its words announce the start. The
 * turns lie 300 m and 600 m along the route, the arrival at 800 m.
 */
const STEPS = [
  step(at(0, 0), 'Bắt đầu đi trên Lê Lợi', 'turn-left'),
  step(at(0, 300), 'Rẽ phải vào Hàm Nghi', 'turn-right'),
  step(at(300, 300), 'Turn left onto Pasteur', 'turn-left'),
  step(at(300, 500), 'Đã đến điểm đến'),
];
const TRIP = route(CORNERS, STEPS);

/**
 * Gives one fix per second and no new route. `fromSecond` must be later than the last fix in
 * `state`, or the first places are ignored.
 */
const drive = (state: NavTrackingState, places: LatLng[], fromSecond: number) =>
  places.reduce((now, place, index) => advanceNavTracking(now, fix(place, fromSecond + index)), state);
/**
 * Without a present route, the first one offered is adopted at once. Second 0 is now taken.
 */
const started = advanceNavTracking(initialNavTracking, fix(at(0, 0), 0), TRIP);

test('a driver is led from turn to turn, and to the end', () => {
  const said = new Set<string>();
  let state = started;
  const way = [
    ...Array.from({ length: 30 }, (_, i) => at(3, 10 * i)),
    ...Array.from({ length: 30 }, (_, i) => at(10 * i, 297)),
    ...Array.from({ length: 21 }, (_, i) => at(298, 300 + 10 * i)),
  ];
  // Starts at second 1, as `started` used second 0. Passing `TRIP` again each time is harmless:
  // the route already followed is no candidate.
  way.forEach((place, second) => {
    state = advanceNavTracking(state, fix(place, second + 1), TRIP);
    expect(navIsOffRoute(state)).toBe(false);
    const guidance = resolveNavGuidance(state);
    if (guidance) said.add(`${navVoiceStage(guidance.distanceM)} ${guidance.instruction}`);
  });
  // A set keeps the order of first insertion, so this is the order in which stages begin. No entry
  // starts with 0: farther than 150 m from a turn there is no guidance.
  expect([...said]).toEqual([
    '1 Rẽ phải vào Hàm Nghi',
    '2 Rẽ phải vào Hàm Nghi',
    '1 Rẽ trái',
    '2 Rẽ trái',
    '1 Sắp tới điểm đến',
    '2 Sắp tới điểm đến',
  ]);
  expect(resolveNavGuidance(state)?.distanceM).toBeLessThan(3);
});

test('while a driver waits at a crossing, inaccurate positions move them neither back nor round the corner', () => {
  const waiting = drive(started, [at(0, 100), at(0, 200), at(0, 290)], 10);
  // None of these is 7 m from the last anchor at 290 m, so no new course arises. 288, 284 and 289
  // lie behind the match, and 290.3 is less than the 0.5 m needed to move it, so the previous
  // match object itself comes back.
  const trembling = drive(waiting, [at(2, 288), at(-3, 284), at(0, 290.3), at(4, 289)], 13);
  expect(trembling.match).toBe(waiting.match);
  expect(trembling.misses).toBe(0);
});

test('after a wrong turn guidance ends at the first miss, and a new route is taken from the third miss on', () => {
  const onRoute = drive(started, [at(0, 100), at(0, 200), at(0, 290)], 10);
  // Begins 50 m west of the missed corner and leads on west, the way the driver is now going.
  const detour = route([at(-50, 300), at(-200, 300), at(-200, 500)], [step(at(-200, 300), 'Rẽ phải', 'right')]);
  // 45 m from the line is beyond the 17 m tolerance: one miss, which silences guidance but isn't
  // yet off route.
  const lost = drive(onRoute, [at(-45, 300)], 13);
  expect([navIsOffRoute(lost), resolveNavGuidance(lost)]).toEqual([false, null]);
  // This is only the second miss, and `TRIP` has turns already, so the detour is refused.
  expect(advanceNavTracking(lost, fix(at(-60, 300), 14), detour).route).toBe(TRIP);

  const away = drive(lost, [at(-60, 300), at(-75, 300)], 14);
  expect(navIsOffRoute(away)).toBe(true);
  // Starts 900 m to the south, so the driver can't be matched to it. Even off route, the old route
  // stays then.
  const elsewhere = route([at(0, -900), at(0, -2_000)]);
  expect(advanceNavTracking(away, fix(at(-90, 300), 16), elsewhere).route).toBe(TRIP);
  // the new route arrives between two positions
  const back = advanceNavTracking(away, { ...fix(at(-75, 300), 15) }, detour);
  // The copied fix has the same `sampledAt`, so it counts as the same fix and adds no miss. The
  // kept course, west, fits the detour 25 m after its start, which leaves 125 m to the right turn.
  expect(back).toMatchObject({ route: detour, misses: 0, turnIndex: 0 });
  expect(resolveNavGuidance(back)?.instruction).toBe('Rẽ phải');
});

test('after a tunnel the driver is found farther along the route, even after several turns', () => {
  const before = drive(started, [at(0, 50), at(0, 60)], 10);
  // After 49 seconds the old course no longer counts, and the fix has no heading, so direction is
  // ignored. The driver moved about 348 m, which lets the search reach 60 + 1.65 × 348 + 25, about
  // 659 m along the route. The match at 550 m lies within that.
  const after = advanceNavTracking(before, fix(at(250, 302), 60));
  expect(after.match?.atM).toBeCloseTo(550, 0);
  expect(resolveNavGuidance(after)).toMatchObject({ instruction: 'Rẽ trái', maneuver: 'turn-left' });
});

test('a driver on the other side of the road, going back, is not on the route', () => {
  // From the second fix at 100 m on, the course is south on a segment leading north. 180 degrees
  // exceeds the allowed 105, so the positions miss although they lie exactly on the line.
  const turned = drive(started, [at(0, 100), at(0, 110), at(0, 100), at(0, 90), at(0, 80), at(0, 70)], 10);
  expect(navIsOffRoute(turned)).toBe(true);
});

test('positions and routes that change nothing return the same state', () => {
  const state = drive(started, [at(0, 20)], 10);
  // Equal to `TRIP` in content but another object, so it is a candidate. It is refused because the
  // driver is on a route that already has turns.
  const other = route(CORNERS, STEPS);
  for (const [next, newRoute] of [
    [fix(at(0, 40), 11, 35.5), null],
    [{ ...at(0, 40), sampledAt: 11_000 }, null],
    [fix(at(0, 40), 9), null],
    [fix(at(0, 40), 10), null],
    [fix(at(0, 20), 10), other],
    [fix(at(0, 20), 10), TRIP],
  ] as const) {
    expect(advanceNavTracking(state, next, newRoute)).toBe(state);
  }
  // 35 m is the last accuracy accepted. Without this line the cases above could pass because
  // nothing is ever taken.
  expect(advanceNavTracking(state, fix(at(0, 40), 11, 35))).not.toBe(state);
});

test('a route with turns replaces one without, if both lead the same way', () => {
  const bare = advanceNavTracking(initialNavTracking, fix(at(0, 0), 0), route(CORNERS));
  expect(advanceNavTracking(bare, fix(at(0, 10), 1), TRIP).route).toBe(TRIP);
  // Crosses the driver's way at a right angle. The position matches it, 90 degrees being within
  // 105, but the two matches differ by more than the 35 degrees allowed for the same place.
  const crossing = route([at(-50, 10), at(50, 10), at(50, 90)], [step(at(50, 10), 'Rẽ trái', 'left')]);
  expect(advanceNavTracking(bare, fix(at(0, 10), 1), crossing).route).toBe(bare.route);
});

test('the route is split where the driver is, also after repeated points', () => {
  const [start, corner, second, end] = CORNERS;
  const doubled = route([start, start, corner, corner, second, end], STEPS);
  // Repeated points make no segment, yet `index` still counts coordinates. `splitRouteAtMatch`
  // relies on this: with index 3 it cuts after the fourth coordinate, not after the second
  // segment.
  expect(doubled.segments.map(({ index }) => index)).toEqual([1, 3, 4]);
  const { match } = drive(advanceNavTracking(initialNavTracking, fix(start, 0), doubled), [at(0, 290), at(30, 300)], 1);
  if (!match) throw new Error('The driver is on the route.');
  const { traveled, remaining } = splitRouteAtMatch(doubled, match);
  expect(traveled).toEqual([start, start, corner, corner, match.point]);
  expect(remaining).toEqual([match.point, second, end]);
});

test('steps become turns where they touch the route', () => {
  const turns = route(CORNERS, [
    step(at(34.9, 100), 'Rẽ trái', 'left'),
    step(at(35.2, 200), 'Rẽ phải', 'right'),
    step(at(100, 300), 'Vòng xoay', 'Roundabout Right'),
    step(at(100, 300), 'Vòng xoay', 'roundabout_right'), // the same place once more: no second turn within a metre
    step({ lat: Number.NaN, lng: 0 }, 'Rẽ trái', 'left'),
    step(at(9_000, 0), 'Đã đến điểm đến'),
    step(at(300, 400), 'Rẽ trái', 'left'),
  ]).turns;
  // 34.9 m from the line is near enough for a turn, 35.2 m is not. The arrival is put at the end
  // of the route even though its step is 9 km away, and the left turn listed after it is left out.
  expect(turns.map(({ maneuver, atM }) => `${maneuver} ${Math.round(atM)}`)).toEqual([
    'left 100',
    'roundabout-right 400',
    'arrive 800',
  ]);
  const { lat, lng } = at(34.9, 100);
  // The key holds the step's own place, not the nearest point of the line.
  expect(turns[0].key).toBe(`left:${lat.toFixed(5)},${lng.toFixed(5)}:1`);

  // Passes the same corner twice, after 100 m and after 400 m. Maneuver and place are equal, so
  // only the last part of the key tells the two turns apart.
  const round = [at(0, 0), at(0, 100), at(50, 100), at(50, 0), at(0, 0), at(0, 100), at(-50, 100)];
  const twice = route(round, [step(at(0, 100), 'Rẽ phải', 'right'), step(at(0, 100), 'Rẽ phải', 'right')]).turns;
  expect(twice.map(({ key }) => key.split(':')[2])).toEqual(['1', '2']);
});

test('an estimated, broken or empty route is not followed', () => {
  // Latitude ends at 90. One impossible point rejects the whole line; it isn't merely dropped.
  const broken = [at(0, 0), { lat: 91, lng: 106 }, at(0, 100)];
  const previews = [
    null,
    { ...preview(CORNERS), isFallback: true },
    ...[broken, [at(0, 0)], [at(0, 0), at(0, 0)]].map((line) => preview(line)),
  ];
  expect(previews.map(buildNavRoute)).toEqual(previews.map(() => null));
});

// A null kind means no turn. Words can overrule the maneuver: a destination makes an arrival and a
// start makes nothing, even with `turn-left`. Vietnamese instructions are kept as they are,
// English ones are replaced by a phrase for the kind.
test.each([
  // maneuver          instruction                       kind                 what is said             icon
  ['turn-left', 'Rẽ trái vào Lê Lợi', 'turn-left', 'Rẽ trái vào Lê Lợi', 'arrow-back'],
  ['turn-left', 'Turn left onto Lê Lợi', 'turn-left', 'Rẽ trái', 'arrow-back'],
  ['Turn Slight_right', 'Keep right', 'turn-slight-right', 'Chếch phải', 'arrow-forward'],
  ['roundabout-right', 'Enter the roundabout', 'roundabout-right', 'Đi vào vòng xoay', 'sync'],
  ['fork', 'Take the fork', 'fork', 'Đi theo lộ trình tại điểm rẽ', 'git-merge'],
  ['merge', 'Merge onto Võ Văn Kiệt', 'merge', 'Nhập làn', 'git-merge'],
  [null, 'Make a U-turn', 'uturn', 'Quay đầu', 'return-down-back'],
  [null, 'QUAY ĐẦU tại Pasteur', 'uturn', 'QUAY ĐẦU tại Pasteur', 'return-down-back'],
  ['', 'Đến bùng binh thì đi thẳng', 'roundabout', 'Đến bùng binh thì đi thẳng', 'sync'],
  [null, 'Chếch trái', 'left', 'Chếch trái', 'arrow-back'],
  [null, 'Bear right at the market', 'right', 'Rẽ phải', 'arrow-forward'],
  ['arrive-left', 'Rẽ trái', 'arrive', 'Sắp tới điểm đến', 'flag'],
  ['turn-left', 'Your destination is on the left', 'arrive', 'Sắp tới điểm đến', 'flag'],
  ['straight', 'Continue onto Lê Lợi', null, '', ''],
  ['turn-left', 'Bắt đầu rẽ trái', null, '', ''],
  [null, 'Đi thẳng', null, '', ''],
])('maneuver %s, "%s": %s', (maneuver, instruction, kind, said, icon) => {
  expect(normalizeManeuver(maneuver, instruction)).toBe(kind);
  // Rows without a kind have nothing to say or show, so their last two columns aren't checked.
  if (kind) expect([localizedInstruction(instruction, kind), maneuverIconName(kind)]).toEqual([said, icon]);
});

test('distances as they are read and spoken', () => {
  const read = [9.9, 10, 14.9, 15, 995, 1_000, 1_500].map(formatNavDistanceM);
  // Rounded to tens, with the unit chosen before rounding: 995 becomes 1000 m, not 1 km.
  expect(read).toEqual(['Ngay phía trước', '10 m', '10 m', '20 m', '1000 m', '1 km', '1,5 km']);
  // Both limits belong to the nearer stage: 45 m is still 2, and 150 m is still 1.
  expect([45, 45.5, 150, 150.5].map(navVoiceStage)).toEqual([2, 1, 1, 0]);
});

test('positions that may guide: precise, of the last eight seconds, and not further than a vehicle gets', () => {
  const accurate = [0, 35, 35.5, -1, Number.NaN, undefined].map((accuracy) =>
    isAccurateNavFix({ ...MARKET, accuracy }),
  );
  expect(accurate).toEqual([true, true, false, false, false, false]);
  // A fix may be 8 seconds old, or up to 5 seconds ahead of the clock.
  const usable = [8_000, 8_001, -5_000, -5_001].map((ageMs) => usableNavigationFix(fix(MARKET, 100), 100_000 + ageMs));
  expect(usable.map(Boolean)).toEqual([true, false, true, false]);

  const previous = fix(MARKET, 100);
  const { sampledAt, ...undated } = previous;
  // 84 m in one second is possible, 90 m is not, but 79 m passes even after 0.2 seconds. After 9
  // seconds any gap such as 5 km is accepted. An older fix is refused up to 13 seconds back.
  for (const [next, taken] of [
    [fix(at(0, 84), 101), true],
    [fix(at(0, 90), 101), false],
    [fix(at(0, 79), 100.2), true],
    [fix(at(0, 5_000), 109), true],
    [fix(MARKET, 100), false],
    [fix(MARKET, 87), false],
    [fix(MARKET, 86.9), true], // so much older only because the phone has put back its clock
    [fix(at(0, 10), 101, 50), false],
    [undated, false],
  ] as const) {
    expect(shouldUseNavSample(previous, next)).toBe(taken);
  }
  // An undated fix can't follow a dated one, but a dated one may follow it.
  expect([null, undated].map((before) => shouldUseNavSample(before, previous))).toEqual([true, true]);
});
