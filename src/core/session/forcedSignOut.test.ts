import { expect, test } from '@jest/globals';
import { isAccountLockedResponse, shouldInvalidateAccountSession } from './forcedSignOut';

test.each([
  [401, '/rides/1', {}, true],
  [403, '/rides/1', { code: 'ACCOUNT_LOCKED' }, true],
  [403, '/rides/1', { error: 'Tài khoản đã bị khoá.' }, true],
  [403, '/rides/1', { error: 'Tài khoản đã bị khóa.' }, true],
  [403, '/rides/1', { error: 'Không phải chuyến của bạn.' }, false],
  [404, '/me/', null, true],
  [404, '/drivers/me?fresh=1', null, true],
  [404, '/me/preferences', null, false],
  [404, '/drivers/me/earnings', null, false],
  [undefined, '/me', null, false],
])('answer %s to %s with %j ends the session: %s', (status, path, body, ends) => {
  expect(shouldInvalidateAccountSession(status, path, body)).toBe(ends);
  expect(isAccountLockedResponse(status, body)).toBe(ends && status === 403);
});
