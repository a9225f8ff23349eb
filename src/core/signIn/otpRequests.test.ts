import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { AxiosError, AxiosHeaders, type InternalAxiosRequestConfig } from 'axios';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { startApp } from '../session/startApp';
import type { OtpRequestResult } from './otpRequests';

const NOW = Date.UTC(2026, 0, 31);
const MINUTE = 60_000;
const COOLDOWNS_KEY = '@zuvo:otp-request-cooldowns:v1';
const KEY = 'reset:rider:0901234567';

const at = (ms: number) => new Date(NOW + ms).toISOString();
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

async function startCodes() {
  await startApp();
  const codes = await import('./otpRequests');
  const send = jest.fn(
    async (): Promise<OtpRequestResult> => ({
      sent: true,
      challenge: 'c1',
      serverTime: at(0),
      expiresAt: at(5 * MINUTE),
      retryAfterSec: 90,
      otpState: { status: 'ACTIVE', serverTime: at(0), expiresAt: at(5 * MINUTE) },
    }),
  );
  return { ...codes, send, request: (binding = 'flow') => codes.requestOtpOnce(KEY, binding, send) };
}

const refusal = (data: object, headers = {}, status = 429) => {
  const config = {} as InternalAxiosRequestConfig;
  const response = { status, statusText: '', data, headers: new AxiosHeaders(headers), config };
  return new AxiosError('Refused', undefined, config, {}, response);
};

beforeEach(() => {
  jest.useFakeTimers({ now: NOW });
  testDevice.reset();
});

afterEach(() => {
  jest.useRealTimers();
});

test('a second tap and a screen opened again get the first answer, with its times updated', async () => {
  const { request, send } = await startCodes();
  const [first, tappedTwice] = await Promise.all([request(), request()]);
  expect(tappedTwice).toEqual(first);

  await later(70_500);
  expect(await request()).toEqual({
    sent: true,
    challenge: 'c1',
    serverTime: at(70_500),
    expiresAt: at(5 * MINUTE),
    retryAfterSec: 20,
    otpState: { status: 'ACTIVE', serverTime: at(70_500), expiresAt: at(5 * MINUTE) },
  });
  await expect(request('another flow')).rejects.toMatchObject({ code: 'ERR_CANCELED' });
  expect(send).toHaveBeenCalledTimes(1);

  await later(4 * MINUTE);
  await request();
  expect(send).toHaveBeenCalledTimes(2);
});

test('a restart within the window sends no second code, although the first answer is gone', async () => {
  await (await startCodes()).request();
  await later(MINUTE);

  const restarted = await startCodes();
  await expect(restarted.request()).rejects.toMatchObject({ code: 'ERR_CANCELED' });
  expect(restarted.otpRequestDeadline(KEY)).toBe(NOW + 5 * MINUTE);
  expect(restarted.hasOtpRequestResult(KEY)).toBe(false);
  expect(restarted.send).not.toHaveBeenCalled();

  restarted.clearOtpRequestCooldown(KEY);
  await restarted.request();
  expect(restarted.send).toHaveBeenCalledTimes(1);
});

test('if the app ends during a request for a code, the next run sends no second one', async () => {
  const { requestOtpOnce } = await startCodes();
  void requestOtpOnce(KEY, 'flow', () => new Promise<never>(() => undefined));
  await later(0);
  await expect((await startCodes()).request()).rejects.toMatchObject({ code: 'ERR_CANCELED' });
});

test.each([
  ['no wait', {}, {}, 5 * MINUTE],
  ['a short wait', { retryAfterSec: 30 }, {}, 5 * MINUTE],
  ['a long wait', { retryAfterSec: 600 }, {}, 10 * MINUTE],
  ['a lock', { lockedForSec: 900, retryAfterSec: 'soon' }, {}, 15 * MINUTE],
  ['a header', { retryAfterSec: 600 }, { 'Retry-After': '1200' }, 20 * MINUTE],
])(
  'after a refusal with %s, no code is requested until that and the window have passed, even after a restart',
  async (_, body, headers, blockedMs) => {
    const refused = await startCodes();
    refused.send.mockRejectedValueOnce(refusal(body, headers));
    await expect(refused.request()).rejects.toThrow('Refused');

    const { hydrateOtpRequests, otpRequestDeadline, request, send } = await startCodes();
    await hydrateOtpRequests();
    expect(otpRequestDeadline(KEY)).toBe(NOW + blockedMs);
    await later(blockedMs);
    await request();
    expect(send).toHaveBeenCalledTimes(1);
  },
);

test.each([
  ['too many wrong codes', refusal({ retryAfterSec: 300 }), 5 * MINUTE],
  ['a refusal that names an hour', refusal({}, { 'Retry-After': '3600' }), 30 * MINUTE],
  ['a wrong code', refusal({ code: 'OTP_INVALID_OR_EXPIRED' }, {}, 400), 0],
  ['a server that is down for an hour', refusal({}, { 'Retry-After': '3600' }, 503), 0],
])('after %s, the app knows how long no code is accepted, even after a restart', async (_, failure, lockedMs) => {
  await (await startCodes()).request();
  const { runOtpCheck } = await startCodes();
  await expect(runOtpCheck(KEY, () => Promise.reject(failure))).rejects.toBe(failure);

  const { hydrateOtpRequests, otpEntryDeadline, otpRequestDeadline } = await startCodes();
  await hydrateOtpRequests();
  expect(otpEntryDeadline(KEY)).toBe(lockedMs && NOW + lockedMs);
  expect(otpRequestDeadline(KEY)).toBe(NOW + 5 * MINUTE); // the window of the code that was sent stays
});

test('after a request that never left the phone, another one may follow at once', async () => {
  const { otpRequestDeadline, request, send } = await startCodes();
  const { updateActionConnection } = await import('../network/connectionMonitor');
  const { createNetworkAction } = await import('../network/networkAction');
  updateActionConnection('offline');
  const { beforeRequest } = createNetworkAction(new AbortController().signal);
  send.mockImplementationOnce(() => beforeRequest().then(() => ({})));
  const asking = expect(request()).rejects.toMatchObject({ code: 'ERR_NETWORK' });
  await later(11_000);
  await asking;
  expect(otpRequestDeadline(KEY)).toBe(0);
});

test('if the clock is set back, no wait becomes longer, neither in this run nor in the next', async () => {
  const first = await startCodes();
  await first.request();
  jest.setSystemTime(NOW - 365 * 24 * 60 * MINUTE);
  await later(2 * MINUTE);
  expect((await first.request()).serverTime).toBe(at(2 * MINUTE));

  const restarted = await startCodes();
  await expect(restarted.request()).rejects.toMatchObject({ code: 'ERR_CANCELED' });
  await later(5 * MINUTE);
  for (const { request, send } of [first, restarted]) {
    send.mockClear();
    await request();
    expect(send).toHaveBeenCalledTimes(1);
  }
});

test('a damaged list loses only its damaged entries, and a hanging storage delays a code only briefly', async () => {
  const list = [['a'], 'b', ['c', 'soon'], [KEY, NOW + MINUTE], ['past', NOW - 1], [7, NOW + MINUTE]];
  await storage.set(COOLDOWNS_KEY, JSON.stringify(list));
  const { request, otpRequestDeadline } = await startCodes();
  await expect(request()).rejects.toMatchObject({ code: 'ERR_CANCELED' });
  expect(otpRequestDeadline(KEY)).toBe(NOW + MINUTE);
  expect(otpRequestDeadline('past')).toBe(0);

  testDevice.set('storageReads', 'hang');
  testDevice.set('storageWrites', 'hang');
  const slow = await startCodes();
  void slow.request();
  await later(7_000);
  expect(slow.send).toHaveBeenCalledTimes(1);
});

test('at most a hundred numbers are remembered, and the oldest are removed first', async () => {
  const { requestOtpOnce, otpRequestDeadline, send } = await startCodes();
  for (let number = 0; number <= 100; number += 1) await requestOtpOnce(`reset:rider:${number}`, 'flow', send);
  expect(otpRequestDeadline('reset:rider:0')).toBe(0);
  expect(otpRequestDeadline('reset:rider:1')).toBeGreaterThan(0);
  expect(JSON.parse((await storage.get(COOLDOWNS_KEY)) ?? '')).toHaveLength(100);
});
