import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { driverProfileFieldRequired, isMissingRequiredDriverReviewField } from '../fields/requiredFields';
import { driverRegistrationSectionDisplayFields, driverRegistrationSections } from './dossierSections';

/** Whether a required field has been submitted and is not verified. */
export function hasRequiredDriverReviewWarning(fields: readonly DossierField[], view: DriverOnboardingView): boolean {
  return fields.some(
    (field) => field.submitted && field.status !== 'VERIFIED' && driverProfileFieldRequired(field, view.fields),
  );
}

/** Whether menus show a warning at the registration. The personal details have their own warning. */
export function hasDriverRegistrationWarning(view: DriverOnboardingView | null | undefined): boolean {
  if (!view) return false;
  return driverRegistrationSections(view).some((section) => {
    if (section.id === 'personal') return false;
    const fields = driverRegistrationSectionDisplayFields(section);
    return fields.some(isMissingRequiredDriverReviewField) || hasRequiredDriverReviewWarning(fields, view);
  });
}
