/*
 * Checks when a selfie falls due, first by the record alone and then together with the marks kept
 * on the phone. The tests of the record pass their own `now`, while the later ones run at a faked
 * noon and change the stored marks step by step, so the order of calls within a test matters.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { needsDriverLivenessVerification, needsDriverVerificationSelfie } from './selfieDayRule';
import { clearDriverSignedOutMark, markDriverSignedOut, setLastSelfieDriverId } from './selfieMarks';

const inVietnam = (time: string) => new Date(`2030-03-10T${time}+07:00`);

// From 09:00 to 10:00 is exactly the limit of an hour, which already counts. A selfie from 09:30
// is later than the offline time and therefore still holds.
test.each([
  // selfie, offline since, now, due
  ['08:00', null, '23:59', false],
  ['00:00', null, '23:59', false],
  ['08:00', '09:00', '09:59', false],
  ['08:00', '09:00', '10:00', true],
  ['09:30', '09:00', '10:00', false],
])('selfie at %s, offline since %s, now %s: due %s', (selfie, offline, now, due) => {
  const lastOfflineAt = offline ? inVietnam(offline) : null;
  const record = { verifiedAt: inVietnam(selfie), lastOfflineAt, now: inVietnam(now) };
  expect(needsDriverLivenessVerification(record)).toBe(due);
});

// 16:59:59 UTC is 23:59:59 in Vietnam, so one second later the date there is 11 March.
test('a selfie ends with the day in Vietnam', () => {
  const verifiedAt = new Date('2030-03-10T16:59:59Z');
  expect(needsDriverLivenessVerification({ verifiedAt, now: new Date('2030-03-10T17:00:00Z') })).toBe(true);
});

// An invalid date is still an object, so it passes the check for a missing one; its NaN then makes
// the comparison with the limit false.
test('an invalid offline time asks for no selfie', () => {
  const record = { verifiedAt: inVietnam('08:00'), lastOfflineAt: new Date('soon'), now: inVietnam('12:00') };
  expect(needsDriverLivenessVerification(record)).toBe(false);
});

const driver = { driverId: 'hung', verificationSelfieAt: '2030-03-10T08:00:00+07:00', lastOfflineAt: null };

beforeEach(() => {
  testDevice.reset();
  jest.useFakeTimers({ now: inVietnam('12:00') });
});

test('a driver takes a new selfie after each sign-in, and on another phone', async () => {
  expect(await needsDriverVerificationSelfie(driver)).toBe(true); // nobody has taken one here

  await markDriverSignedOut();
  await setLastSelfieDriverId(' hung ');
  expect(await needsDriverVerificationSelfie(driver)).toBe(true);

  await clearDriverSignedOutMark();
  expect(await needsDriverVerificationSelfie(driver)).toBe(false);
  expect(await needsDriverVerificationSelfie({ ...driver, verificationSelfieAt: 'today' })).toBe(true);
  expect(await needsDriverVerificationSelfie({ ...driver, driverId: 'bao' })).toBe(true);
});

// Spaces are trimmed to nothing and read as no mark. Failed reads come back as null, and a null
// driver id differs from `hung`.
test('a blank mark does not count, and a phone that cannot be read asks for a selfie', async () => {
  await setLastSelfieDriverId('hung');
  await storage.set('driver_selfie_signed_out_at', '  ');
  expect(await needsDriverVerificationSelfie(driver)).toBe(false);
  testDevice.set('storageReads', 'fail');
  expect(await needsDriverVerificationSelfie(driver)).toBe(true);
});
