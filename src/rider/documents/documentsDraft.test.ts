/*
 * Checks the rules of the documents draft without a screen: which fields a send contains, how the
 * card number fills the tax code, and which entries are refused. The drafts are built from test
 * reviews and changed through enterDocument, as in the form. The last table covers the choice of a
 * section from a route.
 */
import { expect, test } from '@jest/globals';
import type { RiderDocumentSection } from '@/account/review/riderReviewModel';
import { aRiderReview } from '@/account/review/testReviews';
import { type DocumentsDraft, documentChanges, documentErrors, documentsDraft, enterDocument } from './documentsDraft';
import { riderDocumentRouteGroup } from './riderDocumentRouteGroup';

const NUMBER = '079090001234';
const onRecord = (value: string) => ({ value, status: 'VERIFIED' }) as const;
const CARD = {
  cccdNumber: onRecord(NUMBER),
  cccdFrontUrl: onRecord('/uploads/front'),
  cccdBackUrl: onRecord('/uploads/back'),
  personalTaxCode: onRecord(NUMBER),
};

/**
 * Applies the entries one after the other, because the origin of the tax code depends on their
 * order.
 */
const entered = (draft: DocumentsDraft, entries: [key: string, value: string | null][]) =>
  entries.reduce((next, [key, value]) => enterDocument(next, key, value), draft);

// One new photo sends the three card fields but not the tax code. Spaces around an unchanged value
// are trimmed and count as no change. Refused and unreviewed values are sent without any entry.
test.each([
  ['nothing', {}, [], []],
  ['the tax code', {}, [['personalTaxCode', '0123456789']], ['personalTaxCode']],
  ['one photo', {}, [['cccdBackUrl', 'file:///new.jpg']], ['cccdNumber', 'cccdFrontUrl', 'cccdBackUrl']],
  ['a value typed as it was', {}, [['personalTaxCode', ` ${NUMBER} `]], []],
  ['a refused value', { personalTaxCode: { ...CARD.personalTaxCode, status: 'REJECTED' } }, [], ['personalTaxCode']],
  [
    'a value that no operator has reviewed',
    { personalTaxCode: { ...CARD.personalTaxCode, status: 'UNREVIEWED' } },
    [],
    ['personalTaxCode'],
  ],
] as const)('a press sends %s', (_, states, entries, keys) => {
  const draft = documentsDraft(aRiderReview({ ...CARD, ...states }), 'identity');
  expect(
    documentChanges(
      entered(
        draft,
        entries.map(([key, value]) => [key, value]),
      ),
    ).map(({ key }) => key),
  ).toEqual(keys);
});

test('the tax code is the number of the card until the rider types another one', () => {
  // Reads the entries, not the value on record, so undefined means that nothing was filled in.
  const taxCode = (...entries: [string, string | null][]) =>
    entered(documentsDraft(aRiderReview(), 'identity'), entries).values.personalTaxCode;
  expect(taxCode(['cccdNumber', '0790'])).toBeUndefined();
  expect(taxCode(['cccdNumber', NUMBER])).toBe(NUMBER);
  // “0790” is too short to be copied. A second full number replaces the copied one, but not a tax
  // code that the rider typed in between.
  expect(taxCode(['cccdNumber', NUMBER], ['cccdNumber', '079090009999'])).toBe('079090009999');
  expect(taxCode(['cccdNumber', NUMBER], ['personalTaxCode', '0123456789'], ['cccdNumber', '079090009999'])).toBe(
    '0123456789',
  );
});

// In the second row both photos are “a”, and the error falls on the back; the tax code is refused
// because it was cleared beside a full card number.
test.each([
  ['identity', [['cccdNumber', '079']], ['cccdNumber', 'cccdFrontUrl', 'cccdBackUrl']],
  [
    'identity',
    [
      ['cccdNumber', NUMBER],
      ['personalTaxCode', null],
      ['cccdFrontUrl', 'a'],
      ['cccdBackUrl', 'a'],
    ],
    ['cccdBackUrl', 'personalTaxCode'],
  ],
  [
    'bank',
    [
      ['bankName', 'ACB'],
      ['bankAccount', '1234567'],
      ['bankAccountHolder', 'LAN 2'],
      ['bankQr', 'a'],
    ],
    ['bankAccount', 'bankAccountHolder'],
  ],
] as [RiderDocumentSection, [string, string | null][], string[]][])(
  '%s with %j is refused at %j',
  (section, entries, keys) => {
    // The keys are compared as a list, so their order counts too.
    expect(Object.keys(documentErrors(entered(documentsDraft(aRiderReview(), section), entries)))).toEqual(keys);
  },
);

// Null means the overview. Field keys from both sections lead there, since no single form could
// show them.
test.each([
  ['RiderRegistration', undefined, null],
  ['RiderTaxProfile', undefined, 'identity'],
  ['RiderDocumentsUpdate', { group: 'tax' }, 'identity'],
  ['RiderDocumentsUpdate', { fieldKeys: ['bankQr'] }, 'bank'],
  ['RiderDocumentsUpdate', { fieldKeys: ['bankQr', 'cccdNumber'] }, null],
] as const)('the route %s with %j opens %s', (name, params, section) => {
  // The copy turns the readonly list of the table into a plain array. Parameters without field
  // keys get an empty list, which must not override the group.
  expect(
    riderDocumentRouteGroup(
      name,
      params && { ...params, fieldKeys: [...('fieldKeys' in params ? params.fieldKeys : [])] },
    ),
  ).toBe(section);
});
