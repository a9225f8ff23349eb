import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { acceptDriverPrivacyLocal } from '@/core/session/driverPrivacyAcceptance';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { createDriverDailyLocationRecorder } from './driverDailyLocation';

const REPORT = 'POST /drivers/me/daily-location';
const KEY = '@kivra/driver_daily_location/d1';
const MORNING = Date.parse('2026-05-07T08:00:00+07:00');
const SAVED = { data: { saved: true, day: '2026-05-07' } };
const HOME = { lat: 10.7725, lng: 106.698 };

const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);
const fix = (lat = HOME.lat) => ({ lat, lng: HOME.lng, sampledAt: Date.now() });
const openApp = () => createDriverDailyLocationRecorder('d1', 'token', () => true);

beforeEach(async () => {
  jest.useFakeTimers({ now: MORNING });
  testDevice.reset();
  testDevice.set('locationPermission', 'granted');
  testDevice.set('position', 'fail');
  await acceptDriverPrivacyLocal();
});
afterEach(() => void jest.useRealTimers());

test('one position a day is reported, whatever comes after it', async () => {
  const server = scriptServer({ [REPORT]: [SAVED, { data: { saved: true, day: '2026-05-08' } }] });
  const recorder = openApp();
  recorder.capture(fix());
  await later(1_000);
  recorder.capture(fix(10.8));
  await later(60_000);
  openApp().capture(fix(10.8));
  await later(60_000);
  expect(server.requests).toMatchObject([
    { body: { ...HOME, capturedAt: '2026-05-07T01:00:00.000Z' }, headers: { Authorization: 'Bearer token' } },
  ]);

  jest.setSystemTime(Date.parse('2026-05-08T00:00:01+07:00'));
  recorder.capture(fix(10.8));
  await later(1_000);
  expect(server.requests[1].body).toEqual({ lat: 10.8, lng: HOME.lng, capturedAt: '2026-05-07T17:00:01.000Z' });
});

test.each<[string, Parameters<typeof scriptServer>[0][string]]>([
  ['a lost answer', 'lost'],
  ['an answer for another day', { data: { saved: true, day: '2026-05-06' } }],
  ['an answer without the word "saved"', { data: { day: '2026-05-07' } }],
])('after %s the same position is sent again a minute later, and after a restart of the app', async (_, failure) => {
  const server = scriptServer({ [REPORT]: [failure, failure, SAVED].flat() });
  const recorder = openApp();
  recorder.capture(fix());
  await later(1_000);
  recorder.capture(fix(10.8));
  await later(58_000);
  recorder.capture(fix(10.8));
  await later(0);
  expect(server.requests).toHaveLength(1);
  await later(1_000);
  recorder.capture(fix(10.8));
  await later(1_000);

  openApp().capture(fix(10.9));
  await later(1_000);
  expect(server.requests).toHaveLength(3);
  for (const { body } of server.requests) expect(body).toEqual(server.requests[0].body);
});

test('without a position, the report waits for the next one', async () => {
  const server = scriptServer({ [REPORT]: SAVED });
  const recorder = openApp();
  recorder.capture();
  await later(20_000);
  recorder.capture({ ...fix(), sampledAt: Date.now() - 31_000 });
  await later(0);
  expect(server.requests).toHaveLength(0);
  recorder.capture(fix());
  await later(0);
  expect(server.requests).toHaveLength(1);
});

test('a report that was interrupted by another app is sent once the driver is back', async () => {
  const server = scriptServer({ [REPORT]: [{ ...SAVED, afterMs: 5_000 }, SAVED] });
  const recorder = openApp();
  recorder.capture(fix());
  await later(1_000);
  recorder.pause();
  recorder.capture(); // back before the interrupted attempt has ended
  await later(1_000);
  expect(server.requests).toHaveLength(2);
  expect(JSON.parse((await storage.get(KEY)) ?? '')).toMatchObject({ ...HOME, saved: true });
});

test('nothing is kept or sent of a driver who has not accepted the privacy policy, nor after the session', async () => {
  const server = scriptServer({ [REPORT]: SAVED });
  testDevice.reset();
  openApp().capture(fix());
  await later(1_000);
  expect(await storage.get(KEY)).toBeNull();

  await acceptDriverPrivacyLocal();
  const recorder = openApp();
  recorder.capture(fix());
  recorder.stop();
  await later(1_000);
  recorder.capture(fix());
  await later(1_000);
  expect(server.requests).toHaveLength(0);
});

test.each([
  ['of yesterday', { day: '2026-05-06', capturedAt: '2026-05-06T03:00:00.000Z' }],
  ['whose time is of another day', { capturedAt: '2026-05-06T03:00:00.000Z' }],
  ['without a place', { lat: null }],
])('a stored record %s is ignored', async (_, part) => {
  const server = scriptServer({ [REPORT]: SAVED });
  const record = { day: '2026-05-07', ...HOME, capturedAt: '2026-05-07T01:00:00.000Z', saved: true, ...part };
  await storage.set(KEY, JSON.stringify(record));
  openApp().capture(fix());
  await later(1_000);
  expect(server.requests).toHaveLength(1);
});
