/*
 * Checks how `apiClient` repeats, cancels and reports requests, against a scripted server and a
 * fake clock. A typical test starts a request, keeps its outcome with `watch`, moves the clock
 * with `later`, and compares what the server received and when. Requests belong to a press if they
 * carry a signal that was given to `createNetworkAction`; they follow other rules for waiting,
 * repeating and messages. Token, connection, notice and device are shared by the modules, so they
 * are reset before each test.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import axios from 'axios';
import type { secureStorage } from '@/platform/secureStorage';
import { testDevice } from '@/platform/testDevice';
import {
  ACTION_CONNECTION_MESSAGE,
  ACTION_TIMEOUT_MESSAGE,
  ACTION_UNCONFIRMED_MESSAGE,
} from '../network/actionFailures';
import { updateActionConnection } from '../network/connectionMonitor';
import { createNetworkAction } from '../network/networkAction';
import { useNetworkNoticeStore } from '../network/networkNoticeStore';
import { apiClient } from './apiClient';
import { extractApiError, extractFormError } from './apiErrors';
import { captureApiAuthSession, setApiAuthToken } from './apiToken';
import { requestWithDeadline } from './requestWithDeadline';
import { scriptServer } from './scriptedServer';
import { setUnauthorizedHandler } from './unauthorized';

const startedAt = Date.UTC(2026, 0, 31);
const signedOut = jest.fn();
const notices = () => useNetworkNoticeStore.getState();
/**
 * Lets promise callbacks run between the timers. `later(0)` therefore settles what needs no
 * waiting.
 */
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);
/**
 * Counts from the first request, so the expected numbers are offsets in milliseconds.
 */
const times = (requests: { at: number }[]) => requests.map(({ at }) => at - requests[0].at);

/** Notes how a running request ends. */
function watch<T>(request: Promise<T>) {
  // The same object is filled in later. Handling both outcomes at once keeps a failure from
  // counting as an unhandled rejection while the clock moves.
  const seen: { value?: T; error?: unknown; ended: boolean } = { ended: false };
  request.then(
    (value) => Object.assign(seen, { value, ended: true }),
    (error) => Object.assign(seen, { error, ended: true }),
  );
  return seen;
}

beforeEach(() => {
  jest.useFakeTimers({ now: startedAt });
  jest.spyOn(Math, 'random').mockReturnValue(0.5); // delays of the usual length
  testDevice.reset();
  setApiAuthToken('token-1');
  setUnauthorizedHandler(signedOut);
  signedOut.mockClear();
  // Neither online nor offline: a press sends at once instead of waiting for a connection.
  updateActionConnection('unknown');
  // The store outlives a test, so a notice from one would otherwise show up in the next.
  useNetworkNoticeStore.setState({ lastShownAt: null, incidentActive: false, notice: null });
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('a read is repeated while the server is briefly unavailable', async () => {
  const server = scriptServer({ 'GET /rides/open': [{ status: 503 }, { status: 503 }, { data: { ride: null } }] });
  const read = watch(apiClient.get('/rides/open'));
  await later(1_400);
  expect(read.value?.data).toEqual({ ride: null });
  // The pauses are 400 ms and 1,000 ms.
  expect(times(server.requests)).toEqual([0, 400, 1_400]);
});

test('the retries of different phones are spread over time', async () => {
  const server = scriptServer({ 'GET /read': { status: 503 } });
  const secondAttempts = [];
  for (const random of [0, 1]) {
    jest.spyOn(Math, 'random').mockReturnValue(random);
    // Emptied for each round, so that `times` counts from this round's first request. The 500 ms
    // cover the second attempt but not the third, which follows about a second later, so the
    // rounds do not mix.
    server.requests.length = 0;
    watch(apiClient.get('/read'));
    await later(500);
    secondAttempts.push(times(server.requests)[1]);
  }
  // The usual 400 ms, less or more a tenth.
  expect(secondAttempts).toEqual([360, 440]);
});

test('a read is tried six times at most, and ends within 30 s even when every attempt hangs', async () => {
  const server = scriptServer({ 'GET /refused': { status: 502 }, 'GET /hanging': 'silent' });
  const refused = watch(apiClient.get('/refused'));
  await later(16_600);
  expect(refused.error).toMatchObject({ response: { status: 502 } });
  // The pauses grow: 400, 1,000, 2,200, 5,000 and 8,000 ms, together 16,600.
  expect(times(server.requests)).toEqual([0, 400, 1_400, 3_600, 8_600, 16_600]);

  server.requests.length = 0;
  const hanging = watch(apiClient.get('/hanging'));
  await later(29_999);
  expect(hanging.ended).toBe(false);
  await later(1);
  expect(hanging.ended).toBe(true);
  // The first attempt is given up after 15,000 ms, and the second follows 400 ms later. It gets
  // only the remaining 14,600 ms, so the limit covers the whole read and not each attempt.
  expect(times(server.requests)).toEqual([0, 15_400]);
});

test.each([
  ['a write', () => apiClient.post('/write', {}), 503, 1],
  ['a lost write', () => apiClient.post('/write', {}), 'lost', 1],
  ['an estimate', () => apiClient.post('/write', { km: 2 }, { retryTransientRead: true }), 503, 2],
  ['a read with an internal error', () => apiClient.get('/read'), 500, 1],
  ['a read with skipTransientReadRetry', () => apiClient.get('/read', { skipTransientReadRetry: true }), 'lost', 1],
] as const)('%s is sent the right number of times', async (_, send, failure, sent) => {
  // Only the first answer fails. A repetition that should not happen would thus succeed and show
  // in the count.
  const answers = [failure === 'lost' ? failure : { status: failure }, { data: 'done' }];
  const server = scriptServer({ 'POST /write': answers, 'GET /read': answers });
  const request = watch(send());
  await later(30_000);
  expect(request.ended).toBe(true);
  expect(server.requests).toHaveLength(sent);
  // A repeated estimate must carry the same body as the first.
  expect(server.requests.at(-1)?.body).toEqual(server.requests[0].body);
});

test('leaving the screen ends a read between two attempts', async () => {
  const server = scriptServer({ 'GET /read': { status: 503 } });
  const screen = new AbortController();
  const read = watch(apiClient.get('/read', { signal: screen.signal }));
  // The first attempt has failed by now, and the client is in the pause of 400 ms before the
  // second.
  await later(100);
  screen.abort();
  // Long enough for all repetitions, so a single request proves that the pause was ended too.
  await later(30_000);
  expect(axios.isCancel(read.error)).toBe(true);
  expect(server.requests).toHaveLength(1);
});

test('the network notice comes after the last failed attempt, and goes with the next answer', async () => {
  scriptServer({ 'GET /read': 'lost', 'GET /other': { status: 404 } });
  const read = watch(apiClient.get('/read'));
  // One millisecond before the sixth and last attempt, five failures have brought no notice yet.
  await later(16_599);
  expect(notices().notice).toBeNull();
  await later(1);
  expect(notices().notice).toMatchObject({ title: 'Không thể kết nối' });
  // Null leaves the form without a text of its own while the notice is shown.
  expect(extractFormError(read.error, 'Lỗi')).toBeNull();

  watch(apiClient.get('/other')); // a refusal, too, proves that the connection works
  await later(0);
  expect(notices().notice).toBeNull();
  expect(notices().incidentActive).toBe(false);
});

test('there is no notice for a request of an earlier screen, or with skipNetworkNotice', async () => {
  scriptServer({ 'POST /write': 'silent' });
  watch(apiClient.post('/write'));
  await later(0);
  // The first write is still under way, so its failure will belong to the former scope. The second
  // starts in the new one, where only its option keeps it quiet.
  notices().invalidateScope(); // another screen is shown
  watch(apiClient.post('/write', {}, { skipNetworkNotice: true }));
  await later(15_000);
  expect(notices().notice).toBeNull();
});

test('a write gets a final slash where the server would redirect it', async () => {
  const server = scriptServer({});
  watch(apiClient.post('/rider-applications?step=2', {}));
  watch(apiClient.get('/rider-applications'));
  watch(apiClient.post('/driver-applications/uploads', {}));
  await later(0);
  // The slash goes before the query, which is kept. Reads and the deeper path stay as they are.
  expect(server.calls()).toEqual([
    'POST /rider-applications/',
    'GET /rider-applications',
    'POST /driver-applications/uploads',
  ]);
  expect(server.requests[0].query).toEqual({ step: '2' });
});

test('the first requests share one reading of the stored token, and a hanging store fails them', async () => {
  // The client loaded above already has a token. All four modules must be loaded anew together, or
  // the client would use another server script and another device than the test sets up.
  jest.resetModules();
  const fresh = {
    ...(require('./apiClient') as typeof import('./apiClient')),
    ...(require('./scriptedServer') as typeof import('./scriptedServer')),
    ...(require('@/platform/secureStorage') as { secureStorage: typeof secureStorage }),
    ...(require('@/platform/testDevice') as typeof import('@/platform/testDevice')),
  };
  const server = fresh.scriptServer({ 'GET /me': { data: {} } });

  fresh.testDevice.set('secureStorageReads', 'hang');
  const early = watch(fresh.apiClient.get('/me'));
  await later(3_500);
  expect((early.error as Error).message).toBe('Không đọc được phiên đăng nhập. Vui lòng thử lại.');
  // Without an answer from the store nothing is sent, not even a request without a token.
  expect(server.requests).toEqual([]);

  // The failed reading must not be remembered: the next requests read the store again.
  fresh.testDevice.set('secureStorageReads', undefined);
  await fresh.secureStorage.set('auth_token', 'stored');
  const read = jest.spyOn(fresh.secureStorage, 'get');
  await Promise.all([fresh.apiClient.get('/me'), fresh.apiClient.get('/me')]);
  // Both requests start before the store has answered, and wait for the same reading.
  expect(read).toHaveBeenCalledTimes(1);
  expect(server.requests.map(({ headers }) => headers.Authorization)).toEqual(['Bearer stored', 'Bearer stored']);
});

test.each([
  ['an unauthorised answer', '/rides/open', 401, { code: 'SESSION_REPLACED' }, 'SESSION_REPLACED'],
  ['an unauthorised answer without a code', '/rides/open', 401, {}, undefined],
  ['a locked account', '/rides/open', 403, { error: 'Tài khoản đã bị khóa.' }, 'ACCOUNT_LOCKED'],
  ['the missing own profile', '/me/', 404, {}, undefined],
  ['the missing own driver record', '/drivers/me?fresh=1', 404, {}, undefined],
])('%s signs out, and still fails the request', async (_, path, status, data, code) => {
  // The script names paths without their query, so `/drivers/me?fresh=1` is entered as
  // `/drivers/me`.
  scriptServer({ [`GET ${path.split('?')[0]}`]: { status, data } });
  await expect(apiClient.get(path)).rejects.toMatchObject({ response: { status } });
  // Exactly one call, with the code of the answer if it has one. The locked account has only a
  // text, yet the handler gets `ACCOUNT_LOCKED`.
  expect(signedOut.mock.calls).toEqual([[code]]);
});

test.each([
  ['an ordinary refusal', () => apiClient.get('/forbidden')],
  ['a missing record below the profile', () => apiClient.get('/me/preferences')],
  ['another account’s token', () => apiClient.get('/refused', { headers: { Authorization: 'Bearer other' } })],
  ['a call with skipAuthSignOut', () => apiClient.get('/refused', { skipAuthSignOut: true })],
])('%s signs nobody out', async (_, send) => {
  // The same statuses as above, but without a body that tells of a lock, with a token other than
  // the current one, or with the option to ignore them.
  scriptServer({ 'GET /forbidden': { status: 403 }, 'GET /refused': { status: 401 } });
  await expect(send()).rejects.toThrow();
  expect(signedOut).not.toHaveBeenCalled();
});

test('a refusal that answers the previous session signs nobody out', async () => {
  scriptServer({ 'GET /slow': { status: 401, afterMs: 500 } });
  const isSameSession = captureApiAuthSession();
  const read = watch(apiClient.get('/slow'));
  await later(100);
  // The token changes at 100 ms and the refusal arrives at 500 ms. Outside a press the request
  // still fails with its 401; within one it would count as cancelled.
  setApiAuthToken('token-2');
  await later(400);
  expect(read.error).toMatchObject({ response: { status: 401 } });
  expect(signedOut).not.toHaveBeenCalled();
  expect(isSameSession()).toBe(false);
});

test('a press without a connection waits for it, and all its requests give up at the same moment', async () => {
  const server = scriptServer({ 'POST /accept': { data: 'done' } });
  updateActionConnection('offline');
  const press = new AbortController();
  // The returned value is not needed: the call ties the signal to a press, and requests find the
  // press through it.
  createNetworkAction(press.signal);
  const accept = watch(apiClient.post('/accept', {}, { signal: press.signal }));
  await later(3_000);
  expect(server.requests).toEqual([]);
  updateActionConnection('online');
  await later(0);
  expect(accept.value?.data).toBe('done');

  updateActionConnection('offline');
  const second = new AbortController();
  createNetworkAction(second.signal);
  const first = watch(apiClient.post('/accept', {}, { signal: second.signal }));
  await later(4_000);
  const following = watch(apiClient.get('/accept', { signal: second.signal }));
  await later(5_999);
  expect([first.ended, following.ended]).toEqual([false, false]);
  await later(1);
  // The limit of 10 s counts from the press. The second request started at 4 s, so it waited only
  // 6 s.
  expect([first.ended, following.ended]).toEqual([true, true]);
  expect(extractFormError(first.error, 'Lỗi')).toBe(ACTION_CONNECTION_MESSAGE);
  // This is the request of the first press; the second press sent nothing.
  expect(server.requests).toHaveLength(1);
  expect(notices().notice).toBeNull(); // the press says it itself
});

test('within a press, a lost read is sent once more when the connection is back, a lost write never', async () => {
  // The third answer to the read must stay unused: even a successful one may not be fetched after
  // the second loss.
  const server = scriptServer({ 'GET /ride': ['lost', 'lost', { data: 'ride' }], 'POST /complete': 'lost' });
  const press = new AbortController();
  createNetworkAction(press.signal);
  const read = watch(apiClient.get('/ride', { signal: press.signal }));
  const write = watch(apiClient.post('/complete', {}, { signal: press.signal }));
  await later(2_000);
  // Outside a press the read would have been repeated at 400 and 1,400 ms. Here it waits for the
  // connection.
  expect(server.calls()).toEqual(['GET /ride', 'POST /complete']);
  updateActionConnection('online');
  await later(20_000);
  expect(server.calls()).toEqual(['GET /ride', 'POST /complete', 'GET /ride']);
  expect(extractFormError(read.error, 'Lỗi')).toBe(ACTION_CONNECTION_MESSAGE);
  // The lost write may have reached the server, so its text must not claim that it failed.
  expect(extractApiError(write.error, 'Lỗi')).toBe(ACTION_UNCONFIRMED_MESSAGE);
});

test.each([
  [{ skipTransientReadRetry: true }, 1],
  [{ skipTransientReadRetry: true, resumeReadOnReconnect: true }, 2],
])('within a press, a lost read with %j is sent %i times', async (options, sent) => {
  const server = scriptServer({ 'GET /ride': ['lost', { data: 'ride' }] });
  const press = new AbortController();
  createNetworkAction(press.signal);
  watch(apiClient.get('/ride', { signal: press.signal, ...options }));
  await later(100);
  updateActionConnection('online');
  await later(0);
  // Skipping the repetitions also rules out the one after a reconnection, unless
  // `resumeReadOnReconnect` asks for it.
  expect(server.requests).toHaveLength(sent);
});

test('if the phone stays offline, a press gives up only requests that may be repeated', async () => {
  scriptServer({ 'GET /ride': 'silent', 'POST /book': 'silent', 'POST /complete': 'silent' });
  const press = new AbortController();
  createNetworkAction(press.signal);
  const options = { signal: press.signal };
  const read = watch(apiClient.get('/ride', options));
  const keyed = watch(apiClient.post('/book', {}, { ...options, headers: { 'Idempotency-Key': 'key' } }));
  const write = watch(apiClient.post('/complete', {}, options));
  await later(1_000);
  // All three requests are already under way when the connection goes.
  updateActionConnection('offline');
  await later(9_000);
  // The press is 10 s old. The key makes the booking repeatable, so it is given up like the read,
  // but its text still says that the outcome is unknown.
  expect([read.ended, keyed.ended, write.ended]).toEqual([true, true, false]);
  expect(extractFormError(read.error, 'Lỗi')).toBe(ACTION_CONNECTION_MESSAGE);
  expect(extractFormError(keyed.error, 'Lỗi')).toBe(ACTION_UNCONFIRMED_MESSAGE);
  // The write without a key is kept until its own timeout, 15 s after the start.
  await later(5_000);
  expect(extractFormError(write.error, 'Lỗi')).toBe(ACTION_UNCONFIRMED_MESSAGE);
});

test('a press ends in silence when another account signs in while it waits or runs', async () => {
  const server = scriptServer({
    'GET /ride': { data: {} },
    'GET /slow': { status: 401, afterMs: 100 },
    'GET /answered': { data: {}, afterMs: 100 },
  });
  updateActionConnection('offline');
  const press = new AbortController();
  createNetworkAction(press.signal);
  const waiting = watch(apiClient.get('/ride', { signal: press.signal }));
  await later(10);
  // The account changes before the connection returns, so the waiting request must notice this
  // before it is sent.
  setApiAuthToken('token-2');
  updateActionConnection('online');
  await later(0);
  // A press stays bound to the session in which it began: its later requests are cancelled as
  // well.
  const next = watch(apiClient.get('/ride', { signal: press.signal }));
  await later(0);
  expect([axios.isCancel(waiting.error), axios.isCancel(next.error)]).toEqual([true, true]);
  expect(server.requests).toEqual([]);

  const running = new AbortController();
  createNetworkAction(running.signal);
  const late = ['/slow', '/answered'].map((path) => watch(apiClient.get(path, { signal: running.signal })));
  await later(50);
  // Both answers come at 100 ms, after the change at 50 ms. Neither the refusal nor the success
  // may reach the new session.
  setApiAuthToken('token-3');
  await later(50);
  expect(late.map(({ error }) => axios.isCancel(error))).toEqual([true, true]);
  expect(signedOut).not.toHaveBeenCalled();
});

test('a deadline aborts a hanging request, and the text says whether its outcome is unknown', async () => {
  scriptServer({ 'GET /hanging': 'silent', 'POST /hanging': 'silent' });
  const handedOn: AbortSignal[] = [];
  const hang = (signal: AbortSignal) => {
    handedOn.push(signal);
    return apiClient.get('/hanging', { signal });
  };
  const plain = watch(requestWithDeadline(hang, 8_000));
  await later(8_000);
  // Rejecting the promise is not enough: the request itself must be aborted through the signal
  // handed to it.
  expect(handedOn.map(({ aborted }) => aborted)).toEqual([true]);
  expect(plain.error).toMatchObject({ code: 'ECONNABORTED', message: 'Request deadline exceeded.' });
  expect(notices().notice).not.toBeNull();

  const press = new AbortController();
  createNetworkAction(press.signal);
  const read = watch(requestWithDeadline((signal) => apiClient.get('/hanging', { signal }), 8_000, press.signal));
  const write = watch(
    requestWithDeadline((signal) => apiClient.post('/hanging', {}, { signal }), 12_000, press.signal),
  );
  await later(9_999);
  // Within a press the deadline of 8 s is extended to the 10 s of the press. The write's 12 s are
  // longer and stay.
  expect(read.ended).toBe(false); // the press still has time to wait for the connection
  await later(1);
  expect(extractFormError(read.error, 'Lỗi')).toBe(ACTION_TIMEOUT_MESSAGE);
  await later(2_000);
  expect(extractFormError(write.error, 'Lỗi')).toBe(ACTION_UNCONFIRMED_MESSAGE);

  const left = new AbortController();
  // This promise never settles and ignores its signal, so leaving the screen must end the wait by
  // itself.
  const cancelled = watch(requestWithDeadline(() => new Promise(() => {}), 8_000, left.signal));
  left.abort();
  await later(0);
  expect(axios.isCancel(cancelled.error)).toBe(true);
});
