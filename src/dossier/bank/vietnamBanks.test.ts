/*
 * Guards the rules that the bank list must keep by hand: unique names, order and length. It then
 * checks that exact lookup ignores case, accents and spacing, while the picker's search also finds
 * banks by former names.
 */
import { expect, test } from '@jest/globals';
import { matchesOptionSearch, normalizeOptionSearch } from '@/ui/pickers/optionSearch';
import { COMMON_VIETNAM_BANK_OPTIONS, findVietnamBank, VIETNAM_BANK_OPTIONS } from './vietnamBanks';

test('no two of the 70 banks share a name, and all but the common ones are in alphabetical order', () => {
  expect(VIETNAM_BANK_OPTIONS).toHaveLength(70);

  const owners = new Map<string, string>();
  for (const { value, legalName, aliases } of VIETNAM_BANK_OPTIONS) {
    for (const name of [value, legalName, ...aliases].map(normalizeOptionSearch)) {
      // The name is part of both sides so that a failure shows which one clashes. Repeats within
      // one bank pass, such as "Timo" and "TIMO".
      expect([name, owners.get(name) ?? value]).toEqual([name, value]);
      owners.set(name, value);
    }
  }

  // Lower case is needed because `sort` compares character codes: otherwise "BIDC" would come
  // before "BacABank".
  const others = VIETNAM_BANK_OPTIONS.slice(COMMON_VIETNAM_BANK_OPTIONS.length).map(({ value }) => value.toLowerCase());
  expect(others).toEqual([...others].sort());
});

test.each([
  ['VCB', 'Vietcombank'],
  [' vietcombank ', 'Vietcombank'],
  ['ngan hang tmcp ngoai thuong viet nam', 'Vietcombank'],
  ['ibk hcm', 'IBKHCM'],
  ['Ngân hàng Đông Á', 'Vikki Bank'],
  ['Vietin', undefined], // the beginning of a name is not the name
  [' ', undefined],
])('%s names the bank %s', (text, value) => {
  expect(findVietnamBank(text)?.value).toBe(value);
});

test.each([
  ['dong a', 'Vikki Bank'],
  ['mbbank', 'MB'],
  ['oceanbank', 'MBV'],
])('a search for %s finds %s', (query, value) => {
  // Searches the same three kinds of names that `findVietnamBank` compares.
  const found = VIETNAM_BANK_OPTIONS.filter((bank) =>
    matchesOptionSearch(query, [bank.value, bank.legalName, ...bank.aliases]),
  );
  expect(found.map((bank) => bank.value)).toContain(value);
});
