import { afterEach, expect, jest, test } from '@jest/globals';
import { scriptServer } from '../api/scriptedServer';
import {
  type AppUpdateConfig,
  appUpdateAudience,
  fetchAppUpdateConfig,
  parseNativeBuild,
  requiresAppUpdate,
} from './appUpdateRules';

const config: AppUpdateConfig = {
  riderEnabled: true,
  riderMinimumBuild: 42,
  driverBikeEnabled: true,
  driverCarEnabled: false,
  driverMinimumBuild: 42,
};

test.each([
  ['rider', null, '41', {}, true],
  ['rider', null, '42', {}, false],
  ['rider', null, '41', { riderEnabled: false }, false],
  ['driver', 'bike', '41', {}, true],
  ['driver', 'car', '41', {}, false], // only bikes have to update
  ['rider', null, '41', { riderMinimumBuild: 41.5 }, false],
  ['rider', null, '41', { riderMinimumBuild: '42' as unknown as number }, false],
  ['rider', null, '1.2', {}, false],
  ['rider', null, '0', {}, false],
  ['rider', null, null, {}, false],
] as const)('%s (%s) with build %s and %j has to update: %s', (role, category, build, changes, required) => {
  const audience = appUpdateAudience(role, category);
  if (!audience) throw new Error('There is an audience.');
  expect(requiresAppUpdate({ ...config, ...changes }, audience, parseNativeBuild(build))).toBe(required);
});

test('a driver without a known vehicle belongs to no audience', () => {
  expect(appUpdateAudience('driver', null)).toBeNull();
});

afterEach(() => void jest.useRealTimers());

test('an answer is reused for half a minute, a failure never', async () => {
  jest.useFakeTimers();
  const server = scriptServer({ 'GET /platform/app-update-config': ['lost', { data: config, afterMs: 100 }] });
  await expect(fetchAppUpdateConfig({ force: true })).rejects.toThrow();

  const both = Promise.all([fetchAppUpdateConfig(), fetchAppUpdateConfig({ force: true })]);
  await jest.advanceTimersByTimeAsync(100);
  expect(await both).toEqual([config, config]);
  await jest.advanceTimersByTimeAsync(29_999);
  await fetchAppUpdateConfig();
  expect(server.calls()).toHaveLength(2);
  await jest.advanceTimersByTimeAsync(1);
  void fetchAppUpdateConfig();
  await jest.advanceTimersByTimeAsync(100);
  expect(server.calls()).toHaveLength(3);
});
