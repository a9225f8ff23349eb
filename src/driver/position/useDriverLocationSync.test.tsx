/*
 * Drives the location hook through two sessions with pushed fixes and a faked clock, and counts
 * the requests and the fixes heard along the way. The token doubles as the account, so changing it
 * changes the reporter.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { testDevice } from '@/platform/testDevice';
import { useDriverLocationSync } from './useDriverLocationSync';

const later = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
const here = () => ({ lat: 10.7725, lng: 106.698, accuracy: 5, sampledAt: Date.now() });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  testDevice.set('position', 'fail');
});

test('each session reports at once, keeps its interval after a pause, and gets nothing of the one before', async () => {
  const server = scriptServer({ 'PATCH /drivers/me/location': { data: {} } });
  const heard: string[] = [];
  const use = ({ token, isOnline = true }: { token: string | null; isOnline?: boolean }) =>
    useDriverLocationSync(isOnline, token, undefined, () => heard.push(`${token}`));
  const { result, rerender } = await renderHook(use, { initialProps: { token: 'first' } });
  const push = async () => {
    // The result is the total of requests so far, so an unchanged number means that this push sent
    // nothing.
    void result.current.pushLocation(here());
    await later(1_000);
    return server.requests.length;
  };
  const ofFirst = result.current;
  expect(await push()).toBe(1);

  await rerender({ token: 'first', isOnline: false });
  expect(await push()).toBe(1);
  await rerender({ token: 'first' });
  expect(await push()).toBe(1); // a minute has not passed yet
  await rerender({ token: null });
  expect(await push()).toBe(1);

  await rerender({ token: 'second' });
  void ofFirst.pushLocation(here());
  expect(await push()).toBe(2);
  // The second 'first' is the push after the pause: it was heard, though too early to be sent.
  // Pushes made offline, without a token or through the old function leave no entry.
  expect(heard).toEqual(['first', 'first', 'second']);
});
