// The dossiers of the first accounts, and the new dossier of a driver who has registered.
import type { Account } from '../base/accounts.ts';
import { storeSeedPicture } from '../base/uploads.ts';
import type { Driver } from '../drivers.ts';
import { type Dossier, isIncomplete, newDossier } from './dossier.ts';
import type { FieldKind, Value, VehicleCategory } from './fieldKinds.ts';
import { verify } from './reviewing.ts';
import { sampleFile, sampleFiles } from './samples.ts';

/** A dossier in which everything is approved, so the driver can work. */
export function approvedDossier(account: Account, driver: Driver, values: Record<string, Value>) {
  // Only the start of the vehicle type counts: CAR_ELECTRIC_4 gives 'car', and BIKE or
  // BIKE_ELECTRIC gives 'bike'.
  const category = driver.vehicleType.startsWith('CAR') ? 'car' : 'bike';
  const dossier = newDossier(account, category);
  // Later entries win. The caller's values can replace the defaults above them, but
  // personalTaxCode comes last and so equals idNumber whatever the caller passes for it. A driver
  // without a bank adds nothing through the spread.
  const known: Record<string, Value> = {
    fullName: account.name,
    email: account.email,
    gender: 'MALE',
    operatingProvince: 'TP Hồ Chí Minh',
    licensePlate: driver.licensePlate,
    vehicleBrand: driver.vehicleBrand,
    vehicleModel: driver.vehicleModel,
    vehicleDocumentStatus: 'OWNER',
    ...driver.bank,
    'document:bankAccountQr': driver.bank && [driver.bank.bankQr],
    'document:portraitWaist': account.avatar ? [account.avatar] : null,
    ...values,
    personalTaxCode: values.idNumber,
  };
  for (const field of dossier.fields) {
    // A known null falls through as well as a missing key, so an account without an avatar gets
    // the sample portrait.
    const value = known[field.kind.key] ?? photographed(field.kind, category);
    // Fields without a value stay unsent, and the verify call below, which has no keys, then
    // decides just the fields that wait.
    if (value !== null) Object.assign(field, { value, submitted: true });
  }
  verify(account, dossier);
}

/**
 * The sample list leaves out the identity card, so these two keys name their files directly:
 * cccdFront becomes dossier/cccd-front.jpg.
 */
const IDENTITY_PHOTOS: Record<string, string> = { cccdFront: 'cccd-front', cccdBack: 'cccd-back' };

/** The sample photos of a required document; null for other fields. */
function photographed({ key, optional }: FieldKind, category: VehicleCategory): Value {
  if (optional || !key.startsWith('document:') || key === 'document:vehicleUsageRights') return null;
  const documentKey = key.replace('document:', '');
  // The cooperative bundle has no lookup under its own key here and borrows the pictures of
  // coopRegistrationCert.
  const files = IDENTITY_PHOTOS[documentKey]
    ? [sampleFile(IDENTITY_PHOTOS[documentKey])]
    : sampleFiles(category, documentKey === 'cooperativeBundle' ? 'coopRegistrationCert' : documentKey);
  return files.map((file) => storeSeedPicture('documents', file));
}

/** Opens the dossier of a new driver. It has the values of the registration, which wait for review. */
export function openDossier(account: Account) {
  const application = account.driverApplication ?? {};
  const vehicle = application.vehicleSelection as { passengers?: number } | undefined;
  // Without an application the type becomes the text 'undefined', which does not start with CAR,
  // so the dossier is for a bike.
  const dossier = newDossier(account, String(application.vehicleType).startsWith('CAR') ? 'car' : 'bike');
  // The applicant's details override top-level entries of the same name. Spreading undefined adds
  // nothing.
  const brought: Record<string, unknown> = {
    ...application,
    ...(application.applicantInformation as object),
    seatCount: vehicle?.passengers,
  };
  for (const field of dossier.fields) {
    const value = brought[field.kind.key] as Value | undefined;
    // Only undefined counts as absent. The phone is not copied even when the application has one.
    if (field.kind.key === 'phone' || value === undefined) continue;
    Object.assign(field, { value, submitted: true, isFromRegistration: true });
  }
  dossier.firstEntries = firstEntries(dossier);
  account.driverOnboardingPending = isIncomplete(dossier);
}

/**
 * Several fields of one section collapse into one key, so each section other than 'personal'
 * starts once as 'entry'.
 */
const firstEntries = ({ fields }: Dossier): Dossier['firstEntries'] =>
  Object.fromEntries(
    fields.filter(({ kind }) => kind.section !== 'personal').map(({ kind }) => [kind.section, 'entry']),
  );
