/*
 * Checks that texts of one moment become one announcement, and that a later text gets its own.
 */
import { expect, jest, test } from '@jest/globals';

jest.mock('react-native', () => ({ AccessibilityInfo: { announceForAccessibility: jest.fn() } }));

import { AccessibilityInfo } from 'react-native';
import { announce } from './announce.ts';

test('if a form shows several errors at once, the screen reader says all of them', async () => {
  announce('Nhập họ tên.');
  announce('Nhập ngày sinh.');
  // The microtask of `announce` was queued before this one, so it has emptied `together` when the
  // test goes on.
  await Promise.resolve();
  announce('Mật khẩu chưa đúng');
  await Promise.resolve();
  expect(jest.mocked(AccessibilityInfo.announceForAccessibility).mock.calls).toEqual([
    ['Nhập họ tên.\nNhập ngày sinh.'],
    ['Mật khẩu chưa đúng'],
  ]);
});
