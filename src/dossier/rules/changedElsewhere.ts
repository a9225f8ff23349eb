import type { DriverOnboardingView } from '../fields/dossierRecords';
import type { DossierEntry, FormRules } from './formRules';

// An operator, or the driver on another phone, may change the dossier while a form is open. What that means for the form:

/**
 * Before a send: whether one of these fields has changed between two readings. The server gives a field another fingerprint with
 * each change. The driver sees them first, and the next press sends.
 */
export const wasChangedElsewhere = (
  before: DriverOnboardingView,
  after: DriverOnboardingView,
  keys: string[],
): boolean =>
  keys.some((key) => {
    const known = fingerprintOf(before, key);
    return Boolean(known) && known !== fingerprintOf(after, key);
  });

/**
 * While the driver is typing: whether one of these fields, which hold entries, got another value. The driver cannot see it
 * below their own, so the form goes on resting on the older dossier, and the next press tells them.
 */
export const isCovered = (before: DriverOnboardingView, after: DriverOnboardingView, keys: string[]): boolean =>
  keys.some((key) => {
    const field = fieldOf(after, key);
    return field?.editable && JSON.stringify(field.value) !== JSON.stringify(fieldOf(before, key)?.value);
  });

/** Whether the driver may not change a field any more in which they had entered something. The form tells them at once. */
export const isEntryClosed = <Form extends DossierEntry>(rules: FormRules<Form>, before: Form, after: Form): boolean =>
  rules.changedKeys(after).some((key) => !rules.mayChange(after, key) && rules.mayChange(before, key));

const fieldOf = ({ fields }: DriverOnboardingView, key: string) => fields.find((field) => field.key === key);

const fingerprintOf = (view: DriverOnboardingView, key: string) =>
  fieldOf(view, key)?.fingerprint ?? view.dependentFieldFingerprints?.[key];
