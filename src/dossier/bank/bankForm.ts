import { plainWords, withoutDiacritics } from '@/core/text/plainWords';
import type { FieldErrors } from '@/core/text/validators';
import { receivingAccountCorrections, receivingAccountDraft } from '../data/receivingAccount';
import type { DossierPhotoSlot } from '../fields/dossierDraft';
import type { DossierChange, DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import {
  DRIVER_BANK_IDENTITY_REVIEW_KEYS,
  DRIVER_BANK_NAME_MAX_LENGTH,
  DRIVER_BANK_QR_REVIEW_KEY,
  isDriverBankReviewKey,
} from '../fields/fieldKeys';
import { driverDossierValidationError } from '../rules/draftCorrections';
import type { DossierEntry, FormRules } from '../rules/formRules';
import { type BankAccountDraft, bankAccountDraft, validateBankAccountDraft } from './bankAccountDraft';
import { bankQrDraft } from './bankQrDraft';

/** What a driver enters about the account that they are paid to. */
export interface BankForm extends DossierEntry {
  /** The account before the first entry. Without a dossier, the entries are compared with it. */
  initial: BankAccountDraft;
  /** The driver may change only what an operator has refused. */
  resubmitOnly: boolean;
  draft: BankAccountDraft;
  /** The photo of the QR code: its path on the server, or the file just taken. */
  qr: DossierPhotoSlot | null;
}

const BANK_KEYS: string[] = [...DRIVER_BANK_IDENTITY_REVIEW_KEYS, DRIVER_BANK_QR_REVIEW_KEY];

interface Beginning extends Pick<BankForm, 'view' | 'initial' | 'resubmitOnly'> {
  /** The driver's own name. It replaces another holder, because drivers are not paid to accounts of others. */
  personalName?: string;
}

export function startBankForm({ personalName, ...beginning }: Beginning): BankForm {
  const qr = beginning.view && bankQrDraft(beginning.view);
  const form: BankForm = { ...beginning, draft: beginning.initial, qr };
  const { bankAccountHolder } = form.draft;
  const mayPrefill = personalName && !beginning.resubmitOnly && !lockedBankFields(form).includes('bankAccountHolder');
  if (!mayPrefill || plainWords(personalName) === plainWords(bankAccountHolder)) return form;
  return { ...form, draft: { ...form.draft, bankAccountHolder: withoutDiacritics(personalName).toUpperCase() } };
}

/** Bases the form on a newer dossier. Changed fields keep the driver's entries, all others get the new values. */
export function moveBankForm(form: BankForm, view: DriverOnboardingView): BankForm {
  const before = storedAccount(form);
  const next = receivingAccountDraft(view);
  const draft = { ...form.draft };
  for (const key of DRIVER_BANK_IDENTITY_REVIEW_KEYS) if (draft[key].trim() === before[key]) draft[key] = next[key];
  return { ...form, view, draft, qr: hasOtherQr(form) ? form.qr : bankQrDraft(view) };
}

/** What the driver has typed and taken. */
type BankEntries = Pick<BankForm, 'draft' | 'qr'>;

export const bankEntries = ({ draft, qr }: BankForm): BankEntries => ({ draft, qr });

/**
 * Puts the entries from before a restart into a new form, but only into fields that have not changed on the server. The
 * phone may have deleted the photo.
 */
export function resumeBankForm(form: BankForm, entries: BankEntries, isUnchanged: (key: string) => boolean): BankForm {
  const draft = { ...form.draft };
  for (const key of DRIVER_BANK_IDENTITY_REVIEW_KEYS) if (isUnchanged(key)) draft[key] = entries.draft[key];
  const isPhotoLost = entries.qr?.display === '';
  return { ...form, draft, qr: isPhotoLost || !isUnchanged(DRIVER_BANK_QR_REVIEW_KEY) ? storedQr(form) : entries.qr };
}

/** The fields of the dossier that the form is about. */
export const bankFormFields = ({ view }: BankForm): DossierField[] =>
  view?.fields.filter(({ key }) => isDriverBankReviewKey(key)) ?? [];

const storedAccount = ({ view, initial }: BankForm) => (view ? receivingAccountDraft(view) : initial);

const storedQr = ({ view }: BankForm) => (view ? bankQrDraft(view) : null);

const hasOtherQr = (form: BankForm) => form.qr?.value !== storedQr(form)?.value;

/** The keys of fields whose entry differs from the stored value. */
export function changedBankKeys(form: BankForm): string[] {
  const stored = storedAccount(form);
  const texts = DRIVER_BANK_IDENTITY_REVIEW_KEYS.filter((key) => form.draft[key].trim() !== stored[key]);
  return hasOtherQr(form) ? [...texts, DRIVER_BANK_QR_REVIEW_KEY] : texts;
}

/**
 * The form as the driver sees it. Fields that they may no longer change show the stored value. If they may change them
 * again, their entries come back.
 */
export function shownBankForm(form: BankForm): BankForm {
  const locked = lockedBankFields(form);
  const stored = storedAccount(form);
  const draft = { ...form.draft };
  for (const key of DRIVER_BANK_IDENTITY_REVIEW_KEYS) if (locked.includes(key)) draft[key] = stored[key];
  return { ...form, draft, qr: locked.includes(DRIVER_BANK_QR_REVIEW_KEY) ? storedQr(form) : form.qr };
}

const mayChange = ({ resubmitOnly }: BankForm, { editable, status }: DossierField) =>
  editable && (!resubmitOnly || status === 'REJECTED');

/** The fields that the driver may not change now. */
export function lockedBankFields(form: BankForm): string[] {
  const { view } = form;
  if (!view) return [];
  return BANK_KEYS.filter((key) => {
    const field = view.fields.find((known) => known.key === key);
    return !field || !mayChange(form, field);
  });
}

/** The errors that prevent sending. Fields that the driver may not change have none. */
export function bankFormErrors(form: BankForm): FieldErrors {
  const draft = bankAccountDraft(form.draft);
  const errors = validateBankAccountDraft(draft);
  if (draft.bankName.length > DRIVER_BANK_NAME_MAX_LENGTH && draft.bankName !== storedAccount(form).bankName) {
    errors.bankName = `Tên ngân hàng quá dài (tối đa ${DRIVER_BANK_NAME_MAX_LENGTH} ký tự).`;
  }
  if (!form.qr) errors[DRIVER_BANK_QR_REVIEW_KEY] = 'Chụp ảnh QR nhận tiền mới.';
  for (const key of lockedBankFields(form)) delete errors[key];
  return errors;
}

/** The changes to send. A new photo is named by its file on the phone. */
export function bankFormChanges(form: BankForm): DossierChange[] {
  const { view, draft, qr } = form;
  if (!view) return [];
  const fields = view.fields.map((field) => ({ ...field, editable: mayChange(form, field) }));
  return receivingAccountCorrections({ ...view, fields }, bankAccountDraft(draft), qr?.value);
}

/** Throws `driverDossierValidationError` if the form has errors. */
export function requireValidBankForm(form: BankForm): void {
  const errors = bankFormErrors(form);
  if (Object.keys(errors).length) throw driverDossierValidationError(errors);
}

export const bankRules: FormRules<BankForm> = {
  fieldKeys: () => BANK_KEYS,
  mayChange: (form, key) => !lockedBankFields(form).includes(key),
  changedKeys: changedBankKeys,
  shown: shownBankForm,
  moveOnto: moveBankForm,
  changes(form) {
    requireValidBankForm(form);
    return bankFormChanges(form);
  },
  noteUploaded: (form, file, path) => (form.qr?.value === file ? { ...form, qr: { ...form.qr, value: path } } : form),
};
