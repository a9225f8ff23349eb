/*
 * Checks that a remembered payment belongs to one session: it outlives a renewed token, but not a
 * null token, even when another token follows.
 */
import { expect, test } from '@jest/globals';
import { continueApiAuthSession, setApiAuthToken } from '@/core/api/apiToken';
import { canResumeDriverPayment, rememberDriverPayment } from './driverPaymentResume';

test('a payment is resumed after the token was renewed, but not after a sign-out', () => {
  setApiAuthToken('token');
  rememberDriverPayment('r');
  continueApiAuthSession('token', 'renewed');
  setApiAuthToken('renewed');
  expect([canResumeDriverPayment('r'), canResumeDriverPayment('another')]).toEqual([true, false]);
  setApiAuthToken(null);
  setApiAuthToken('of the next');
  expect(canResumeDriverPayment('r')).toBe(false);
});
