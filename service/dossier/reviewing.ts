// The operator's decisions on the fields of a dossier, and their effects.
import { z } from 'zod';
import type { DossierField, DriverOnboardingView } from '@/dossier/fields/dossierRecords';
import { vietnamDateKey } from '../../src/core/text/vietnamDay.ts';
import type { Account } from '../base/accounts.ts';
import { now, timeText } from '../base/clock.ts';
import { day } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { sendEvent } from '../base/sockets.ts';
import { type BankAccount, changeVehicle, driverOf } from '../drivers.ts';
import {
  type Dossier,
  dossierChanged,
  type Field,
  fieldOf,
  hasValue,
  isIncomplete,
  isWaiting,
  newField,
} from './dossier.ts';
import type { FieldKind, Value } from './fieldKinds.ts';

/**
 * This is 365 days, not a calendar year: counted from 1 January 2024, it ends on 31 December 2024.
 */
const YEAR_MS = 365 * 86_400_000;

/**
 * Leaving the keys out means all waiting fields. An empty list is refused, so it cannot be
 * mistaken for that.
 */
const keys = z.array(z.string()).min(1).optional();
const as = z.literal('operator');

/**
 * The step selects the shape, and strict objects refuse parts of another step, such as a reason
 * sent with 'verify'.
 */
export const decision = z.discriminatedUnion('step', [
  z.strictObject({ as, step: z.literal('verify'), keys, expiresAt: day.optional() }),
  z.strictObject({ as, step: z.literal('reject'), keys, reason: z.string().optional() }),
  z.strictObject({
    as,
    step: z.literal('set'),
    fields: z.record(z.string(), z.custom<Partial<DossierField>>(isObject)).optional(),
    view: z.custom<Partial<DriverOnboardingView>>(isObject).optional(),
  }),
  z.strictObject({ as, step: z.literal('remove') }),
]);
type Decision = z.infer<typeof decision>;

function isObject(value: unknown) {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/**
 * Approval has two stages. Each decided field gets its status first; its value is approved and put
 * to use only when its whole set is verified. If A and B form a set and only A is verified, A
 * keeps its old approved value. Verifying B later approves both.
 */
export function verify(
  account: Account,
  dossier: Dossier,
  { keys, expiresAt }: { keys?: string[]; expiresAt?: string } = {},
) {
  const decided = fieldsToDecide(dossier, keys);
  for (const field of decided) {
    Object.assign(field, { status: 'VERIFIED', reason: null, reviewedAt: timeText(), shownAs: {} });
    if (field.kind.expiryFlag) field.approvedExpiresAt = expiresAt ?? vietnamDateKey(now() + YEAR_MS);
  }
  // This needs the statuses of the whole loop above: checked field by field, the first of a set
  // would still find its partner undecided.
  const approved = decided
    .filter((field) => !awaitsOthers(dossier, field))
    .flatMap((field) => wholeSet(dossier, field));
  // Verifying A and B together lists each of them twice, and the Set reduces that to one pass. The
  // awaitsSet marks are cleared only now, because finding the set depends on them.
  for (const field of new Set(approved)) {
    Object.assign(field, { approvedValue: hasValue(field.value) ? field.value : null, awaitsSet: false });
  }
  putToUse(
    account,
    dossier,
    approved.map(({ kind }) => kind.key),
  );
  // Takes the decided fields, not the approved ones, so a field that still waits for its set also
  // counts as reviewed.
  reviewed(account, dossier, decided);
}

export function reject(
  account: Account,
  dossier: Dossier,
  { keys, reason = 'Ảnh hoặc thông tin chưa rõ. Vui lòng gửi lại.' }: Extract<Decision, { step: 'reject' }>,
) {
  const decided = fieldsToDecide(dossier, keys);
  // The approved value is left alone, so what the account and driver already use stays in place
  // after a rejection.
  for (const field of decided) {
    Object.assign(field, { status: 'REJECTED', reason, reviewedAt: timeText(), shownAs: {} });
  }
  reviewed(account, dossier, decided);
}

/** Sets any other state for tests. Parts that a field does not store override its view, until the field changes. */
export function set(
  account: Account,
  dossier: Dossier,
  { fields = {}, view = {} }: Extract<Decision, { step: 'set' }>,
) {
  const changed = Object.entries(fields).map(([key, wanted]) => {
    const field = fieldOf(dossier, key) ?? addField(dossier, key, wanted);
    // This comes before the assignment below, so a status given in the same request still wins.
    if (wanted.submitted === false) field.status = 'SUBMITTED'; // a field that was never sent has no decision
    // Splits the request: the six named parts are stored on the field, and the rest only overrides
    // how it is shown.
    const { value, status, submitted, reason, approvedValue, approvedExpiresAt, ...shown } = wanted;
    const kept = { value, status, submitted, reason, approvedValue, approvedExpiresAt };
    // Parts that were not sent are dropped, as assigning undefined would erase the stored ones. An
    // explicit null passes and does overwrite.
    Object.assign(field, Object.fromEntries(Object.entries(kept).filter(([, part]) => part !== undefined)));
    Object.assign(field.shownAs, shown);
    return field;
  });
  const { phoneVerified = dossier.phoneVerified, initialDossierSections, ...shown } = view;
  dossier.phoneVerified = phoneVerified;
  Object.assign(dossier.firstEntries, initialDossierSections);
  Object.assign(dossier.shownAs, shown);
  reviewed(account, dossier, changed);
}

/** Adds a field that new dossiers do not have, such as a document that is no longer required. */
function addField(dossier: Dossier, key: string, { label, group, input, documentKey }: Partial<DossierField>) {
  // The key decides the defaults: a 'document:' key becomes a picture field for exactly one image,
  // any other key a text field.
  const isDocument = key.startsWith('document:');
  const kind: FieldKind = {
    key,
    label: label ?? documentKey ?? key,
    group: group ?? 'additional',
    input: input ?? (isDocument ? 'images' : 'text'),
    section: 'additional',
    optional: true,
    ...(isDocument && { minImages: 1, maxImages: 1 }),
  };
  const field = newField(kind);
  dossier.fields.push(field);
  return field;
}

/**
 * Named fields can be decided again after an earlier decision, as long as they were sent. The list
 * is built before the callers change a field, so one unknown or unsent key refuses the request and
 * leaves the dossier as it was.
 */
function fieldsToDecide(dossier: Dossier, keys: string[] | undefined) {
  if (!keys) return dossier.fields.filter(isWaiting);
  return keys.map((key) => {
    const field = fieldOf(dossier, key) ?? refuse(404, `This dossier has no field "${key}".`);
    return field.submitted ? field : refuse(409, `Nothing was sent for "${key}" yet.`);
  });
}

/** The fields that must be approved together with this one. */
const wholeSet = (dossier: Dossier, field: Field) =>
  field.awaitsSet ? dossier.fields.filter((other) => other.awaitsSet && other.kind.set === field.kind.set) : [field];
/**
 * A field outside a set is its own whole set and has just been verified, so it is never held up.
 */
const awaitsOthers = (dossier: Dossier, field: Field) =>
  wholeSet(dossier, field).some(({ status }) => status !== 'VERIFIED');

function reviewed(account: Account, dossier: Dossier, decided: Field[]) {
  // A section leaves the first entries once one of its fields is decided, but only if it was
  // 'pending'; one still at 'entry' stays.
  for (const { kind } of decided) {
    if (dossier.firstEntries[kind.section] === 'pending') delete dossier.firstEntries[kind.section];
  }
  // Computed after the sections are removed and before the app is told, so the event goes out with
  // the account already up to date.
  account.driverOnboardingPending = isIncomplete(dossier);
  dossierChanged(account, dossier, decided);
  sendEvent(account, 'driver:availabilityChanged');
}

/** Copies approved values to the account and the driver's record. */
function putToUse(account: Account, dossier: Dossier, keys: string[]) {
  const driver = driverOf(account);
  // Reads the approved value and not the current one, so an edit that waits for review does not
  // reach the account.
  const approved = (key: string): Value => fieldOf(dossier, key)?.approvedValue ?? null;
  const text = (key: string) => (hasValue(approved(key)) ? String(approved(key)) : null);
  const photo = (documentKey: string) => (approved(`document:${documentKey}`) as string[] | null)?.[0] ?? null;
  const isChanged = (...some: string[]) => some.some((key) => keys.includes(key));

  if (isChanged('fullName')) account.name = text('fullName');
  if (isChanged('document:portraitWaist')) account.avatar = photo('portraitWaist');
  // An approved email counts as verified. When the approved value is empty, both the address and
  // its mark are reset.
  if (isChanged('email')) Object.assign(account, { email: text('email'), emailVerified: text('email') !== null });
  if (isChanged('licensePlate')) driver.licensePlate = text('licensePlate');
  if (isChanged('vehicleBrand')) driver.vehicleBrand = text('vehicleBrand');
  if (isChanged('vehicleModel')) driver.vehicleModel = text('vehicleModel');
  if (isChanged('bikeVehicleClass')) {
    changeVehicle(driver, text('bikeVehicleClass') === 'ELECTRIC' ? 'BIKE_ELECTRIC' : 'BIKE');
  }
  // Either field can trigger the change, but both must be approved: ELECTRIC with 4 seats gives
  // CAR_ELECTRIC_4, and other fuels give GAS, as in CAR_GAS_7.
  if (isChanged('fuelType', 'seatCount') && text('fuelType') && text('seatCount')) {
    changeVehicle(driver, `CAR_${text('fuelType') === 'ELECTRIC' ? 'ELECTRIC' : 'GAS'}_${text('seatCount')}`);
  }
  const bank = {
    bankName: text('bankName'),
    bankAccount: text('bankAccount'),
    bankAccountHolder: text('bankAccountHolder'),
    bankQr: photo('bankAccountQr'),
  };
  // Three names match the dossier's keys; the QR picture has a key of its own and is added here.
  if (isChanged(...Object.keys(bank), 'document:bankAccountQr')) {
    // The bank account is all or nothing: if one of the four parts is missing, the driver has
    // none.
    driver.bank = Object.values(bank).every(Boolean) ? (bank as BankAccount) : null;
  }
}
