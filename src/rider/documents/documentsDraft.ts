import {
  fieldIn,
  type ProfileReviewField,
  type ProfileReviewView,
  RIDER_BANK_KEYS,
  RIDER_IDENTITY_KEYS,
  type RiderDocumentSection,
  type RiderReviewChange,
  type RiderReviewValue,
  riderDocumentKeys,
} from '@/account/review/riderReviewModel';
import { riderReviewChangesError, riderTaxCodeError } from '@/account/review/riderReviewRules';
import type { FieldErrors } from '@/core/text/validators';
import { bankAccountDraft, validateBankAccountDraft } from '@/dossier/bank/bankAccountDraft';

/** What a rider enters into one section of their documents. */
export interface DocumentsDraft {
  section: RiderDocumentSection;
  /** The review on which the entries are based. */
  base: ProfileReviewView;
  /** By key: what was typed, or the file of a photo until it is uploaded. */
  values: Record<string, string | null>;
  /** The files of the photos taken here, by key. */
  files: Record<string, string>;
  /** Where the tax code comes from; missing if it is the one on record. */
  taxCodeFrom?: 'card' | 'rider';
}

const CARD_NUMBER = /^[0-9]{12}$/;

export const documentsDraft = (base: ProfileReviewView, section: RiderDocumentSection): DocumentsDraft => ({
  section,
  base,
  values: {},
  files: {},
});

/** The fields of the section, in their order. */
export const documentFields = ({ base, section }: Pick<DocumentsDraft, 'base' | 'section'>): ProfileReviewField[] =>
  riderDocumentKeys(section).flatMap((key) => fieldIn(base, key) ?? []);

/** Whether nothing of the section is on record yet. */
export const isNewDocument = (draft: Pick<DocumentsDraft, 'base' | 'section'>): boolean =>
  documentFields(draft).every(({ value, status }) => plain(value) === null && status === 'MISSING');

/** The text in the input of a field. */
export const documentText = ({ values, base }: DocumentsDraft, key: string): string =>
  (key in values ? values[key] : plain(fieldIn(base, key)?.value)) ?? '';

export const documentValue = ({ values, base }: DocumentsDraft, key: string): string | null =>
  key in values ? plain(values[key]) : plain(fieldIn(base, key)?.value);

/**
 * The draft after a change of one value. The number of the card is also entered as the tax code, unless the rider has
 * typed one or one is on record.
 */
export function enterDocument(draft: DocumentsDraft, key: string, value: string | null): DocumentsDraft {
  const { [key]: _former, ...files } = draft.files;
  const next: DocumentsDraft = { ...draft, files, values: { ...draft.values, [key]: value } };
  if (key === 'personalTaxCode') return { ...next, taxCodeFrom: 'rider' };

  const isCard = key === 'cccdNumber' && value !== null && CARD_NUMBER.test(value);
  const isTaxCodeFree =
    draft.taxCodeFrom === 'card' || (!draft.taxCodeFrom && !documentValue(draft, 'personalTaxCode'));
  if (!isCard || !isTaxCodeFree || !fieldIn(draft.base, 'personalTaxCode')?.editable) return next;
  return { ...next, values: { ...next.values, personalTaxCode: value }, taxCodeFrom: 'card' };
}

export const enterPhoto = (draft: DocumentsDraft, key: string, file: string): DocumentsDraft => {
  const next = enterDocument(draft, key, file);
  return { ...next, files: { ...next.files, [key]: file } };
};

/** The texts that the rider has typed, and the photos that they have taken. */
type DocumentEntries = Pick<DocumentsDraft, 'values' | 'files' | 'taxCodeFrom'>;

export const documentEntries = ({ values, files, taxCodeFrom }: DocumentsDraft): DocumentEntries => ({
  values,
  files,
  taxCodeFrom,
});

/**
 * Restores the entries from before the app was closed. Leaves out fields that have changed on the server since, and
 * photos that the phone has lost: there the value on record is shown.
 */
export function resumeDocuments(
  draft: DocumentsDraft,
  { values, files, taxCodeFrom }: DocumentEntries,
  isUnchanged: (key: string) => boolean,
): DocumentsDraft {
  const isThere = ([key]: [string, unknown]) => files[key] !== '' && isUnchanged(key);
  return {
    ...draft,
    taxCodeFrom,
    values: Object.fromEntries(Object.entries(values).filter(isThere)),
    files: Object.fromEntries(Object.entries(files).filter(isThere)),
  };
}

/** Replaces the file of an uploaded photo by the server's reference. The form still shows the file. */
export function noteUploaded(draft: DocumentsDraft, file: string, reference: string): DocumentsDraft {
  const values = Object.entries(draft.values).map(([key, value]) => [key, value === file ? reference : value]);
  return { ...draft, values: Object.fromEntries(values) };
}

export const changedDocumentKeys = (draft: DocumentsDraft): string[] =>
  Object.keys(draft.values).filter((key) => documentValue(draft, key) !== plain(fieldIn(draft.base, key)?.value));

export const refusedDocumentKeys = (draft: DocumentsDraft): string[] =>
  documentFields(draft).flatMap(({ key, status, editable }) => (status === 'REJECTED' && editable ? [key] : []));

/**
 * The changes to be sent. If one field of the card or of the bank account is sent, all of its fields are. Photos that
 * are not uploaded yet are named by their files.
 */
export function documentChanges(draft: DocumentsDraft): RiderReviewChange[] {
  const changed = changedDocumentKeys(draft);
  const unreviewed = documentFields(draft).filter(({ status, value }) => status === 'UNREVIEWED' && plain(value));
  const wanted = [
    ...changed,
    ...refusedDocumentKeys(draft),
    ...(changed.length ? [] : unreviewed.map((field) => field.key)),
  ];
  const wholes: (readonly string[])[] = [RIDER_IDENTITY_KEYS, RIDER_BANK_KEYS];
  const sent = new Set([...wanted, ...wholes.filter((whole) => wanted.some((key) => whole.includes(key))).flat()]);
  return riderDocumentKeys(draft.section)
    .filter((key) => sent.has(key))
    .map((key) => ({ key, value: documentValue(draft, key) }));
}

/** The errors because of which the changes cannot be sent. Fields that the rider may not change have none. */
export function documentErrors(draft: DocumentsDraft): FieldErrors {
  const changes = documentChanges(draft);
  const value = (key: string) => documentValue(draft, key);
  const errors = riderReviewChangesError(changes);
  if (draft.section === 'identity' && changes.length > 0) {
    const taxCodeError = riderTaxCodeError(value('cccdNumber'), value('personalTaxCode'));
    if (taxCodeError) errors.personalTaxCode = taxCodeError;
  }
  if (draft.section === 'bank' && changes.length > 0) {
    Object.assign(errors, validateBankAccountDraft(bankDraftOf(draft)));
  }
  return Object.fromEntries(Object.entries(errors).filter(([key]) => fieldIn(draft.base, key)?.editable));
}

export const canSendDocuments = (draft: DocumentsDraft): boolean =>
  documentChanges(draft).length > 0 && Object.keys(documentErrors(draft)).length === 0;

const bankDraftOf = (draft: DocumentsDraft) =>
  bankAccountDraft({
    bankName: documentValue(draft, 'bankName'),
    bankAccount: documentValue(draft, 'bankAccount'),
    bankAccountHolder: documentValue(draft, 'bankAccountHolder'),
  });

/** The values of the documents are all texts. */
const plain = (value: RiderReviewValue | undefined): string | null =>
  typeof value === 'string' ? value.trim() || null : null;
