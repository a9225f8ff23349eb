import { expect, test } from '@jest/globals';
import { acknowledgeTravelSamples, mergeTravelSamples, onServerTime, type TravelSample } from './travelSamples';

const NOW = 1_800_000_000_000;
const SECOND = 1_000;
const HOUR = 3_600 * SECOND;
const aSample = (sample: Partial<TravelSample> = {}): TravelSample => ({
  lat: 10.77,
  lng: 106.7,
  accuracy: 8,
  sampledAt: NOW,
  ...sample,
});
const timesOf = (samples: TravelSample[]) => samples.map(({ sampledAt }) => sampledAt - NOW);

test.each<[string, Partial<Record<keyof TravelSample, unknown>>, boolean]>([
  ['at the edges of the earth', { lat: -90, lng: 180, accuracy: 5_000 }, true],
  ['within the tolerance for the future', { sampledAt: NOW + 5_000 }, true],
  ['from the future', { sampledAt: NOW + 5_001 }, false],
  ['north of the pole', { lat: 90.1 }, false],
  ['no longitude', { lng: undefined }, false],
  ['a text for a number', { lat: '10.77' }, false],
  ['too vague', { accuracy: 5_001 }, false],
  ['no time', { sampledAt: Number.NaN }, false],
])('a position %s', (_, fields, isKept) => {
  expect(mergeTravelSamples([], [aSample(fields as Partial<TravelSample>)], NOW)).toHaveLength(isKept ? 1 : 0);
});

test('positions stand in order and once each, a later word on one counts, and the newest 600 stay', () => {
  const corrected = aSample({ accuracy: 3 });
  const earlier = aSample({ sampledAt: NOW - SECOND });
  const merged = mergeTravelSamples([aSample()], [corrected, earlier], NOW);
  expect(merged).toEqual([earlier, corrected]);
  expect(acknowledgeTravelSamples(merged, [earlier])).toEqual([corrected]);

  const many = Array.from({ length: 601 }, (_, index) => aSample({ sampledAt: NOW - index }));
  expect(timesOf(mergeTravelSamples(many, [], NOW)).at(0)).toBe(-599);
});

test.each([
  // the phone's clock, the newest position as the phone dates it, and where it belongs
  ['right', 0, 0, 0],
  ['right, and the position waited', 0, -20 * SECOND, -20 * SECOND],
  ['an hour slow', -HOUR, -HOUR, 0],
  ['an hour fast', HOUR, HOUR, 0],
  ['an hour fast, but a satellite told the time', HOUR, 0, 0],
])('a phone whose clock is %s', (_, phone, newest, expected) => {
  const batch = [aSample({ sampledAt: NOW + newest - 5 * SECOND }), aSample({ sampledAt: NOW + newest })];
  expect(timesOf(onServerTime(batch, NOW + phone, NOW))).toEqual([expected - 5 * SECOND, expected]);
});
