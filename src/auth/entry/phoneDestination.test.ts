/*
 * Checks the decisions after a phone check as tables, without any screen. The first table pins the
 * order of the rules in `phoneDestination`, the second the resumption of applications by
 * `newAccountDestination`.
 */
import { expect, test } from '@jest/globals';
import type { PhoneCheckResult } from '@/core/signIn/authService';
import { newAccountDestination, phoneDestination } from './phoneDestination';

const account = { exists: true, hasPassword: true };
const nobody = { exists: false };
const reset = { hasPendingReset: true };
const begun = { hasPendingRegistration: true };
const register = { registrationOnly: true };

// Several rows fit more than one rule and so fix which comes first: a missing PIN beats a begun
// reset, a begun reset beats the login code, and registration beats the social sign-in.
test.each<[string, PhoneCheckResult, object, ReturnType<typeof phoneDestination>]>([
  ['an account with a PIN', account, {}, 'pin'],
  ['an account on an older server, which does not mention the PIN', { exists: true }, {}, 'pin'],
  ['an account without a PIN, a reset begun', { exists: true, hasPassword: false }, reset, 'setPin'],
  ['an account that needs a code', { ...account, requiresLoginOtp: true }, {}, 'setPin'],
  ['an account that needs a code, a reset begun', { ...account, requiresLoginOtp: true }, reset, 'resumePasswordReset'],
  ['an account of a social sign-in', { ...account, socialLoginOnly: true }, reset, 'social'],
  ['an account, at the registration', { ...account, socialLoginOnly: true }, register, 'registrationConflict'],
  ['a new number, at the registration', nobody, register, 'registration'],
  ['a new number that was sent a code', nobody, begun, 'registration'],
  ['a new number', nobody, {}, null],
])('%s', (_, check, remembered, destination) => {
  // Each row names just the flags that it sets: `reset` yields `hasPendingReset: true` and leaves
  // the other two false.
  const nothing = { registrationOnly: false, hasPendingReset: false, hasPendingRegistration: false };
  expect(phoneDestination(check, { ...nothing, ...remembered })).toBe(destination);
});

// An expired code sends a rider to a new registration, but a driver back to the code page.
test.each([
  ['rider', { applicationStatus: 'PENDING_REVIEW' }, 'riderRegistration'],
  ['rider', { applicationStatus: 'COMPLETED' }, 'registration'],
  ['rider', { registrationOtpExpired: true }, 'registration'],
  ['driver', { applicationStatus: 'AWAITING_OTP' }, 'driverOtp'],
  ['driver', { registrationOtpExpired: true }, 'driverOtp'],
  ['driver', {}, 'registration'],
] as const)('a %s without an account, application %j', (role, application, destination) => {
  expect(newAccountDestination(role, { exists: false, ...application })).toBe(destination);
});
