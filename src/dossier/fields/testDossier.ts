import type { DossierField, DriverOnboardingView } from './dossierRecords';

/** A field of a dossier in tests: a text that an operator has approved. A key of a document makes it a field of photos. */
export function aField(key: string, values: Partial<DossierField> = {}): DossierField {
  const isPhoto = key.startsWith('document:');
  return {
    key,
    label: key,
    group: 'identity',
    input: isPhoto ? 'images' : 'text',
    value: isPhoto ? [`/uploads/${key.slice('document:'.length)}.jpg`] : `${key} 1`,
    optional: false,
    status: 'VERIFIED',
    submitted: true,
    fingerprint: `${key}@1`,
    editable: true,
    ...values,
  };
}

/** A field that the driver has not filled in yet. */
export const anEmptyField = (key: string, values: Partial<DossierField> = {}): DossierField =>
  aField(key, { value: key.startsWith('document:') ? [] : '', status: 'SUBMITTED', submitted: false, ...values });

export const aDossier = (fields: DossierField[], values: Partial<DriverOnboardingView> = {}): DriverOnboardingView => ({
  applicationId: 'application-1',
  revision: 7,
  version: 2,
  vehicleCategory: 'car',
  phoneVerified: true,
  fields,
  ...values,
});
