/*
 * Checks the pure list functions behind the travel queue: which samples are valid, how two lists
 * join, what remains after an acknowledgement, and how phone times move to server time. `NOW` is
 * passed in as the present, so no result depends on the real clock.
 */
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

// Limits are inclusive: 5,000 ms ahead still passes, 5,001 ms does not.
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

test('positions are in order and unique, newer data replaces older, and the newest 600 stay', () => {
  const corrected = aSample({ accuracy: 3 });
  const earlier = aSample({ sampledAt: NOW - SECOND });
  const merged = mergeTravelSamples([aSample()], [corrected, earlier], NOW);
  expect(merged).toEqual([earlier, corrected]);
  expect(acknowledgeTravelSamples(merged, [earlier])).toEqual([corrected]);

  // Newest first, from 0 down to -600 ms. Sorting turns the list round and the cut drops its
  // oldest entry, so -599 leads.
  const many = Array.from({ length: 601 }, (_, index) => aSample({ sampledAt: NOW - index }));
  expect(timesOf(mergeTravelSamples(many, [], NOW)).at(0)).toBe(-599);
});

test('a phone whose clock is wrong dates its positions by that of the server, always in the same way', () => {
  const dated = (serverAheadMs: number) => timesOf(onServerTime([aSample()], serverAheadMs));
  // A lag of 3 ms rounds to 0 and HOUR + 40 ms to HOUR. Small changes in the measured lag
  // therefore cannot turn one sample into two.
  expect([3, HOUR, HOUR + 40, -HOUR].map(dated)).toEqual([[0], [HOUR], [HOUR], [-HOUR]]);
});
