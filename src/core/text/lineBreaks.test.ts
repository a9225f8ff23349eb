import { expect, test } from '@jest/globals';
import { withoutLoneWord, withWholeNames, withWholeUnits } from './lineBreaks';

const shown = (text: string) => text.replaceAll('\u00a0', '_');

test.each([
  ['12 Lê Lợi, Phường 2, Quận 1', '12 Lê Lợi, Phường_2, Quận_1'],
  ['Đường 3 Tháng 2, Thành phố Hồ Chí Minh', 'Đường 3 Tháng_2, Thành phố Hồ Chí Minh'],
  ['', ''],
])('of the address "%s" only numbered names stay whole', (address, text) => {
  expect(shown(withWholeNames(address))).toBe(text);
});

test('a number and its unit stay together', () => {
  expect(shown(withWholeUnits('Dự kiến đến đón sau 6 phút · Quãng đường: 7,5 km'))).toBe(
    'Dự kiến đến đón sau 6_phút · Quãng đường: 7,5_km',
  );
});

test('the last two words stay together, unless that leaves the first one alone', () => {
  expect(['Người liên hệ khẩn cấp', 'Số tài khoản'].map(withoutLoneWord).map(shown)).toEqual([
    'Người liên hệ khẩn_cấp',
    'Số tài khoản',
  ]);
});
