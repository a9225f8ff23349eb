// The changes that a driver sends for review. If one of them is wrong, all are refused.
import { z } from 'zod';
import { driverRegistrationAgeError } from '../../src/core/text/driverRegistrationRules.ts';
import {
  BANK_NAME_RE,
  LICENSE_PLATE_RE,
  PERSON_NAME_RE,
  PERSONAL_TAX_CODE_RE,
} from '../../src/core/text/fieldPatterns.ts';
import { vietnamCalendarYear, vietnamDateKey } from '../../src/core/text/vietnamDay.ts';
import type { Account } from '../base/accounts.ts';
import { now } from '../base/clock.ts';
import { day, phone } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { isStoredPicture } from '../base/uploads.ts';
import { saveProvenEmail } from '../emailVerification.ts';
import {
  approvedAs,
  type Dossier,
  dossierChanged,
  type Field,
  fieldOf,
  hasValue,
  isEditable,
  listedFields,
} from './dossier.ts';
import type { Value } from './fieldKinds.ts';

/**
 * Refuses the text ' ACB' instead of trimming it, so what is stored is exactly what was sent.
 */
const trimmed = z.string().refine((text) => text === text.trim(), 'Texts are sent trimmed.');
/**
 * Checks the form of the path alone. Whether such a picture exists is decided in photosError.
 */
const storedPhoto = z.string().startsWith('/uploads/');

const SECTIONS = [
  'portrait',
  'identity',
  'criminal',
  'license',
  'vehicle',
  'ownership',
  'insurance',
  'inspection',
  'cooperative',
  'badge',
  'health',
  'bank',
  'additional',
  'personal',
] as const;

/**
 * An empty text or an empty list passes here, since that is how a field is emptied. The same field
 * twice is refused because resubmit collects the changes in a map, where the second would silently
 * replace the first.
 */
export const submission = z
  .strictObject({
    revision: z.number().int().positive(),
    changes: z
      .array(
        z.strictObject({
          fieldKey: z.string().min(1),
          fingerprint: z.string(),
          value: z.union([trimmed, z.array(storedPhoto)]),
        }),
      )
      .min(1)
      .refine((changes) => new Set(changes.map(({ fieldKey }) => fieldKey)).size === changes.length, 'A field twice.'),
    section: z.enum(SECTIONS).optional(),
    emailVerificationProof: z.string().min(1).max(2_048).optional(),
  })
  .refine(
    ({ changes }) => changes.every(({ fieldKey }) => fieldKey !== 'phone'),
    'A phone number is changed elsewhere.',
  );

type Submission = z.infer<typeof submission>;
/**
 * Keyed by the field objects of the dossier themselves, not by their keys. Lookups work only with
 * fields taken from that same dossier.
 */
type Sent = Map<Field, Value>;

/** Stores the changes, or refuses all: with 409 if the dossier has changed, with 400 and a text for each field. */
export function resubmit(account: Account, dossier: Dossier, submitted: Submission) {
  const { revision, changes, section, emailVerificationProof: proof } = submitted;
  const sent: Sent = new Map();
  for (const { fieldKey, fingerprint, value } of changes) {
    const field = fieldOf(dossier, fieldKey);
    // The revision guards the whole dossier, the fingerprint the single field. An unknown key
    // finds no field, so its fingerprint is undefined, equals no text and leads to the same 409.
    const isCurrent = revision === dossier.revision && field?.fingerprint === fingerprint;
    if (!isCurrent) refuse(409, 'Hồ sơ vừa thay đổi. Vui lòng kiểm tra lại rồi gửi.');
    sent.set(field, storedValue(field, value));
  }
  // All checks run before the first write, so that a refusal leaves the dossier untouched.
  const fieldErrors = errorsIn(account, dossier, sent, section);
  if (Object.keys(fieldErrors).length > 0) refuse(400, 'Thông tin chưa hợp lệ.', undefined, { fieldErrors });

  // Emptying the address needs no proof, so only an address with a value is looked for.
  const email = [...sent].find(([{ kind }, value]) => kind.key === 'email' && hasValue(value));
  // This can still refuse, and therefore has to come before the fields are changed below.
  if (email) saveProvenEmail(account, String(email[1]), proof); // refuses an address without its proof

  // Fields without a set give the entry undefined here, for which members stays empty.
  for (const set of new Set([...sent.keys()].map(({ kind }) => kind.set))) {
    const members = [...sent.keys()].filter(({ kind }) => set && kind.set === set);
    // If one sent member of the set already has an approved value, all sent members must wait for
    // each other. Otherwise a new bank name could apply while the old account number is still in
    // use. A set that is filled in for the first time does not wait.
    const changesWhatIsInUse = members.some(({ approvedValue }) => hasValue(approvedValue));
    // Uses ||= so that a field already waiting from an earlier submission keeps waiting.
    for (const field of members) field.awaitsSet ||= changesWhatIsInUse;
  }
  // Values apply for the review only: approvedValue is not touched. The submitted revision is the
  // one that this change leads to, so a submission on revision 3 is marked with 4. Emptying counts
  // as a request for removal only if something was approved before.
  for (const [field, value] of sent) {
    Object.assign(field, {
      value,
      status: 'SUBMITTED',
      submitted: true,
      reason: null,
      submittedRevision: dossier.revision + 1,
      removalRequested: !hasValue(value) && hasValue(field.approvedValue),
      isFromRegistration: false,
      shownAs: {},
    } satisfies Partial<Field>);
  }
  // Must follow the loop, which has just set the e-mail field to SUBMITTED. The address was proven
  // by a code, so no review is needed.
  if (email) Object.assign(email[0], approvedAs(account.email));
  // Reads the values stored in the fields, so it has to run after the loop.
  endFirstEntries(dossier, sent);
  dossierChanged(account, dossier, [...sent.keys()]);
}

/** Year and seat count are sent as texts, but stored as numbers. */
const storedValue = ({ kind }: Field, value: string | string[]): Value =>
  ['manufactureYear', 'seatCount'].includes(kind.key) && /^[0-9]+$/.test(String(value)) ? Number(value) : value;

/**
 * The keys are those of the fields; an empty object means that nothing is wrong.
 */
type Errors = Record<string, string>;

/**
 * Collects the errors of all fields, so that the driver sees them together. Errors between fields
 * replace those of a single field with the same key, while the texts for missing fields fill only
 * the gaps.
 */
function errorsIn(account: Account, dossier: Dossier, sent: Sent, section: string | undefined): Errors {
  const errors: Errors = {};
  for (const field of sent.keys()) {
    const error = entryError(dossier, sent, field, section);
    if (error) errors[field.kind.key] = error;
  }
  Object.assign(errors, identityErrors(dossier, sent), contactErrors(account, dossier, sent));
  // Applies to the first entry of a named section: what is neither stored nor sent is reported.
  // Identity without the back of the card thus gets an error for 'document:cccdBack'. Later
  // corrections may send single fields.
  if (section && dossier.firstEntries[section] === 'entry') {
    for (const { kind } of missingIn(dossier, section, sent))
      errors[kind.key] ??= `Bổ sung ${kind.label.toLowerCase()}.`;
  }
  return errors;
}

/** The field's value after the changes. */
const valueAfter = (sent: Sent, field: Field): Value => (sent.has(field) ? (sent.get(field) ?? null) : field.value);

/** What is wrong with one field, without looking at the others. */
function entryError(dossier: Dossier, sent: Sent, field: Field, section: string | undefined): string | null {
  const { label, set } = field.kind;
  const value = valueAfter(sent, field);
  // The card photos and the tax code may be locked although the number is open. They must be sent
  // together with a new number, so they are accepted with it.
  const comesWithNewIdNumber =
    set === 'identity' && hasNewIdNumber(dossier, sent) && isEditable(dossier, idNumberOf(dossier));
  if (!isEditable(dossier, field) && !comesWithNewIdNumber) return `${label} chưa được phép cập nhật.`;
  if (section && field.kind.section !== section) return `${label} không thuộc mục này.`;
  // Settles the empty value first, so that the checks of photos and texts below always get
  // something to look at.
  if (!hasValue(value)) return mayBeEmpty(dossier, field) ? null : `Bổ sung ${label.toLowerCase()}.`;
  return Array.isArray(value) ? photosError(field, value) : textError(field, value as string | number);
}

/**
 * Relies on each dossier having this field; fieldOf alone could also return nothing.
 */
const idNumberOf = (dossier: Dossier) => fieldOf(dossier, 'idNumber') as Field;

/**
 * Sending the number that is already stored does not count as a new one.
 */
function hasNewIdNumber(dossier: Dossier, sent: Sent): boolean {
  const idNumber = idNumberOf(dossier);
  return valueAfter(sent, idNumber) !== idNumber.value;
}

/** A new identity number must come with the photos of its card, and the tax code must be the same number. */
function identityErrors(dossier: Dossier, sent: Sent): Errors {
  const errors: Errors = {};
  if (hasNewIdNumber(dossier, sent)) {
    // Sending the new number alone therefore yields three errors: front, back and tax code.
    const left = dossier.fields.filter((field) => field.kind.set === 'identity' && !sent.has(field));
    for (const { kind } of left) errors[kind.key] = `Gửi ${kind.label} cùng số CCCD mới.`;
  }
  const taxCode = fieldOf(dossier, 'personalTaxCode') as Field;
  // Compares with the number as it will be after the changes, whether that is sent along or
  // already stored. A tax code that is not sent is not compared.
  if (sent.has(taxCode) && valueAfter(sent, taxCode) !== valueAfter(sent, idNumberOf(dossier))) {
    errors.personalTaxCode = 'Mã số thuế phải trùng số CCCD đủ 12 chữ số.';
  }
  return errors;
}

/** The emergency contact needs both name and phone, or neither, and must not be the driver. */
function contactErrors(account: Account, dossier: Dossier, sent: Sent): Errors {
  const fields = ['emergencyName', 'emergencyPhone'].map((key) => fieldOf(dossier, key) as Field);
  // Contact data that is already stored is not checked again when other fields are sent.
  if (!fields.some((field) => sent.has(field))) return {};
  // Uses the values after the changes, so a phone number can be sent alone if a name is already
  // stored.
  const [name, number] = fields.map((field) => valueAfter(sent, field));
  const errors: Errors = {};
  if (hasValue(name) && !hasValue(number)) errors.emergencyPhone = 'Nhập SĐT người liên hệ.';
  if (hasValue(number) && !hasValue(name)) errors.emergencyName = 'Nhập tên người liên hệ.';
  if (number === account.phone) errors.emergencyPhone = 'SĐT người liên hệ phải khác SĐT đăng ký.';
  return errors;
}

/** Drivers can empty optional fields, and take back a value that is still under review. */
const mayBeEmpty = (dossier: Dossier, field: Field) =>
  field.kind.optional || (field.status === 'SUBMITTED' && isEditable(dossier, field));

function photosError({ kind, value }: Field, photos: string[]) {
  const { label, minImages = 1, maxImages = 1 } = kind;
  // Photos that the field already holds are accepted again, so a driver can replace one of several
  // and send the others along unchanged.
  const isKnown = (path: string) => isStoredPicture(path) || (Array.isArray(value) && value.includes(path));
  if (!photos.every(isKnown)) return `${label}: vui lòng chụp lại ảnh.`;
  // Without limits of its own, a field takes exactly one photo; two for the front of the licence
  // are refused.
  if (photos.length > maxImages) return `${label}: nhận tối đa ${maxImages} ảnh.`;
  return photos.length < minImages ? `${label}: cần đủ ${minImages} ảnh.` : null;
}

/**
 * Forms by key. A key that is not listed here has no form of its own, and textError then checks
 * dates alone.
 */
const FORMS: Record<string, (text: string) => boolean> = {
  fullName: (text) => PERSON_NAME_RE.test(text),
  emergencyName: (text) => PERSON_NAME_RE.test(text),
  bankAccountHolder: (text) => PERSON_NAME_RE.test(text),
  emergencyPhone: (text) => phone.safeParse(text).success,
  email: (text) => z.email().safeParse(text).success,
  idNumber: (text) => /^[0-9]{12}$/.test(text),
  personalTaxCode: (text) => PERSONAL_TAX_CODE_RE.test(text),
  address: (text) => text.length >= 5,
  temporaryAddress: (text) => text.length >= 5,
  // Capitals are used for the test only; the plate is stored as it was typed.
  licensePlate: (text) => text.length >= 5 && LICENSE_PLATE_RE.test(text.toUpperCase()),
  // Both ends are allowed. The present year is that of the calendar in Vietnam, and text that is
  // no number becomes NaN, which fails both comparisons.
  manufactureYear: (text) => Number(text) >= 2000 && Number(text) <= vietnamCalendarYear(now()),
  // Either 10 or 13 digits; 11 or 12 are refused.
  cooperativeTaxCode: (text) => /^(?:[0-9]{10}|[0-9]{13})$/.test(text),
  bankName: (text) => BANK_NAME_RE.test(text),
  bankAccount: (text) => /^[0-9]{8,16}$/.test(text),
};

function textError({ kind, value }: Field, sent: string | number) {
  const { key, label, input, options, maxLength = 255 } = kind;
  // Year and seat count arrive here as numbers, while the forms expect texts.
  const text = String(sent);
  if (text.length > maxLength) return `${label} quá dài (tối đa ${maxLength} ký tự).`;
  // The value that is already stored stays acceptable even if it is not among the options.
  const isOffered = !options || sent === value || options.some((option) => option.value === text);
  // The operator ?? falls back only if the key has no form. A form that answers false stands, and
  // is not overruled by the check of dates.
  const hasForm = FORMS[key]?.(text) ?? (input !== 'date' || day.safeParse(text).success);
  if (!isOffered || !hasForm) return `Kiểm tra ${label.toLowerCase()}.`;
  // The age is checked only if the date of birth changes, so sending the stored date again is not
  // refused for the age.
  return key === 'dateOfBirth' && sent !== value ? driverRegistrationAgeError(text, vietnamDateKey(now())) : null;
}

/**
 * Without sent it looks at the stored values alone, as endFirstEntries needs after the changes
 * have been written.
 */
const missingIn = (dossier: Dossier, section: string, sent: Sent = new Map()) =>
  listedFields(dossier).filter(
    (field) => field.kind.section === section && !field.kind.optional && !hasValue(valueAfter(sent, field)),
  );

/**
 * When a section is complete for the first time, all of it goes to the review. Fields that were filled at the
 * registration can then no longer be corrected freely.
 */
function endFirstEntries(dossier: Dossier, sent: Sent) {
  // The sections come from the fields that were sent, not from the section named in the request,
  // which is optional.
  for (const section of new Set([...sent.keys()].map(({ kind }) => kind.section))) {
    // Leaves 'entry' once and for all here: a section that is already pending is passed over, and
    // one with gaps stays open.
    if (dossier.firstEntries[section] !== 'entry' || missingIn(dossier, section).length > 0) continue;
    dossier.firstEntries[section] = 'pending';
    // Goes over all fields of the section, including those that were not in this submission.
    for (const field of dossier.fields) if (field.kind.section === section) field.isFromRegistration = false;
  }
}
