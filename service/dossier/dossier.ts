// The drivers' dossiers: their records, and the view that the driver's app gets.
import { randomUUID } from 'node:crypto';
import type { DossierField, DriverOnboardingView } from '@/dossier/fields/dossierRecords';
import { vietnamDateKey } from '../../src/core/text/vietnamDay.ts';
import type { Account } from '../base/accounts.ts';
import { now } from '../base/clock.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import {
  cancelledWith,
  type FieldKind,
  kindsFor,
  type SetName,
  type Value,
  type VehicleCategory,
} from './fieldKinds.ts';

export interface Field {
  kind: FieldKind;
  value: Value;
  status: 'SUBMITTED' | 'REJECTED' | 'VERIFIED';
  submitted: boolean;
  reason: string | null;
  reviewedAt: string | null;
  fingerprint: string;
  submittedRevision: number | null;
  /** The value in use. It stays while a newer one is under review or rejected. */
  approvedValue: Value;
  approvedExpiresAt: string | null;
  removalRequested: boolean;
  /** The field was changed together with others of its set. The change applies when all of them are verified. */
  awaitsSet: boolean;
  /** The value was entered at the registration. The driver can correct it until the section is sent. */
  isFromRegistration: boolean;
  /** Overrides of the field's view, set by a test. They end when the field changes. */
  shownAs: Partial<DossierField>;
}

export interface Dossier {
  applicationId: string;
  revision: number;
  vehicleCategory: VehicleCategory;
  phoneVerified: boolean;
  /** By section: "entry" until it is complete for the first time, then "pending" until an operator has decided. */
  firstEntries: Record<string, 'entry' | 'pending'>;
  fields: Field[];
  /** Every photo that the dossier has ever held. Only its driver may read them. */
  photos: Set<string>;
  shownAs: Partial<DriverOnboardingView>;
}

const state = keep('driverDossiers', () => ({ dossiers: new Map<string, Dossier>() })); // by account id

export const dossierOf = (account: Account) => state.dossiers.get(account.id) ?? null;

export function newDossier(account: Account, vehicleCategory: VehicleCategory): Dossier {
  const dossier: Dossier = {
    applicationId: randomUUID(),
    revision: 1,
    vehicleCategory,
    phoneVerified: true,
    firstEntries: {},
    fields: kindsFor(vehicleCategory).map(newField),
    photos: new Set(),
    shownAs: {},
  };
  Object.assign(fieldOf(dossier, 'phone') as Field, approvedAs(account.phone));
  state.dossiers.set(account.id, dossier);
  return dossier;
}

export function removeDossier(account: Account) {
  state.dossiers.delete(account.id);
  account.driverOnboardingPending = null;
}

export const newField = (kind: FieldKind): Field => ({
  kind,
  value: kind.input === 'images' ? [] : null,
  status: 'SUBMITTED',
  submitted: false,
  reason: null,
  reviewedAt: null,
  fingerprint: randomUUID(),
  submittedRevision: null,
  approvedValue: null,
  approvedExpiresAt: null,
  removalRequested: false,
  awaitsSet: false,
  isFromRegistration: false,
  shownAs: {},
});

export const approvedAs = (value: Value) =>
  ({ value, approvedValue: value, status: 'VERIFIED', submitted: true }) satisfies Partial<Field>;

export const fieldOf = ({ fields }: Dossier, key: string) => fields.find(({ kind }) => kind.key === key);

export const hasValue = (value: Value) => value !== null && value !== '' && !(Array.isArray(value) && !value.length);

export const isWaiting = ({ submitted, status }: Field) => submitted && status === 'SUBMITTED';

/** Only drivers whose vehicle belongs to somebody else need this document. */
const USAGE_RIGHTS = 'document:vehicleUsageRights';
const needsConsent = (status: Value | undefined) => status === 'NON_OWNER';

export const listedFields = (dossier: Dossier) =>
  needsConsent(fieldOf(dossier, 'vehicleDocumentStatus')?.value)
    ? dossier.fields
    : dossier.fields.filter(({ kind }) => kind.key !== USAGE_RIGHTS);

/** Whether a required field has no approved value. A newer value under review does not matter. */
export function isIncomplete(dossier: Dossier) {
  const ownership = fieldOf(dossier, 'vehicleDocumentStatus')?.approvedValue;
  const isAsked = ({ kind, shownAs }: Field) =>
    !(shownAs.optional ?? kind.optional) && (kind.key !== USAGE_RIGHTS || needsConsent(ownership));
  return dossier.fields.some((field) => isAsked(field) && !hasValue(field.approvedValue));
}

/** Whether a required field waits for the driver: it is empty or rejected. All others wait for an operator. */
export const needsDriver = (dossier: Dossier) =>
  listedFields(dossier).some(
    ({ kind, shownAs, value, approvedValue, status, submitted }) =>
      !(shownAs.optional ?? kind.optional) &&
      !hasValue(approvedValue) &&
      (!hasValue(value) || (submitted && status === 'REJECTED')),
  );

const knownField = (account: Account, key: string) => {
  const dossier = dossierOf(account);
  return dossier && fieldOf(dossier, key);
};
export const approvedValue = (account: Account, key: string) => knownField(account, key)?.approvedValue ?? null;
/** The approved value or, if there is none yet, the one that the driver has entered. */
export const valueInUse = (account: Account, key: string) =>
  approvedValue(account, key) ?? knownField(account, key)?.value ?? null;

/** Call this after every change. Raises the revision and tells the driver's app. */
export function dossierChanged(account: Account, dossier: Dossier, changed: Field[]) {
  dossier.revision += 1;
  for (const field of changed) {
    field.fingerprint = randomUUID();
    for (const value of [field.value, field.approvedValue]) {
      if (Array.isArray(value)) for (const path of value) dossier.photos.add(path);
    }
  }
  const { applicationId, revision } = dossier;
  sendEvent(account, 'driver:onboardingUpdated', { applicationId, revision });
}

/** Takes over the account's phone number and e-mail address after they were changed outside the dossier. */
export function contactChanged(account: Account) {
  const dossier = dossierOf(account);
  if (!dossier) return;
  const changed = [
    { field: fieldOf(dossier, 'phone') as Field, value: account.phone },
    { field: fieldOf(dossier, 'email') as Field, value: account.email },
  ].filter(({ field, value }) => field.value !== value);
  if (changed.length === 0) return;
  for (const { field, value } of changed) Object.assign(field, approvedAs(value));
  dossierChanged(
    account,
    dossier,
    changed.map(({ field }) => field),
  );
}

export function dossierView(account: Account): DriverOnboardingView | null {
  const dossier = dossierOf(account);
  if (!dossier) return null;
  const { applicationId, revision, vehicleCategory, phoneVerified, firstEntries, shownAs } = dossier;
  const fields = listedFields(dossier);
  const usageRights = fieldOf(dossier, USAGE_RIGHTS);
  const isAddable = usageRights && !fields.includes(usageRights);
  return {
    applicationId,
    revision,
    version: 2,
    vehicleCategory,
    phoneVerified,
    initialDossierSections: firstEntries,
    ...(isAddable && { dependentFieldFingerprints: { [USAGE_RIGHTS]: usageRights.fingerprint } }),
    ...shownAs,
    fields: fields.map((field) => fieldView(dossier, field)),
  };
}

const SET_FLAGS: Partial<Record<SetName, keyof DossierField>> = {
  identity: 'identityBundlePending',
  license: 'licenseBundlePending',
  vehicle: 'vehicleChangeSubmitted',
  ownership: 'ownershipChangePending',
};

function fieldView(dossier: Dossier, field: Field): DossierField {
  const { kind, value, approvedValue } = field;
  const { key, label, group, input, options, maxLength, optional, minImages, maxImages, set } = kind;
  const flag = field.awaitsSet && set && SET_FLAGS[set];
  const cancelFieldKeys = cancelKeys(dossier, field);
  return {
    key,
    label,
    group: group as DossierField['group'],
    input,
    value,
    ...(options && { options }),
    ...(maxLength && { maxLength }),
    ...(optional && { optional }),
    status: field.status,
    submitted: field.submitted,
    reason: field.reason,
    reviewedAt: field.reviewedAt,
    fingerprint: field.fingerprint,
    ...(field.submittedRevision && { submittedRevision: field.submittedRevision }),
    editable: isEditable(dossier, field),
    // The driver has removed this value, and can enter a new one.
    ...(kind.fixed && field.status === 'VERIFIED' && !hasValue(value) && { editEnabled: true }),
    ...(cancelFieldKeys.length > 0 && { cancelFieldKeys }),
    ...(input === 'images' && {
      documentKey: key.replace('document:', ''),
      minImages,
      maxImages,
      imageUrls: photoUrls(value),
    }),
    ...(hasValue(approvedValue) && {
      hasApprovedValue: true,
      approvedValue,
      ...(input === 'images' && {
        approvedImageUrls: photoUrls(approvedValue),
        approvedMinImages: minImages,
        approvedMaxImages: maxImages,
      }),
    }),
    ...expiry(field),
    ...(field.removalRequested && { removalRequested: true }),
    ...(flag && { [flag]: true }),
    ...(mayBeSentAgain(dossier, field) && { vehicleChangePending: true }),
    ...field.shownAs,
  };
}

/** Whether the driver may change a field now. */
export function isEditable(dossier: Dossier, field: Field): boolean {
  const { kind, shownAs, status, isFromRegistration } = field;
  if (shownAs.editable !== undefined) return shownAs.editable;
  if (isWaiting(field)) return isFromRegistration || cancelKeys(dossier, field).length > 0;
  const isLocked = kind.fixed && status === 'VERIFIED' && field.submitted && hasValue(field.value);
  return !isLocked || shownAs.editEnabled === true || mayBeSentAgain(dossier, field);
}

function cancelKeys(dossier: Dossier, field: Field): string[] {
  if (!isWaiting(field) || field.isFromRegistration) return [];
  const together = cancelledWith(field.kind.key);
  return listedFields(dossier).flatMap((other) =>
    together.includes(other.kind.key) && isWaiting(other) ? [other.kind.key] : [],
  );
}

/** Whether a verified part of a changed vehicle can be edited again, because another part was rejected. */
const mayBeSentAgain = (dossier: Dossier, { kind, status, awaitsSet }: Field) =>
  kind.set === 'vehicle' &&
  awaitsSet &&
  status === 'VERIFIED' &&
  dossier.fields.some((other) => other.kind.set === kind.set && other.awaitsSet && other.status === 'REJECTED');

function expiry({ kind, approvedExpiresAt }: Field) {
  if (!kind.expiryFlag || !approvedExpiresAt) return {};
  const isExpired = approvedExpiresAt < vietnamDateKey(now());
  return { expiresAt: approvedExpiresAt, approvedExpiresAt, [kind.expiryFlag]: isExpired };
}

const PHOTOS_PATH = '/drivers/me/onboarding/documents';
const photoUrls = (value: Value) =>
  Array.isArray(value) ? value.map((path) => path.replace('/uploads', PHOTOS_PATH)) : [];
