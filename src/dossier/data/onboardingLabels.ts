import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_INSURANCE_DOCUMENT_LABELS, isDriverInsuranceDocumentKey } from '../fields/fieldKeys';
import { driverBikeFuelReviewOptions } from '../fields/reviewLabels';

/** Labels that replace those of the server, which are older. */
const CURRENT_LABELS: Record<string, string> = {
  bikeVehicleClass: 'Nhiên liệu',
  'document:portraitWaist': 'Ảnh đại diện',
  seatCount: 'Số chỗ',
  'document:vehicleRegistrationCert': 'Giấy tờ xe',
  'document:vehicleUsageRights': 'Chứng minh',
};

/** The label that a screen shows for a field. */
export function driverOnboardingFieldLabel({ key, documentKey, label }: DossierField): string {
  if (Object.hasOwn(CURRENT_LABELS, key)) return CURRENT_LABELS[key];
  if (documentKey && isDriverInsuranceDocumentKey(documentKey)) return DRIVER_INSURANCE_DOCUMENT_LABELS[documentKey];
  return label;
}

/** The dossier with the labels and options that the app shows. */
export const withCurrentDriverOnboardingLabels = (view: DriverOnboardingView): DriverOnboardingView => ({
  ...view,
  fields: view.fields.map(withCurrentLabel),
});

function withCurrentLabel(field: DossierField): DossierField {
  const label = driverOnboardingFieldLabel(field);
  if (field.key === 'bikeVehicleClass') {
    return { ...field, label, options: driverBikeFuelReviewOptions(field.value ?? field.approvedValue) };
  }
  if (field.key === 'seatCount') {
    const options = field.options?.map((option) => ({ ...option, label: option.label.replace('khách', 'chỗ') }));
    return { ...field, label, options };
  }
  return label && label !== field.label ? { ...field, label } : field;
}
