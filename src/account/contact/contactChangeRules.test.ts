/*
 * Checks the pure rules of a contact change: one spelling per number or address, the length of a
 * lock, whether a failed request may still have taken effect, and the conversion of server times.
 * The errors are built by hand, so nothing is sent.
 */
import { expect, test } from '@jest/globals';
import { AxiosError, AxiosHeaders, CanceledError, type InternalAxiosRequestConfig } from 'axios';
import { expiredOtpError } from '@/core/signIn/otpTexts';
import { contactOtpLockSeconds, contactOtpOutcomeUncertain, normalizeContact, pendingView } from './contactChangeRules';

/**
 * An error as axios throws it once an answer has arrived. `AxiosHeaders` finds a header whatever
 * its case, as with a real response.
 */
const answered = (status: number, data: object = {}, headers = {}) => {
  const config = {} as InternalAxiosRequestConfig;
  const response = { status, statusText: '', data, headers: new AxiosHeaders(headers), config };
  return new AxiosError('Refused', undefined, config, {}, response);
};

// A leading 84 is a country code only if exactly nine digits follow. '8412345678' has eight after
// it and ten in all, so it is neither shortened nor given a 0.
test.each([
  ['phone', '+84 912 345 678', '0912345678'],
  ['phone', '84912345678', '0912345678'],
  ['phone', '912345678', '0912345678'],
  ['phone', '0912.345.678', '0912345678'],
  ['phone', '8412345678', '8412345678'],
  ['phone', '', ''],
  ['email', '  Minh.Anh@Gmail.com ', 'minh.anh@gmail.com'],
] as const)('the %s "%s" is %s', (kind, typed, normalized) => {
  expect(normalizeContact(kind, typed)).toBe(normalized);
});

// The body goes before the header, and fractions are rounded up: 2.5 becomes 3, so that nobody
// tries too early.
test.each([
  ['a wait in the body', answered(429, { retryAfterSec: 2.5 }, { 'Retry-After': '60' }), 3],
  ['a wait in the header', answered(429, {}, { 'Retry-After': '60' }), 60],
  ['a header that is no number', answered(429, {}, { 'Retry-After': 'soon' }), 0],
  ['another refusal', answered(400, { retryAfterSec: 60 }), 0],
  ['no answer', new Error('lost'), 0],
])('how long codes are locked: %s', (_name, error, seconds) => {
  expect(contactOtpLockSeconds(error)).toBe(seconds);
});

test.each([
  ['a wrong code', expiredOtpError(), false],
  ['a refusal', answered(409), false],
  ['a lock', answered(429), false],
  ['a timeout of the server', answered(408), true],
  ['trouble of the server', answered(503), true],
  ['no answer', new AxiosError('Network Error', AxiosError.ERR_NETWORK), true],
  ['a cancellation', new CanceledError(), true],
])('after %s, the outcome is unknown: %s', (_name, error, isOpen) => {
  expect(contactOtpOutcomeUncertain(error)).toBe(isOpen);
});

// The phone's clock reads 1,000 ms here. The request ends 30 minutes after `serverTime`, which
// gives 1,000 + 1,800,000; only the distance between the two server times counts.
test('deadlines are converted to the time of the phone, even if the clock of the server is wrong', () => {
  const request = {
    requestId: 'r1',
    phone: '0912345678',
    status: 'ACTIVE',
    serverTime: '2031-01-01T00:00:00.000Z',
    requestExpiresAt: '2031-01-01T00:30:00.000Z',
    retryAfterSec: 60,
  };
  expect(pendingView(request, 1_000)).toMatchObject({
    target: '0912345678',
    expiresAt: 1_000 + 1_800_000,
    retryAt: 61_000,
  });
  // A deadline before `serverTime` is held at the present moment, not put in the past.
  expect(pendingView({ ...request, requestExpiresAt: '2030-01-01T00:00:00.000Z' }, 1_000).expiresAt).toBe(1_000);
  expect(pendingView({ ...request, requestExpiresAt: 'soon' }, 1_000).expiresAt).toBeNaN();
  // The code's five minutes are shorter than the request's thirty, so they win: 1,000 + 300,000.
  expect(pendingView({ ...request, otpExpiresAt: '2031-01-01T00:05:00.000Z' }, 1_000).expiresAt).toBe(301_000);
});
