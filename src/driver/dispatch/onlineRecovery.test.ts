import { expect, test } from '@jest/globals';
import {
  clearDriverOnlineRecovery,
  createDriverOnlineRecovery,
  type DriverOnlineRecovery,
  getDriverOnlineRecovery,
} from './onlineRecovery';

type Steps = (recovery: DriverOnlineRecovery) => void;

test.each<[string, Steps, { wantsOnline: boolean; mayReturn: boolean }]>([
  ['found online, then offline', (r) => [true, false].map((online) => r.observe(online)), both(true)],
  ['found offline at the start', (r) => r.observe(false), both(false)],
  ['line lost before anything is known', (r) => r.interrupted(), both(false)],
  ['line lost while offline by choice', (r) => [r.choose(false), r.interrupted()], both(false)],
  ['could not go offline', (r) => [r.choose(false), r.finish('retry', 0), r.observe(true)], both(false)],
  ['line lost while online', (r) => [r.observe(true), r.interrupted()], both(true)],
  ['chose to be online, may not take rides', (r) => [r.choose(true), r.observe(false, false)], both(false)],
  ['chose to be online, was set offline', (r) => [r.choose(true), r.observe(false, true, true)], both(false)],
  ['online although set offline once', (r) => r.observe(true, true, true), { wantsOnline: true, mayReturn: false }],
  ['refused', (r) => [r.choose(true), r.finish('stop', 0)], both(false)],
  ['signed out', (r) => [r.choose(true), r.clear(), r.choose(true), r.observe(true), r.interrupted()], both(false)],
])('%s', (_story, play, expected) => {
  const recovery = createDriverOnlineRecovery();
  play(recovery);
  expect({ wantsOnline: recovery.wantsOnline, mayReturn: recovery.begin(0) }).toEqual(expected);
});

function both(value: boolean) {
  return { wantsOnline: value, mayReturn: value };
}

test('after each failure the next attempt waits longer, unless it is forced', () => {
  const recovery = createDriverOnlineRecovery();
  recovery.choose(true);
  let now = 1_000;
  for (const waitMs of [30_000, 60_000, 120_000, 120_000, 120_000]) {
    expect(recovery.begin(now)).toBe(true);
    expect(recovery.begin(now + 60_000, true)).toBe(false); // one at a time
    recovery.finish('retry', now);
    expect(recovery.begin(now + waitMs - 1)).toBe(false);
    now += waitMs;
  }

  expect(recovery.begin(now)).toBe(true);
  recovery.finish('retry', now);
  expect(recovery.begin(now + 4_999, true)).toBe(false);
  expect(recovery.begin(now + 5_000, true)).toBe(true);
  recovery.finish('success', now + 5_000);
  expect(recovery.begin(now + 10_000, true)).toBe(false);

  recovery.interrupted();
  expect(recovery.begin(now + 10_000)).toBe(true); // the success has reset the waits
});

test('an account keeps its recovery, and the next one begins afresh', () => {
  const first = getDriverOnlineRecovery('first');
  first.choose(true);
  expect(getDriverOnlineRecovery('first')).toBe(first);

  const second = getDriverOnlineRecovery('second');
  expect(second).not.toBe(first);
  expect(first.begin(0)).toBe(false);

  second.choose(true);
  clearDriverOnlineRecovery();
  expect(second.wantsOnline).toBe(false);
  expect(getDriverOnlineRecovery(null)).not.toBe(getDriverOnlineRecovery(null));
});
