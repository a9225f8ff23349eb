/*
 * Checks how the requests of one press wait for the connection, share a deadline and end when the
 * press is cancelled. Tests set the connection state directly or through the monitor, start a
 * wait, move the fake clock and read what `outcome` has recorded. The connection state belongs to
 * the module, not to an action, so it is set back to 'unknown' before each test.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import axios, { AxiosError } from 'axios';
import { testDevice } from '@/platform/testDevice';
import { ACTION_CONNECTION_MESSAGE, actionConnectionMessage } from './actionFailures';
import {
  recordActionConnectionResponse,
  startActionConnectionMonitor,
  updateActionConnection,
} from './connectionMonitor';
import { createNetworkAction, networkActionFor, runNetworkAction } from './networkAction';

/**
 * Makes a new error each time, because an action remembers by object which failures it has already
 * waited for.
 */
const lost = () => new AxiosError('Network Error', 'ERR_NETWORK');
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

/** The state of a wait: "waiting", its value, "cancelled" or the failure's message. */
function outcome(wait: Promise<unknown>) {
  // A wait that succeeds without a value sets `now` to undefined, which stays distinct from
  // 'waiting'.
  const seen: { now: unknown } = { now: 'waiting' };
  wait.then(
    (value) => {
      seen.now = value;
    },
    (error) => {
      seen.now = axios.isCancel(error) ? 'cancelled' : error.message;
    },
  );
  return seen;
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  updateActionConnection('unknown');
});
afterEach(() => {
  jest.useRealTimers();
});

test('once the state is unknown, a first request goes on, but a lost one waits for an answer of the server', async () => {
  updateActionConnection('offline');
  const action = createNetworkAction(new AbortController().signal);
  const send = outcome(action.beforeRequest());
  const resend = outcome(action.afterFailure(lost()));
  recordActionConnectionResponse(); // ignored while the phone is offline
  await later(0);
  expect([send.now, resend.now]).toEqual(['waiting', 'waiting']);
  // 'unknown' is enough for a first request, which only needs the phone not to be offline. The
  // resend needs `recoveryCount` to rise above its value at the failure, and only 'online' or an
  // answer raises it.
  updateActionConnection('unknown');
  await later(0);
  expect([send.now, resend.now]).toEqual([undefined, 'waiting']);
  recordActionConnectionResponse();
  await later(0);
  expect(resend.now).toBe(true);
});

test('a press waits only once after each failure, and only until its deadline', async () => {
  const action = createNetworkAction(new AbortController().signal);
  // No request has started the clock, so the failure sets the deadline from the action's creation:
  // 10,000 − 4,000 leaves 6,000 ms.
  await later(4_000);
  const failure = lost();
  const wait = outcome(action.afterFailure(failure));
  await later(5_999);
  expect(wait.now).toBe('waiting');
  await later(1);
  expect(wait.now).toBe(false);
  await expect(action.afterFailure(failure)).resolves.toBe(false);
  await expect(action.afterFailure(new Error('no request at all'))).resolves.toBe(false);
});

test('the user gives up, or the press ends: every wait ends as a cancellation', async () => {
  updateActionConnection('offline');
  const press = new AbortController();
  const action = createNetworkAction(press.signal);
  expect(createNetworkAction(press.signal)).toBe(action);
  const aborted = outcome(action.beforeRequest());
  press.abort();
  const ended = createNetworkAction(new AbortController().signal);
  const disposed = outcome(ended.beforeRequest());
  ended.dispose();
  await later(0);
  expect([aborted.now, disposed.now]).toEqual(['cancelled', 'cancelled']);
  // `dispose` also removes the action from its signal, so a later press on that signal would get a
  // new one.
  expect(networkActionFor(ended.signal)).toBeUndefined();
  await expect(ended.beforeRequest()).rejects.toThrow('canceled');
});

test('a task of a press starts with the connection, and its result is dropped when the user has left', async () => {
  updateActionConnection('offline');
  const press = new AbortController();
  const task = jest.fn(async () => 'done');
  const run = outcome(runNetworkAction(press.signal, task));
  await later(100);
  expect(task).not.toHaveBeenCalled();
  updateActionConnection('online');
  await later(0);
  expect(run.now).toBe('done');
  expect(networkActionFor(press.signal)).toBeUndefined();

  const left = new AbortController();
  const late = outcome(
    runNetworkAction(left.signal, async () => {
      // The task still returns its value, but `runNetworkAction` looks at the signal afterwards
      // and throws a cancellation instead.
      left.abort();
      return 'too late';
    }),
  );
  await later(0);
  expect(late.now).toBe('cancelled');
});

test('a press without a connection fails with a text at its deadline', async () => {
  updateActionConnection('offline');
  const run = runNetworkAction(new AbortController().signal, async () => 'done');
  // The handler is attached before the clock moves, so the rejection at the deadline is never
  // unhandled. The text appears without `force` because `runNetworkAction` has marked the failure.
  const text = run.catch((error) => actionConnectionMessage(error));
  await later(10_000);
  expect(await text).toBe(ACTION_CONNECTION_MESSAGE);
});

test('the monitor knows the connection only while the app is active', async () => {
  const goes = async () => {
    const press = createNetworkAction(new AbortController().signal);
    const send = outcome(press.beforeRequest());
    await later(0);
    // Disposing rejects a pending wait, but its handler runs in a later microtask, so `send.now`
    // still reads 'waiting' on the next line.
    press.dispose();
    return send.now !== 'waiting';
  };

  const stop = startActionConnectionMonitor();
  testDevice.set('online', false);
  expect(await goes()).toBe(false);
  testDevice.set('appState', 'background');
  expect(await goes()).toBe(true);
  testDevice.set('online', false); // ignored in the background
  expect(await goes()).toBe(true);
  testDevice.set('appState', 'active');
  // On return to the foreground the state is 'unknown' until the fresh reading arrives; this lets
  // that reading finish.
  await later(0);
  expect(await goes()).toBe(false);
  stop();
  expect(await goes()).toBe(true);
  testDevice.set('online', false);
  expect(await goes()).toBe(true);
});
