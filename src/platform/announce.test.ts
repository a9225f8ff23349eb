import { expect, jest, test } from '@jest/globals';

jest.mock('react-native', () => ({ AccessibilityInfo: { announceForAccessibility: jest.fn() } }));

import { AccessibilityInfo } from 'react-native';
import { announce } from './announce.ts';

test('the errors of a form, shown at once, are all heard', async () => {
  announce('Nhập họ tên.');
  announce('Nhập ngày sinh.');
  await Promise.resolve();
  announce('Mật khẩu chưa đúng');
  await Promise.resolve();
  expect(jest.mocked(AccessibilityInfo.announceForAccessibility).mock.calls).toEqual([
    ['Nhập họ tên.\nNhập ngày sinh.'],
    ['Mật khẩu chưa đúng'],
  ]);
});
