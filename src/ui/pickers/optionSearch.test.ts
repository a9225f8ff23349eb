import { expect, test } from '@jest/globals';
import { matchesOptionSearch, normalizeOptionSearch } from './optionSearch';

const bank = ['Vietcombank', '', 'Ngân hàng TMCP Ngoại Thương Việt Nam', 'VCB'];
const region = ['HCM', 'TP. Hồ Chí Minh', '', 'Sài Gòn'];

test.each([
  ['ngoai thuong', bank, true],
  ['vcb', bank, true],
  ['thương VCB', bank, true], // words from different texts
  ['hochiminh', region, true],
  ['sai-gon', region, true],
  ['· .', region, true], // there is nothing to search for
  ['đà nẵng', region, false],
  ['ho chi minh vcb', region, false],
])('%s in %j: %s', (query, texts, found) => expect(matchesOptionSearch(query, texts)).toBe(found));

test('composed and decomposed letters, both cases and đ are one search text', () => {
  const forms = ['Đường Nguyễn Đình Chiểu', 'đường nguyễn đình chiểu'.normalize('NFD'), 'DUONG  nguyen-dinh chieu!'];
  expect(new Set(forms.map(normalizeOptionSearch))).toEqual(new Set(['duong nguyen dinh chieu']));
});
