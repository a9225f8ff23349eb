import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { testDevice } from '@/platform/testDevice';
import { type StillReady, watchFirstScreen } from './firstScreenWatch';

const FRAME_MS = 16;
const onReady = jest.fn<(stillReady: StillReady) => void>();
const later = (ms: number) => jest.advanceTimersByTime(ms);
const frames = (count: number) => later(count * FRAME_MS);

function start(routeName: string) {
  const watch = watchFirstScreen(onReady);
  watch.rootDrawn();
  watch.showsRoute({ key: 'first', name: routeName });
  return watch;
}

beforeEach(() => {
  jest.useFakeTimers();
  globalThis.requestAnimationFrame = (draw) => setTimeout(draw, FRAME_MS) as unknown as number;
  globalThis.cancelAnimationFrame = clearTimeout;
  onReady.mockClear();
  testDevice.reset();
});
afterEach(() => void jest.useRealTimers());

test('a screen that reports is waited for, two frames longer than its report', () => {
  const watch = start('Login');
  later(60_000);
  expect(onReady).not.toHaveBeenCalled();
  watch.report('first', 'ready');
  frames(1);
  expect(onReady).not.toHaveBeenCalled();
  frames(1);
  expect(onReady).toHaveBeenCalledTimes(1);
});

test('a screen without its content counts after six seconds, any other screen at once', () => {
  const watch = start('RiderHome');
  watch.report('first', 'layout');
  later(5_999);
  expect(onReady).not.toHaveBeenCalled();
  later(1 + 2 * FRAME_MS);
  expect(onReady).toHaveBeenCalledTimes(1);

  start('DriverWallet');
  frames(2);
  expect(onReady).toHaveBeenCalledTimes(2);
});

test('the tabs alone are no screen yet, but below the update card nothing has to be ready', () => {
  const watch = start('RiderTabs');
  later(10_000);
  expect(onReady).not.toHaveBeenCalled();
  watch.updateCardDrawn(true);
  frames(2);
  expect(onReady).toHaveBeenCalledTimes(1);
});

test('whoever leaves the app, or moves on, before the screen stands sees the splash until the next one does', () => {
  const watch = start('Login');
  watch.report('first', 'ready');
  frames(1);
  testDevice.set('appState', 'background');
  watch.check();
  frames(10);
  expect(onReady).not.toHaveBeenCalled();

  testDevice.set('appState', 'active');
  watch.check();
  frames(2);
  expect(onReady).toHaveBeenCalledTimes(1);
  const stillReady = onReady.mock.calls[0]?.[0];
  expect(stillReady?.()).toBe(true);
  watch.showsRoute({ key: 'second', name: 'RiderHome' });
  expect(stillReady?.()).toBe(false);
});
