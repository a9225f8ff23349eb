/*
 * Checks which delivery levels a rider can choose and book, and which limits apply to each.
 * terms() builds the service's offer, and its arguments decide whether a level has an entry at
 * all.
 */
import { expect, test } from '@jest/globals';
import { bookingLimits, type DeliveryTerms, isLevelOffered, isLevelOpen } from './bookingLimits';

/**
 * Undefined leaves the level out, while null keeps its entry with an unknown availability. Both
 * fall back to the service's own availability for INSTANT and to false for FOUR_HOUR.
 */
const terms = (available: boolean, instant?: boolean | null, fourHour?: boolean | null): DeliveryTerms => ({
  available,
  maxWeightKg: 30,
  levels: [
    ...(instant === undefined ? [] : [{ serviceLevel: 'INSTANT' as const, available: instant, ...LIMITS }]),
    ...(fourHour === undefined ? [] : [{ serviceLevel: 'FOUR_HOUR' as const, available: fourHour, ...LIMITS }]),
  ],
  cod: { ready: true, riderEligible: true, instant: true, fourHour: false, maxPerOrderVnd: 3_000_000 },
});
const LIMITS = { maxWeightKg: 20, batchAvailable: true };

test.each([
  // service and levels           can be chosen    can be booked
  [terms(true), [true, false], [true, false]], // an old server sends no levels
  [terms(true, null, null), [true, false], [true, false]],
  [terms(true, false, true), [false, true], [false, true]],
  [terms(false, true, true), [true, true], [false, false]],
] as const)('%j', (offered, choice, booking) => {
  // The expected pairs in the table follow this order.
  const levels = ['INSTANT', 'FOUR_HOUR'] as const;
  expect(levels.map((level) => isLevelOffered(offered, level))).toEqual(choice);
  expect(levels.map((level) => isLevelOpen(offered, level))).toEqual(booking);
});

test('the limits of the level replace those of the service', () => {
  // INSTANT has no entry here, so it gets the service's 30 kg and no batches. FOUR_HOUR has one,
  // whose 20 kg win.
  const offered = terms(true, undefined, true);
  expect(bookingLimits(offered, 'INSTANT')).toMatchObject({
    maxWeightKg: 30,
    codAvailable: true,
    batchAvailable: false,
  });
  expect(bookingLimits(offered, 'FOUR_HOUR')).toMatchObject({ maxWeightKg: 20, codAvailable: false });
});
