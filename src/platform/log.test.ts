/*
 * Compares the complete arguments of `console.warn`, so one extra field of the error would fail
 * the test.
 */
import { expect, jest, test } from '@jest/globals';
import { logWarning } from './log';

test('if a request fails, its error is logged without the request and its token', () => {
  const written = jest.spyOn(console, 'warn').mockImplementation(() => undefined);
  // Holds a token in its request and a phone number in its response; neither may reach the log.
  const refused = Object.assign(new Error('Request failed with status code 403'), {
    code: 'ERR_BAD_REQUEST',
    config: { headers: { Authorization: 'Bearer secret' } },
    response: { status: 403, data: { phone: '0901234567' } },
  });
  logWarning('push', 'Không đăng ký được thiết bị', refused, { attempt: 2 });
  // Without an error or details there is no second argument, not even an empty object.
  logWarning('socket', 'Mất kết nối');
  logWarning('socket', 'Mất kết nối', 'xhr poll error');
  expect(written.mock.calls).toEqual([
    [
      '[push] Không đăng ký được thiết bị',
      { attempt: 2, message: 'Request failed with status code 403', code: 'ERR_BAD_REQUEST', status: 403 },
    ],
    ['[socket] Mất kết nối'],
    ['[socket] Mất kết nối', { message: 'xhr poll error' }],
  ]);
});
