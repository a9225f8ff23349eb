/*
 * Checks the texts and decisions of sign-in as plain functions, without starting the app or a
 * server. Tables pair an input with the text or next step it must give, and errors are built by
 * hand in the shape axios gives them.
 */
import { expect, test } from '@jest/globals';
import { AxiosError, AxiosHeaders, type InternalAxiosRequestConfig } from 'axios';
import { isValidLoginPin } from './initialPin';
import { expiredOtpError, isInvalidOtpError, otpResetLabel } from './otpTexts';
import {
  normalizeLoginErrorMessage,
  registrationPhoneConflict,
  resolveRegistrationResumeDestination,
} from './signInTexts';

// 125 seconds are two minutes and five seconds. A wait of 59.2 is rounded up to 60 and shown as
// 1:00, so the label does not promise a code too early. A negative validity and a NaN count as no
// time left.
test.each([
  [125, 0, 'Mã hết hạn sau 2:05'],
  [0, 59.2, 'Gửi lại mã xác minh (1:00)'],
  [-3, Number.NaN, 'Gửi lại mã xác minh'],
])('a code valid for %s s, the next one in %s s', (valid, wait, label) => {
  expect(otpResetLabel(valid, wait)).toBe(label);
});

test('a rate limit does not count as a wrong code', () => {
  const answer = (status: number, code: string) => {
    const config = {} as InternalAxiosRequestConfig;
    const response = { status, statusText: '', data: { code }, headers: new AxiosHeaders(), config };
    return new AxiosError('', undefined, config, {}, response);
  };
  expect(isInvalidOtpError(answer(400, 'OTP_INVALID_OR_EXPIRED'))).toBe(true);
  // The code alone does not decide: with a 429 the user may have typed the right digits.
  expect(isInvalidOtpError(answer(429, 'OTP_INVALID_OR_EXPIRED'))).toBe(false);
  expect(isInvalidOtpError(answer(400, 'OTP_EXPIRED'))).toBe(false);
  expect(isInvalidOtpError(expiredOtpError())).toBe(true);
  expect(isInvalidOtpError(null)).toBe(false);
});

// A PIN is text, so its leading zero counts. The last row has six digits and a line break, which
// must not slip through.
test.each([
  ['012345', true],
  ['12345', false],
  ['1234567', false],
  ['12 456', false],
  ['123456\n', false],
])('PIN %j', (pin, valid) => {
  expect(isValidLoginPin(pin)).toBe(valid);
});

test('a refused sign-in does not tell whether the number has an application', () => {
  const hidden = 'Sai số điện thoại hoặc mã PIN.';
  expect(normalizeLoginErrorMessage('text', 401)).toBe(hidden);
  // A 403 is hidden only together with the status of an unfinished application.
  expect(normalizeLoginErrorMessage('text', 403, 'EXPIRED')).toBe(hidden);
  expect(normalizeLoginErrorMessage('text', 403)).toBe('text'); // a locked account keeps its text
});

// Next step and conflict text are decided separately: a completed application leads to
// "unregistered" and still has a text. An expired code moves only a driver to the code step.
test.each([
  ['rider', { exists: true }, 'pin', 'Số này đã có tài khoản khách. Hãy đăng nhập.'],
  ['driver', { exists: true }, 'pin', 'Số này đã có tài khoản tài xế. Hãy đăng nhập.'],
  [
    'rider',
    { exists: false, applicationStatus: 'AWAITING_OTP' },
    'riderRegistration',
    'Hồ sơ đã được duyệt — hãy nhập OTP đăng ký.',
  ],
  [
    'driver',
    { exists: false, applicationStatus: 'PENDING_REVIEW' },
    'driverRegistrationOtp',
    'Hồ sơ đang chờ admin duyệt.',
  ],
  ['driver', { exists: false, registrationOtpExpired: true }, 'driverRegistrationOtp', null],
  ['rider', { exists: false, registrationOtpExpired: true }, 'unregistered', null],
  ['rider', { exists: false, applicationStatus: 'COMPLETED' }, 'unregistered', 'Hồ sơ đã hoàn tất. Hãy đăng nhập.'],
  ['rider', { exists: false, applicationStatus: null }, 'unregistered', null],
] as const)('%s, %j', (role, phoneCheck, destination, conflict) => {
  expect(resolveRegistrationResumeDestination(role, phoneCheck)).toBe(destination);
  expect(registrationPhoneConflict(role, phoneCheck)).toBe(conflict);
});
