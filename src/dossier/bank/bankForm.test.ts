/*
 * Checks the pure functions of the bank form and two readings of the receiving account card,
 * without rendering a screen. The helpers build a dossier whose three account texts equal ACCOUNT,
 * start a form on it, and lay typed text over the draft. A fresh form therefore begins without
 * changes, and whatever a test finds changed comes from its own overrides. The later tests pass
 * the same dossiers to the card's functions, where profile and request take the form's place.
 */
import { expect, test } from '@jest/globals';
import type { DossierField } from '../fields/dossierRecords';
import { aDossier, aField } from '../fields/testDossier';
import { bankAccountDraft } from './bankAccountDraft';
import {
  type BankForm,
  bankFormChanges,
  bankFormErrors,
  changedBankKeys,
  lockedBankFields,
  moveBankForm,
  resumeBankForm,
  startBankForm,
} from './bankForm';
import { isProfileOutdated, receivingAccountState } from './receivingAccountCard';

const QR = 'document:bankAccountQr';
const ACCOUNT = { bankName: 'ACB', bankAccount: '12345678', bankAccountHolder: 'TRAN VAN HUNG' };

type Parts = Partial<Record<keyof typeof ACCOUNT | typeof QR, Partial<DossierField>>>;

/**
 * The overrides in `parts` are spread after the default value, so a test can replace the value,
 * the status or the `editable` flag of one field and leave the others as in ACCOUNT.
 */
const dossier = (parts: Parts = {}, revision = 7) =>
  aDossier(
    [
      ...Object.entries(ACCOUNT).map(([key, value]) => aField(key, { value, ...parts[key as keyof typeof ACCOUNT] })),
      aField(QR, parts[QR]),
    ],
    { revision },
  );

/**
 * `initial` matters here only where a test has no dossier, or as the first draft: with a view, the
 * stored values come from the dossier. A test that overrides a stored value must pass a fitting
 * `initial` too, or the form starts with a difference.
 */
const formOn = (parts: Parts = {}, more: Partial<Parameters<typeof startBankForm>[0]> = {}) =>
  startBankForm({ view: dossier(parts), initial: ACCOUNT, resubmitOnly: false, ...more });

const typed = (form: BankForm, draft: Partial<typeof ACCOUNT>): BankForm => ({
  ...form,
  draft: { ...form.draft, ...draft },
});
/**
 * Lists what would be sent, which can differ from `changedBankKeys`, the plain comparison of
 * entries with stored values.
 */
const changed = (form: BankForm) => bankFormChanges(form).map(({ fieldKey }) => fieldKey);

test.each([
  ['Lê Thị Đào', {}, {}, 'LE THI DAO'], // an account of somebody else
  ['Trần Văn Hùng', {}, {}, 'TRAN VAN HUNG'], // the same name as banks write it
  ['Lê Thị Mai', {}, { resubmitOnly: true }, 'TRAN VAN HUNG'],
  ['Lê Thị Mai', { bankAccountHolder: { editable: false } }, {}, 'TRAN VAN HUNG'],
])('the account holder for the driver %s (fields %j, form %j) is %s', (personalName, parts, more, holder) => {
  // Both names are compared as plain words, so "Trần Văn Hùng" equals the stored holder and
  // nothing is replaced. "Lê Thị Mai" differs, but a form for resubmission or a locked holder
  // field rules out the prefill.
  expect(formOn(parts, { ...more, personalName }).draft.bankAccountHolder).toBe(holder);
});

test('a newer dossier keeps the entries, and updates what the driver has not changed', () => {
  const photo = { value: 'file:///new.jpg', display: 'file:///new.jpg' };
  const form = { ...typed(formOn(), { bankAccount: '87654321' }), qr: photo };
  const elsewhere = dossier({ bankName: { value: 'MB' }, bankAccount: { value: '11112222' } }, 8);
  // The account number was typed, so 87654321 survives the server's 11112222. The bank name still
  // equals the old stored "ACB" and so follows the dossier to "MB".
  const moved = moveBankForm(form, elsewhere);
  expect(moved.draft).toEqual({ ...ACCOUNT, bankName: 'MB', bankAccount: '87654321' });
  expect(moved.qr).toBe(photo);
  // An untouched form takes over both new values, so nothing in it may count as the driver's
  // change.
  expect(changedBankKeys(moveBankForm(formOn(), elsewhere))).toEqual([]);
});

test('after a restart the entries come back, except in fields that an operator has decided on since', () => {
  const qr = { value: 'file:///new.jpg', display: 'file:///new.jpg' };
  const entries = { draft: { ...ACCOUNT, bankName: 'MB', bankAccount: '87654321' }, qr };
  // The callback answers whether a field is unchanged on the server, so it is false for
  // `changedKey` alone.
  const resumed = (changedKey: string) => resumeBankForm(formOn(), entries, (key) => key !== changedKey);
  expect(resumed('bankName')).toMatchObject({ draft: { bankName: 'ACB', bankAccount: '87654321' }, qr });
  // The photo falls back to the stored one when its field was decided on, so just the two typed
  // texts still differ.
  expect(changedBankKeys(resumed(QR))).toEqual(['bankName', 'bankAccount']);
});

test('fields that the driver may not change are neither required nor sent', () => {
  const refused = { status: 'REJECTED', reason: 'Ảnh mờ.' } as const;
  // Under `resubmitOnly` the refused photo alone stays open. The empty account number would fail
  // validation, but its field is locked, so its error is dropped.
  const form = formOn({ [QR]: refused, bankAccount: { value: '', editable: false } }, { resubmitOnly: true });
  expect(lockedBankFields(form)).toEqual(['bankName', 'bankAccount', 'bankAccountHolder']);
  expect(bankFormErrors(form)).toEqual({});
  expect(changed(form)).toEqual([QR]); // the same photo may be sent again
  // The photo's field is not locked, so its error stays once the photo is gone.
  expect(bankFormErrors({ ...form, qr: null })).toEqual({ [QR]: 'Chụp ảnh QR nhận tiền mới.' });
});

test('a long bank name is accepted only if it is stored already', () => {
  // Thirteen times ten characters, less the trimmed space, make 129, which is over the limit of
  // 120.
  const bankName = 'Ngân hàng '.repeat(13).trim();
  expect(bankFormErrors(typed(formOn(), { bankName }))).toEqual({
    bankName: 'Tên ngân hàng quá dài (tối đa 120 ký tự).',
  });
  // The same name passes here because it equals the stored one, so a driver with an old long name
  // can still send other changes.
  expect(bankFormErrors(formOn({ bankName: { value: bankName } }, { initial: { ...ACCOUNT, bankName } }))).toEqual({});
});

const noAccount = bankAccountDraft();
const request = (...requestedFields: string[]) => ({
  kind: 'PRIVATE_PROFILE',
  status: 'PENDING',
  requestedFields,
  payload: { privatePatch: {} },
});

test.each([
  ['a dossier that is approved', { view: dossier() }, 'verified'],
  ['a refused photo', { view: dossier({ [QR]: { status: 'REJECTED' } }) }, 'rejected'],
  ['a field not sent yet', { view: dossier({ bankName: { submitted: false } }) }, 'missing'],
  ['a request for the QR code', { usesDossier: false, pending: request('bankQr') }, 'pending'],
  ['a request for something else', { usesDossier: false, pending: request('email') }, 'verified'],
  ['no account', { usesDossier: false, privateProfile: noAccount }, 'missing'],
])('the card of %s', (_, readings, state) => {
  // Each row overrides these readings, so a row without `usesDossier: false` tests the dossier's
  // branch and the others test the profile and the request.
  const known = { usesDossier: true, view: null, privateProfile: ACCOUNT, pending: null };
  expect(receivingAccountState({ ...known, ...readings })).toBe(state);
});

test('a profile without the approved account is outdated', () => {
  const bankQr = '/uploads/bankAccountQr.jpg';
  // The path must equal the photo that the test dossier holds, because the photo is compared as
  // strictly as the three texts.
  expect(isProfileOutdated(dossier(), { ...ACCOUNT, bankQr })).toBe(false);
  expect(isProfileOutdated(dossier(), { ...ACCOUNT, bankQr: '/uploads/former.jpg' })).toBe(true);
  // without a photo nothing can be approved
  expect(isProfileOutdated(dossier({ [QR]: { value: [] } }), null)).toBe(false);
});
