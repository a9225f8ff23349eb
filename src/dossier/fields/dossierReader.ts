/*
 * Turns an untyped dossier into a `DriverOnboardingView`, or throws. The outer shape and the
 * essentials of each field are checked first. After that `readFields` applies the `VIEW` table,
 * whose `fields` entry applies the `FIELD` table to each field. The application id and the
 * revision are checked last, on the converted result.
 */
import {
  flag,
  isRecord,
  isTrue,
  list,
  number,
  type Readers,
  readFields,
  readText,
  requiredText,
  text,
} from '@/core/api/readFields';
import type {
  DossierField,
  DossierOption,
  DossierValue,
  DriverOnboardingView,
  DriverReviewStatus,
} from './dossierRecords';
import { DRIVER_REVIEW_STATUSES } from './reviewLabels';

/** The dossier lacks something without which it cannot be shown or changed. */
export class UnreadableDossier extends Error {
  constructor() {
    super('Chưa đọc được hồ sơ. Vui lòng thử lại.');
  }
}

/**
 * Reads a dossier from the server, or from the copy on the phone. Throws `UnreadableDossier` if something is missing
 * that every change needs: otherwise the driver would fill in a form that cannot be sent.
 */
export function readDriverOnboardingView(value: unknown): DriverOnboardingView {
  // One bad field makes the whole dossier unreadable, while an empty list of fields passes. This
  // check must stay ahead of `readFields`, because `VIEW.fields` maps over the value without
  // testing it.
  if (!isRecord(value) || !Array.isArray(value.fields) || !value.fields.every(isField)) throw new UnreadableDossier();
  const view = readFields(value, VIEW);
  // A revision that could not be read arrives here as NaN, which is not a safe integer. The
  // version is not checked, so NaN can remain in it.
  if (!view.applicationId || !Number.isSafeInteger(view.revision)) throw new UnreadableDossier();
  return view;
}

const isField = (value: unknown): boolean =>
  isRecord(value) &&
  typeof value.key === 'string' &&
  value.key !== '' &&
  typeof value.fingerprint === 'string' &&
  DRIVER_REVIEW_STATUSES.includes(value.status as DriverReviewStatus);

/** A missing photo keeps its place, because the place has a meaning: the second photo of a vehicle shows its rear. */
const photoPaths = (value: unknown): string[] | null | undefined => {
  if (value === undefined) return undefined;
  // `['/a', null, '/c']` becomes `['/a', '', '/c']`. Dropping the gap would move the third photo
  // to the second place.
  return Array.isArray(value) ? value.map((path) => (typeof path === 'string' ? path : '')) : null;
};

/**
 * A number must be a finite number already: the text '6' is not converted and goes on to
 * `readText`. So does whatever is not a list.
 */
const fieldValue = (value: unknown): DossierValue =>
  Number.isFinite(value) ? (value as number) : (photoPaths(value) ?? readText(value));

const approvedValue = (value: unknown) => (value === undefined ? undefined : fieldValue(value));

const option = (value: unknown): DossierOption | null => {
  const chosen = isRecord(value) ? readText(value.value) : null;
  // An option without a readable value gives null, and one without a label shows its value. The
  // cast holds because `chosen` is null for anything but a record.
  return chosen === null ? null : { value: chosen, label: readText((value as DossierOption).label) ?? chosen };
};

const textsByKey = (value: unknown): Record<string, string> | null | undefined => {
  if (value === undefined) return undefined;
  const entries = Object.entries(isRecord(value) ? value : {});
  // An absent map stays undefined, but null or another wrong type becomes an empty one. Entries
  // that are not texts are dropped: `{ a: 'entry', b: 3 }` keeps only `a`.
  return Object.fromEntries(entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
};

const FIELD: Readers<DossierField> = {
  key: requiredText,
  label: requiredText,
  group: requiredText,
  input: requiredText,
  value: fieldValue,
  options: list(option),
  maxLength: number,
  optional: flag,

  status: requiredText,
  submitted: isTrue,
  reason: text,
  reviewedAt: text,
  fingerprint: requiredText,
  submittedRevision: number,

  editable: isTrue,
  editEnabled: flag,
  cancelFieldKeys: list(readText),

  documentKey: text,
  minImages: number,
  maxImages: number,
  imageUrls: photoPaths,

  hasApprovedValue: flag,
  approvedValue,
  approvedImageUrls: photoPaths,
  approvedMinImages: number,
  approvedMaxImages: number,

  expiresAt: text,
  declaredExpiresAt: text,
  approvedExpiresAt: text,
  expirationRequired: flag,
  approvedInsuranceExpired: flag,
  approvedInspectionExpired: flag,
  approvedBadgeExpired: flag,
  approvedLicenseExpired: flag,

  removalRequested: flag,
  ownershipRetainedProof: flag,
  identityBundlePending: flag,
  licenseBundlePending: flag,
  vehicleChangeSubmitted: flag,
  ownershipChangePending: flag,
  vehicleChangePending: flag,
};

const VIEW: Readers<DriverOnboardingView> = {
  applicationId: requiredText,
  revision: (value) => number(value) ?? Number.NaN,
  version: (value) => number(value) ?? Number.NaN,
  source: text,
  // Anything other than 'car', even a missing category, counts as a motorbike.
  vehicleCategory: (value) => (value === 'car' ? 'car' : 'bike'),
  phoneVerified: isTrue,
  initialDossierSections: textsByKey,
  dependentFieldFingerprints: textsByKey,
  fields: (value) => (value as Record<string, unknown>[]).map((field) => readFields(field, FIELD)),
};
