/*
 * Pins down which wait `codeResetControl` shows: an unclear outcome goes before a lock, a lock
 * before the code's own time, and otherwise the longer of the two waits counts.
 */
import { expect, test } from '@jest/globals';
import { codeResetControl } from './codeWaits';

/**
 * Spread under the waits of a case, so that a case names only what differs.
 */
const waits = { hasCode: true, remainingSeconds: 0, retrySeconds: 0 };

test.each([
  ['a valid code', { remainingSeconds: 300, retrySeconds: 60 }, 'Mã hết hạn sau 5:00', 300],
  ['an expired code, and a wait before the next one', { retrySeconds: 59 }, 'Yêu cầu lại sau 0:59', 59],
  [
    'another code only after this one has expired',
    { remainingSeconds: 30, retrySeconds: 90 },
    'Yêu cầu lại sau 1:30',
    90,
  ],
  ['no code yet', { hasCode: false, retrySeconds: 5 }, 'Yêu cầu lại sau 0:05', 5],
  ['nothing to wait for', {}, 'Yêu cầu lại mã xác minh', 0],
  ['too many wrong codes', { remainingSeconds: 300, lockSeconds: 90 }, 'Thử lại sau 1:30', 90],
  ['an unclear outcome', { remainingSeconds: 300, lockSeconds: 90, recovering: true }, 'Thử lại', 0],
])('%s', (_case, waiting, label, waitSeconds) => {
  expect(codeResetControl({ ...waits, ...waiting })).toEqual({ label, waitSeconds });
});
