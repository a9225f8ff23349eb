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
  /** The account before the first entry, where there is no dossier. */
  initial: BankAccountDraft;
  /** Only what an operator has refused may change. */
  resubmitOnly: boolean;
  draft: BankAccountDraft;
  /** The photo of the QR code: its path on the server, or the file just taken. */
  qr: DossierPhotoSlot | null;
}

const BANK_KEYS: string[] = [...DRIVER_BANK_IDENTITY_REVIEW_KEYS, DRIVER_BANK_QR_REVIEW_KEY];

interface Beginning extends Pick<BankForm, 'view' | 'initial' | 'resubmitOnly'> {
  /** The driver's own name: accounts of others are not paid to. */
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

/** Lets the entries rest on another reading of the dossier. What the driver has not touched is as that one has it. */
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

/** Puts entries of an earlier run of the app into a new form, those into unchanged fields. The phone may have lost the photo. */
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

/** The keys of what was entered and the dossier does not hold. */
export function changedBankKeys(form: BankForm): string[] {
  const stored = storedAccount(form);
  const texts = DRIVER_BANK_IDENTITY_REVIEW_KEYS.filter((key) => form.draft[key].trim() !== stored[key]);
  return hasOtherQr(form) ? [...texts, DRIVER_BANK_QR_REVIEW_KEY] : texts;
}

/**
 * The form as the driver sees it. What they may not change any more is as the dossier has it; what they entered there comes
 * back when they may.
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

/** What keeps the form from being sent. A field that the driver may not change never does. */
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

/** The changes of the dossier; a photo just taken by its file. */
export function bankFormChanges(form: BankForm): DossierChange[] {
  const { view, draft, qr } = form;
  if (!view) return [];
  const fields = view.fields.map((field) => ({ ...field, editable: mayChange(form, field) }));
  return receivingAccountCorrections({ ...view, fields }, bankAccountDraft(draft), qr?.value);
}

/** Throws `driverDossierValidationError` when the form is not fit to be sent. */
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
