/*
 * Builds failures by hand, without sending a request, and checks what the helpers derive from
 * them: the texts for a screen and a form, whether a ride went to another driver, and whether a
 * write's outcome is known. An error with a response stands for an answered request, one without
 * for a lost connection. Marks put on the error object itself tell whether an action was running
 * and whether the request was ever sent, so rows that need different marks need separate errors.
 */
import { expect, test } from '@jest/globals';
import { AxiosError, AxiosHeaders, CanceledError } from 'axios';
import {
  ACTION_CONNECTION_MESSAGE,
  ACTION_TIMEOUT_MESSAGE,
  ACTION_UNCONFIRMED_MESSAGE,
  actionConnectionMessage,
  markActionConnectionFailure,
  markNeverSent,
} from '../network/actionFailures';
import { NETWORK_ERROR_MESSAGE } from '../network/networkNoticeStore';
import {
  extractApiError,
  extractApiErrorCode,
  extractFormError,
  isOutcomeUnknown,
  isRideConflictError,
  wasRefused,
} from './apiErrors';

const config = { headers: new AxiosHeaders() };

/**
 * The axios code stays ERR_BAD_REQUEST even for a 503, so the expected results rest on the status
 * and the body alone.
 */
const refusal = (status: number, data?: unknown) =>
  new AxiosError(
    'refused',
    'ERR_BAD_REQUEST',
    config,
    {},
    {
      status,
      data,
      statusText: '',
      headers: {},
      config,
    },
  );

const lost = (code?: string) => new AxiosError('lost', code, config, {});

/**
 * The mark turns the form's null into a text. For a write the text is the unconfirmed one, whether
 * the code says timeout or network error.
 */
function lostIn(action: { write: boolean }, code: string) {
  const error = lost(code);
  markActionConnectionFailure(error, action.write);
  return error;
}

/**
 * The text must equal VALIDATION_ERROR exactly, otherwise the details are ignored and the text is
 * returned as it is.
 */
const invalid = (details: unknown) => refusal(400, { error: 'Dữ liệu không hợp lệ.', details });

test.each([
  // what happened                          text on a screen            text in a form
  ['our own bug', new TypeError('x'), 'Thử lại', 'Thử lại'],
  ['cancelled', new CanceledError(), 'Thử lại', null],
  ['lost', lost('ERR_NETWORK'), NETWORK_ERROR_MESSAGE, null],
  ['lost, without a code', lost(), NETWORK_ERROR_MESSAGE, null],
  [
    'read lost in a press',
    lostIn({ write: false }, 'ERR_NETWORK'),
    ACTION_CONNECTION_MESSAGE,
    ACTION_CONNECTION_MESSAGE,
  ],
  [
    'read too slow in a press',
    lostIn({ write: false }, 'ECONNABORTED'),
    ACTION_TIMEOUT_MESSAGE,
    ACTION_TIMEOUT_MESSAGE,
  ],
  [
    'write lost in a press',
    lostIn({ write: true }, 'ETIMEDOUT'),
    ACTION_UNCONFIRMED_MESSAGE,
    ACTION_UNCONFIRMED_MESSAGE,
  ],
  ['the server’s text', refusal(409, { error: 'Chuyến đã kết thúc.' }), 'Chuyến đã kết thúc.', 'Chuyến đã kết thúc.'],
  ['nothing said', refusal(404), 'Thử lại', 'Thử lại'],
  ['a page of a proxy', refusal(404, '<html>'), 'Thử lại', 'Thử lại'],
  ['an error that is no text', refusal(400, { error: { a: 1 } }), 'Thử lại', 'Thử lại'],
  ['validation without details', invalid([]), 'Dữ liệu không hợp lệ.', 'Dữ liệu không hợp lệ.'],
  ['server too slow', refusal(408), ...twice('Yêu cầu đã hết thời gian xử lý. Vui lòng thử lại.')],
  ['server away', refusal(502), ...twice('Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.')],
] as const)('%s', (_, error, onScreen, inForm) => {
  expect(extractApiError(error, 'Thử lại')).toBe(onScreen);
  expect(extractFormError(error, 'Thử lại')).toBe(inForm);
});

/**
 * A function declaration, because the table above calls it while the module loads; a const defined
 * here would not be initialised yet.
 */
function twice(text: string) {
  return [text, text] as const;
}

test('outside a press, a lost connection has the text of an action only if forced', () => {
  // This null makes extractApiError fall back to NETWORK_ERROR_MESSAGE, while a form shows
  // nothing.
  expect(actionConnectionMessage(lost('ERR_NETWORK'))).toBeNull();
  expect(actionConnectionMessage(lost('ERR_NETWORK'), true)).toBe(ACTION_CONNECTION_MESSAGE);
  expect(actionConnectionMessage(refusal(500), true)).toBeNull();
});

test('the first three refused fields are told in the user’s words', () => {
  // Four issues go in and three sentences come out: gender, the last one, is dropped. The phone's
  // label comes from the end of its path, after the array index.
  const error = invalid([
    { path: ['body', 'contacts', 0, 'phone'], code: 'too_small', minimum: 10 },
    { path: ['email'], code: 'invalid_string', validation: 'email' },
    { path: ['subject'], code: 'too_small', minimum: 4 },
    { path: ['gender'], code: 'custom' },
  ]);
  expect(extractApiError(error, '')).toBe(
    'Số điện thoại quá ngắn. Email chưa đúng định dạng (vd: nguyenvana@gmail.com). Tiêu đề cần ít nhất 4 ký tự.',
  );
});

// A minimum of 1 reads as "must not be empty", while 2 names the number. A server message is kept
// if it is short, but "Required" and a text of 80 characters give way to the general sentence. The
// unknown field "pet" gets a neutral label, and even a null issue yields a sentence.
test.each([
  [{ path: ['fullName'], code: 'too_small', minimum: 2 }, 'Họ tên cần ít nhất 2 ký tự.'],
  [{ path: ['pet'], code: 'too_small', minimum: 1 }, 'Thông tin không được để trống.'],
  [{ path: ['description'], code: 'too_big' }, 'Mô tả quá dài.'],
  [{ path: ['otp'], code: 'custom', message: 'đã dùng' }, 'Mã OTP: đã dùng.'],
  [{ path: ['otp'], code: 'invalid_type', message: 'Required' }, 'Mã OTP không hợp lệ.'],
  [{ path: ['otp'], code: 'custom', message: 'x'.repeat(80) }, 'Mã OTP không hợp lệ.'],
  [null, 'Thông tin không hợp lệ.'],
])('%j reads "%s"', (issue, text) => {
  expect(extractApiError(invalid([issue]), '')).toBe(text);
});

// Rows three and four contain conflict words, such as "chuyến này", and are still no conflict,
// because the vehicle check comes before the word search. The second row has no code and is
// recognised by its text.
test.each([
  [refusal(409, { code: 'RIDE_TAKEN' }), true],
  [refusal(409, { error: 'Đã có tài xế khác nhận chuyến.' }), true],
  [refusal(409, { code: 'VEHICLE_INCOMPATIBLE', error: 'Đang chuyển tài xế khác.' }), false],
  [refusal(409, { error: 'Xe không khớp loại chuyến này.' }), false],
  [refusal(403, { error: 'Ví không đủ.' }), false],
  [lost('ERR_NETWORK'), false],
  [undefined, false],
])('whether the ride went to another driver: %#', (error, conflict) => {
  expect(isRideConflictError(error)).toBe(conflict);
  expect(() => extractApiErrorCode(error)).not.toThrow();
});

const unsent = lost('ERR_NETWORK');
// Marked while the module loads, before the table below is used. Except for this mark, the error
// equals the one in the "no answer" row.
markNeverSent(unsent);

test.each([
  ['a refusal', refusal(409, { code: 'RIDE_OPEN' }), 'refused'],
  ['the same write under way', refusal(409, { code: 'IDEMPOTENCY_IN_PROGRESS' }), 'unknown'],
  ['trouble in the server', refusal(503), 'unknown'],
  ['no answer', lost('ERR_NETWORK'), 'unknown'],
  ['an answer that cannot be read', new Error('x'), 'unknown'],
  ['no connection to send it', unsent, 'never sent'],
])('whether the outcome of a write is known after %s', (_, error, outcome) => {
  // Neither a refused nor an unsent write has an unknown outcome, so wasRefused has to tell these
  // two apart. The 409 with IDEMPOTENCY_IN_PROGRESS counts as unknown despite its 4xx status,
  // since the first attempt may still succeed.
  expect(isOutcomeUnknown(error) ? 'unknown' : wasRefused(error) ? 'refused' : 'never sent').toBe(outcome);
});
