/*
 * Runs random sequences of requests, connection changes, aborts and token changes against a
 * scripted server on a fake clock. Each run resets the shared state, takes its steps, lets the
 * clock run on until everything should have ended, and then counts what the server received. The
 * seed determines the random choices, so a failing run can be repeated.
 */
import { afterEach, expect, jest, test } from '@jest/globals';
import { testDevice } from '@/platform/testDevice';
import { updateActionConnection } from '../network/connectionMonitor';
import { createNetworkAction } from '../network/networkAction';
import { apiClient } from './apiClient';
import { setApiAuthToken } from './apiToken';
import { randomNumbers } from './randomNumbers';
import { requestWithDeadline } from './requestWithDeadline';
import { type ScriptedAnswer, scriptServer } from './scriptedServer';

const RUNS = 100;
const STEPS = 30;
const LONGEST_MS = 30_000;
const MOST_READS = 7; // six on schedule, or once more after a reconnection

afterEach(() => {
  jest.useRealTimers();
});

/** Presses and screens send requests while connection, server and session change at random. */
async function liveThrough(seed: number) {
  // Comes first, so that the timers and Date.now of the whole run use the fake clock. The
  // connection state and the token live in modules and would otherwise carry over from the
  // previous seed.
  jest.useFakeTimers();
  testDevice.reset();
  updateActionConnection('unknown');
  setApiAuthToken('token');
  const { upTo, oneOf } = randomNumbers(seed);

  const answer = (): ScriptedAnswer =>
    oneOf<ScriptedAnswer>(
      'lost',
      'silent',
      { status: 409 },
      { status: 503, afterMs: 1 + upTo(3_000) },
      { afterMs: 1 + upTo(8_000) },
      {},
    );
  const server = scriptServer({ 'GET /ride': answer, 'POST /ride': answer });

  const presses = [new AbortController()]; // the first one belongs to a screen, not to an action
  let running = 0;
  let sent = 0;
  let longestMs = 0;
  // Success and failure count alike here; a request only has to end. One that never ends is
  // missing from longestMs but keeps running above zero.
  const follow = (request: Promise<unknown>) => {
    const startedAt = Date.now();
    running += 1;
    request
      .catch(() => {})
      .finally(() => {
        running -= 1;
        longestMs = Math.max(longestMs, Date.now() - startedAt);
      });
  };
  // The number identifies one call. A repetition by the client keeps its params, so the server
  // sees the same number again. Ended presses stay in the list, so a request may also start with
  // an aborted signal.
  const options = (signal = oneOf(...presses).signal) => {
    sent += 1;
    return { signal, params: { number: sent } };
  };

  const steps = [
    () => follow(apiClient.get('/ride', options())),
    () => follow(apiClient.post('/ride', {}, options())),
    () => follow(apiClient.post('/ride', {}, { ...options(), headers: { 'Idempotency-Key': 'key' } })),
    () => {
      // Uses the signal handed in by requestWithDeadline, not a random one, so that the deadline
      // can abort the read.
      const read = (signal: AbortSignal) => apiClient.get('/ride', options(signal));
      follow(requestWithDeadline(read, 8_000, oneOf(...presses).signal));
    },
    () => updateActionConnection(oneOf('online', 'offline', 'unknown')),
    () => {
      const press = new AbortController();
      const action = createNetworkAction(press.signal);
      presses.push(press);
      // Whether the press is aborted or its action disposed is drawn only when the timer fires, at
      // a time the closing 60 seconds cover.
      setTimeout(() => oneOf(() => press.abort(), action.dispose)(), upTo(30_000));
    },
    () => setApiAuthToken(oneOf('token', 'token of the next account', null)),
  ];
  for (let step = 0; step < STEPS; step += 1) {
    oneOf(...steps)();
    // With 0, the next step follows before the clock moves, so steps can collide.
    await jest.advanceTimersByTimeAsync(oneOf(0, upTo(4_000)));
  }
  await jest.advanceTimersByTimeAsync(60_000);

  const times = new Map<string, number>();
  for (const { call, query } of server.requests) {
    const request = `${call} ${query.number}`;
    times.set(request, (times.get(request) ?? 0) + 1);
  }
  // A POST with an Idempotency-Key also gets just one sending. A GET is reported from the eighth
  // on.
  const isTooMany = ([request, count]: [string, number]) => count > (request.startsWith('POST') ? 1 : MOST_READS);
  return { running, longestMs, sentTooOften: [...times].filter(isTooMany), timersLeft: jest.getTimerCount() };
}

test('whatever happens to the connection, every request ends in time, and no write is sent twice', async () => {
  for (let seed = 1; seed <= RUNS; seed += 1) {
    const { longestMs, ...left } = await liveThrough(seed);
    // The seed stands on both sides only so that a failure's output names it.
    expect({ seed, ...left }).toEqual({ seed, running: 0, sentTooOften: [], timersLeft: 0 });
    expect(longestMs).toBeLessThanOrEqual(LONGEST_MS);
  }
});
