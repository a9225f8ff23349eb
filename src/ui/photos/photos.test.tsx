import { expect, test } from '@jest/globals';
import { type PhotoGridRules, photoCaption, photoGridError, photoSlots } from './photoSlots';

const shown = (grid: Partial<PhotoGridRules>) =>
  photoSlots({ label: 'Giấy tờ', uris: [], maxImages: 1, ...grid }).map(
    ({ title, required, missing, busy, isExtra }) =>
      title + (required ? ' *' : '') + (missing ? ' !' : '') + (busy ? ' …' : '') + (isExtra ? ' +' : ''),
  );

test.each<[string, Partial<PhotoGridRules>, string[]]>([
  [
    'one of three taken',
    { uris: ['a'], minImages: 1, maxImages: 3, required: true },
    ['Ảnh 1 *', 'Ảnh 2 +', 'Ảnh 3 +'],
  ],
  ['only looking', { uris: ['a'], maxImages: 3, readOnly: true }, ['Ảnh 1']],
  [
    'pages: one more may follow',
    { uris: ['a', 'b'], minImages: 1, maxImages: 5, optionalPages: true },
    ['Trang 1', 'Trang 2', 'Thêm trang nếu cần'],
  ],
  ['pages: all taken', { uris: ['a', 'b'], maxImages: 2, optionalPages: true }, ['Trang 1', 'Trang 2']],
  [
    'pages: the first one is required',
    { maxImages: 2, minImages: 1, optionalPages: true, required: true, error: true },
    ['Trang 1 * !'],
  ],
  [
    'both named sides are missing',
    { uris: ['', ''], itemLabels: ['Mặt trước', 'Mặt sau'], minImages: 2, maxImages: 2, required: true, error: true },
    ['Mặt trước * !', 'Mặt sau * !'],
  ],
  [
    'named, but not all required',
    { itemLabels: ['Trước', 'Sau'], minImages: 1, maxImages: 3, required: true, error: true },
    ['Trước !', 'Sau', 'Ảnh 3 +'],
  ],
  ['a single photo has the name of its group', { label: 'Ảnh đại diện', showLabel: false }, ['Ảnh đại diện']],
  [
    'the next empty slot is being filled',
    { uris: ['a', ''], maxImages: 3, loading: true },
    ['Ảnh 1', 'Ảnh 2 … +', 'Ảnh 3 +'],
  ],
  [
    'a photo is being replaced',
    { uris: ['a', 'b'], maxImages: 2, loading: true, loadingIndex: 0 },
    ['Ảnh 1 …', 'Ảnh 2'],
  ],
])('slots: %s', (_, grid, titles) => {
  expect(shown(grid)).toEqual(titles);
});

test('the grid says what is wrong with its photos', () => {
  const grid = { label: 'Giấy tờ', maxImages: 2 };
  expect(photoGridError({ ...grid, uris: ['a', 'b', 'c'] })).toBe('Tối đa 2 ảnh.');
  expect(photoGridError({ ...grid, uris: ['a'], itemLabels: ['Trước', 'Sau'] })).toBe(
    'Thêm ảnh ở các vị trí còn thiếu.',
  );
  expect(photoGridError({ ...grid, uris: [] })).toBe('Thêm ảnh còn thiếu.');
});

test('a caption that only counts is no caption', () => {
  for (const counting of ['Ảnh 2', ' Hình thứ 12 ', 'hình số 3', 'Ảnh bổ sung 1', '2 ảnh', '1/3 hình', 'ẢNH THÊM 4']) {
    expect(photoCaption(counting)).toBe('');
  }
  for (const name of ['Ảnh đại diện', ' Mặt trước', 'Ảnh 3x4', 'Bảng hình 2'])
    expect(photoCaption(name)).toBe(name.trim());
  expect(photoCaption(undefined)).toBe('');
});
