/*
 * Tests the sign-in diagnostics from the recording calls through a real buffer to a fake upload,
 * and the helpers that clean or classify what is recorded. The buffers made here send into the
 * shared `batches`, and `refuse` makes that upload fail. An observer stays set after its test, so
 * the test of the switched-off state has to run before any that calls `switchedOn`. Time is faked,
 * so waits of minutes pass at once.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { AxiosError, AxiosHeaders, CanceledError } from 'axios';
import { apiClient } from '../api/apiClient';
import { setApiAuthToken } from '../api/apiToken';
import { scriptServer } from '../api/scriptedServer';
import { type AccessDiagnosticBatch, cleanAccessFields, createAccessDiagnosticBuffer } from './accessBuffer';
import { accessError, accessMessageKind, accessResponse } from './accessClassifiers';
import { accessDiag, beginAccessStep, setAccessDiagnosticObserver } from './accessDiagnostics';

const batches: AccessDiagnosticBatch[] = [];
let refuse = false;
/**
 * The async form also lets promises settle between timers, which an upload needs before its
 * outcome can lead to the next step.
 */
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

function switchedOn() {
  const buffer = createAccessDiagnosticBuffer({
    enabled: true,
    run: 'r1',
    meta: {},
    send: async (batch) => {
      // Stored before the refusal, so `batches` counts every try, including failed ones.
      batches.push(batch);
      if (refuse) throw new Error('refused');
    },
  });
  setAccessDiagnosticObserver(buffer);
  return buffer;
}

beforeEach(() => {
  jest.useFakeTimers();
  batches.length = 0;
  refuse = false;
  setApiAuthToken(null);
});
afterEach(() => {
  jest.useRealTimers();
});

test('as built, nothing is recorded, added to requests or sent', async () => {
  const send = jest.spyOn(globalThis, 'fetch');
  const server = scriptServer({ 'POST /auth/login': { data: {} } });
  accessDiag('AD01', 'app_start');
  beginAccessStep('AD06', 'map_style')('done');
  await apiClient.post('/auth/login', {});
  await later(60_000);
  expect(send).not.toHaveBeenCalled();
  // The pattern covers all five headers that `beginAccessRequest` sets. The login route is a
  // diagnosed one, so only the switched-off buffer keeps them away.
  expect(Object.keys(server.requests[0].headers).filter((name) => /diag|bundle|build/i.test(name))).toEqual([]);
});

test('when switched on, requests are recorded without any data of the user', async () => {
  switchedOn();
  const server = scriptServer({ 'POST /auth/login': { status: 401, headers: { 'x-auth-diag-id': 's7' } } });
  await expect(apiClient.post('/auth/login', { phone: '0901234567' }, { skipAuthSignOut: true })).rejects.toThrow();
  const end = beginAccessStep('AD06', 'map_style');
  end('done', { phone: '0901234567' });
  // A second call of the same end function must leave no event: the list below has a single
  // `step_end`.
  end('done again');
  await later(1_000);

  // The request counter belongs to the module and is not reset between tests. It still gives q1
  // because the request of the test before returned before counting.
  expect(server.requests[0].headers['X-Auth-Diag-Id']).toBe('r1-q1');
  expect(batches[0].events.map(({ event, fields }) => [event, fields.stage, fields.status])).toEqual([
    ['request_start', undefined, undefined],
    ['request_ready', undefined, undefined],
    ['request_end', 'http_response', 401],
    ['step_start', 'map_style', undefined],
    ['step_end', 'map_style', undefined],
  ]);
  // The number went in twice, as the request's body and as a field of the step's end.
  expect(JSON.stringify(batches)).not.toContain('0901234567');
});

test('events survive a failed upload in order; after three failures nothing more is tried until a new attempt', async () => {
  const buffer = switchedOn();
  refuse = true;
  for (let n = 0; n < 40; n += 1) buffer.record('AD01', 'app_state', { status: n });
  await later(1_000);
  // The first upload takes 30 of the 40 waiting events; the other ten have to wait.
  expect(batches[0].events).toHaveLength(30);
  await later(120_000);
  expect(batches).toHaveLength(1); // waits for an event or a return to the app
  // Five returns to the app give only two more tries: with the first one that makes three, and
  // then `resume` no longer helps.
  for (let tries = 0; tries < 5; tries += 1) {
    buffer.resume();
    await later(30_000);
  }
  expect(batches).toHaveLength(3);

  refuse = false;
  buffer.beginAttempt();
  buffer.record('AD02', 'pin_submit', {});
  await later(32_000);
  const sent = batches.slice(3).flatMap(({ events }) => events);
  // The 40 refused events and the new one arrive as 1 to 41, so none is lost, doubled or out of
  // order. The three refused batches are sliced off first.
  expect(sent.map(({ seq }) => seq)).toEqual(Array.from({ length: 41 }, (_, index) => index + 1));
  expect(sent.at(-1)).toMatchObject({ attempt: 'a1' });
});

test('recording ends soon after the home screen is there', async () => {
  const buffer = switchedOn();
  buffer.finishEntry();
  // Checks both sides of the limit: still active at 29,999 ms, ended at 30,000 ms.
  await later(29_999);
  expect(buffer.active()).toBe(true);
  await later(1);
  expect(buffer.active()).toBe(false);
});

test('only harmless values of known fields are kept', () => {
  const kept = { method: 'GET', status: 200, loading: true, route: '/me' };
  // Stage, reason, retry and role are fields that the diagnostics do record, so it is their values
  // that fail here: a blank, too great a length, not a number, and null.
  const dropped = {
    phone: '1',
    stage: 'a blank',
    reason: 'x'.repeat(97),
    code: 'tel:0901234567',
    retry: Number.NaN,
    role: null,
  };
  expect(cleanAccessFields({ ...kept, ...dropped })).toEqual(kept);
});

const failure = (message: string, code?: string) => new AxiosError(message, code);
/**
 * The message says timeout, but the error carries a response, and that has to decide the reason.
 */
const answered = new AxiosError(
  'timeout',
  'ERR_BAD_RESPONSE',
  undefined,
  {},
  {
    status: 503,
    data: { code: 'BUSY' },
    statusText: '',
    headers: {},
    config: { headers: new AxiosHeaders() },
  },
);

// Several rows fit two reasons and so fix the precedence: a cancellation beats its text "timeout",
// and a certificate problem beats "timed out". The code -1009 must match as a whole number, so
// -10091 is not offline.
test.each([
  [new CanceledError('timeout'), 'cancelled'],
  [answered, 'http_response'],
  [failure('Request deadline exceeded.', 'ECONNABORTED'), 'timeout'],
  [failure('Network unavailable.', 'ERR_NETWORK'), 'network_unknown'],
  [failure('NSURLErrorDomain -1009'), 'offline'],
  [failure('NSURLErrorDomain -10091'), 'unclassified'],
  [failure('Unable to resolve host "api": no address'), 'dns'],
  [failure('bad Certificate, timed out'), 'tls'],
  [undefined, 'unclassified'],
])('failure %#: %s', (error, reason) => {
  expect(accessError(error)).toMatchObject({ reason });
});

// The body counts before the declared type: markup sent as JSON is still html, even after leading
// blanks.
test.each([
  ['  <!DOCTYPE html><p>', 'application/json', 'html'],
  [{}, 'application/json; charset=utf-8', 'json'],
  ['', undefined, 'empty'],
  ['OK', 'text/plain', 'text'],
  [{}, undefined, 'object'],
])('a body %j of type %s is %s', (body, type, outcome) => {
  expect(accessResponse(body, type)).toEqual({ outcome });
});

// Null means that there was no message, while a value that is not text and an unknown text both
// become "other".
test.each([
  [null, 'none'],
  [7, 'other'],
  ['Sai số điện thoại hoặc PIN.', 'invalid_credentials'],
  ['Tài khoản đã bị khoá.', 'locked'],
  ['Xin chào', 'other'],
])('the text %j is known as %s', (message, kind) => {
  expect(accessMessageKind(message)).toBe(kind);
});
