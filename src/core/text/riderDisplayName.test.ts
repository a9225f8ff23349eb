import { expect, test } from '@jest/globals';
import { riderDisplayNameError } from './riderDisplayName';

const EMPTY = 'Nhập tên hiển thị.';
const LONG = 'Tên hiển thị tối đa 50 ký tự.';
const CHARACTER = 'Tên hiển thị chứa ký tự không hợp lệ.';
const UNSUITABLE = 'Tên hiển thị không phù hợp. Chọn tên khác.';
const FAMILY = '👨‍👩‍👧';

test.each([
  ['Nguyễn Thị Ánh', null],
  ['Bống 🐟 & mẹ!', null],
  ['佐藤さん', null],
  [FAMILY.repeat(50), null],
  ['ệ'.normalize('NFD').repeat(50), null],
  ['co\u00adop', null],

  ['  ', EMPTY],
  ['\u200b\u00ad\u200e', EMPTY],
  [`${FAMILY.repeat(50)}a`, LONG],
  [`${'a'.repeat(59)}\u200ba`, LONG],
  ['An\tBình', CHARACTER],
  ['An\u202eBình', CHARACTER],

  ['Địt mẹ', UNSUITABLE],
  ['Địt mẹ'.normalize('NFD'), UNSUITABLE],
  ['tên là Đ.ị.t_m*ẹ đó', UNSUITABLE],
  ['ＦＵＣＫ', UNSUITABLE],
  ['Shitake', null],
  ['Thanh Con Điệp', null],

  ['Zuvo Support', UNSUITABLE],
  ['ZUVO-Admin', UNSUITABLE],
  ['zuvo.official', UNSUITABLE],
  ['Kivra Hỗ Trợ', UNSUITABLE],
  ['Zuvo Support Team', UNSUITABLE],
  ['Hệ thống ZUVO', UNSUITABLE],
  ['adminkivra', UNSUITABLE],
  ['Official Zuvo', null],
  ['Zuvo Supporter', null],
  ['Admin Zuvo Team', null],
])('%j: %s', (name, error) => {
  expect(riderDisplayNameError(name)).toBe(error);
});
