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

test('a screen that reports is ready two frames after its report', () => {
  const watch = start('Login');
  later(60_000);
  expect(onReady).not.toHaveBeenCalled();
  watch.report('first', 'ready');
  frames(1);
  expect(onReady).not.toHaveBeenCalled();
  frames(1);
  expect(onReady).toHaveBeenCalledTimes(1);
});

test('a screen that is drawn without its content is ready after six seconds, any other screen at once', () => {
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

test('the tabs are not ready until one is open, but the update card needs no ready screen below it', () => {
  const watch = start('RiderTabs');
  later(10_000);
  expect(onReady).not.toHaveBeenCalled();
  watch.updateCardDrawn(true);
  frames(2);
  expect(onReady).toHaveBeenCalledTimes(1);
});

test('the splash stays if the user leaves the app or the screen before the screen is ready', () => {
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
