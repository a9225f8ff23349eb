// The dossier of each driver: what it holds, and how its driver sees it.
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
  /** In use, whatever became of a newer value. */
  approvedValue: Value;
  approvedExpiresAt: string | null;
  removalRequested: boolean;
  /** Part of a change of its whole set: applies once all of that is verified. */
  awaitsSet: boolean;
  /** Came with the registration, and can be corrected until its section is sent. */
  isFromRegistration: boolean;
  /** What a test wants to see in its place, until the field changes. */
  shownAs: Partial<DossierField>;
}

export interface Dossier {
  applicationId: string;
  revision: number;
  vehicleCategory: VehicleCategory;
  phoneVerified: boolean;
  /** By section: the first entry is still open, or was sent and nobody has looked at it. */
  firstEntries: Record<string, 'entry' | 'pending'>;
  fields: Field[];
  /** Every photo that it ever held: only its driver may read them. */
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

/** The proof of somebody else's consent is asked of those who drive a vehicle that is not their own. */
const USAGE_RIGHTS = 'document:vehicleUsageRights';
const needsConsent = (status: Value | undefined) => status === 'NON_OWNER';

export const listedFields = (dossier: Dossier) =>
  needsConsent(fieldOf(dossier, 'vehicleDocumentStatus')?.value)
    ? dossier.fields
    : dossier.fields.filter(({ kind }) => kind.key !== USAGE_RIGHTS);

/** Whether something is missing that its driver cannot work without. A newer value that waits takes nothing away. */
export function isIncomplete(dossier: Dossier) {
  const ownership = fieldOf(dossier, 'vehicleDocumentStatus')?.approvedValue;
  const isAsked = ({ kind, shownAs }: Field) =>
    !(shownAs.optional ?? kind.optional) && (kind.key !== USAGE_RIGHTS || needsConsent(ownership));
  return dossier.fields.some((field) => isAsked(field) && !hasValue(field.approvedValue));
}

/** Whether its driver can do something about that: all the rest waits for an operator. */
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
/** Before anything is approved, what the driver has entered counts. */
export const valueInUse = (account: Account, key: string) =>
  approvedValue(account, key) ?? knownField(account, key)?.value ?? null;

/** After every change: the next revision, and word to the driver. */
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

/** The account's phone number or e-mail address changed another way. */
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
    ...(kind.fixed && field.status === 'VERIFIED' && !hasValue(value) && { editEnabled: true }), // withdrawn: may come anew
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

/** A verified part of a changed vehicle, once another part was refused. */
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
