import type { DriverOnboardingView } from '../fields/dossierRecords';
import type { DossierEntry, FormRules } from './formRules';

// An operator, or the driver on another phone, may change the dossier while a form is open. The form then uses these
// rules.

/**
 * For use before a send: whether one of these fields has changed between two reads. The server gives a field a new
 * fingerprint with each change. If so, the driver sees the change first, and the next press sends.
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
 * For use while the driver is typing: whether a field with an entry has got a new value, which the entry hides. The
 * form then stays based on the older dossier, so that the next press finds the change and tells the driver.
 */
export const hidesNewValue = (before: DriverOnboardingView, after: DriverOnboardingView, keys: string[]): boolean =>
  keys.some((key) => {
    const field = fieldOf(after, key);
    return field?.editable && JSON.stringify(field.value) !== JSON.stringify(fieldOf(before, key)?.value);
  });

/** Whether the driver may no longer change a field with an entry. The form tells them at once. */
export const isEntryClosed = <Form extends DossierEntry>(rules: FormRules<Form>, before: Form, after: Form): boolean =>
  rules.changedKeys(after).some((key) => !rules.mayChange(after, key) && rules.mayChange(before, key));

const fieldOf = ({ fields }: DriverOnboardingView, key: string) => fields.find((field) => field.key === key);

const fingerprintOf = (view: DriverOnboardingView, key: string) =>
  fieldOf(view, key)?.fingerprint ?? view.dependentFieldFingerprints?.[key];
