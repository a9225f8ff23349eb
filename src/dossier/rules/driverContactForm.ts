import type { FieldErrors } from '@/core/text/validators';
import type { DossierChange, DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_CONTACT_KEYS } from '../fields/fieldKeys';
import { driverDossierValidationError } from './draftCorrections';
import { storedText } from './draftValidation';
import { type DriverContact, hasDriverContact, validateDriverContact } from './driverContact';
import { canUpdateDriverPersonalField } from './fieldEditPolicy';

/** The form of the emergency contact. */
export interface DriverContactForm {
  /** The dossier that the entries are compared with. They are sent as changes of it. */
  view: DriverOnboardingView;
  draft: DriverContact;
  /** For the card with the personal details: fields that wait for review cannot be changed. */
  supplementOnly: boolean;
}

export const startContactForm = (view: DriverOnboardingView, supplementOnly: boolean): DriverContactForm => ({
  view,
  draft: contactOf(view),
  supplementOnly,
});

/** Bases the form on a newer dossier. Changed parts keep the driver's entries, the others get the new values. */
export function moveContactForm(form: DriverContactForm, view: DriverOnboardingView): DriverContactForm {
  const draft = contactOf(view);
  for (const key of changedContactKeys(form)) draft[key] = form.draft[key];
  return { ...form, view, draft };
}

export function changedContactKeys({ view, draft }: DriverContactForm): (keyof DriverContact)[] {
  const stored = contactOf(view);
  return DRIVER_CONTACT_KEYS.filter((key) => draft[key].trim() !== stored[key]);
}

export const mayChangeContact = (form: DriverContactForm, key: string): boolean =>
  editableField(form, key) !== undefined;

/** The parts that the driver may not change now. */
export const lockedContactKeys = (form: DriverContactForm): (keyof DriverContact)[] =>
  DRIVER_CONTACT_KEYS.filter((key) => !mayChangeContact(form, key));

/**
 * The contact as the driver sees it. Parts that they may no longer change show the stored value. If they may change
 * them again, their entries come back.
 */
export function shownContactForm(form: DriverContactForm): DriverContactForm {
  const draft = { ...form.draft };
  const stored = contactOf(form.view);
  for (const key of lockedContactKeys(form)) draft[key] = stored[key];
  return { ...form, draft };
}

/** The changes to send. Refused parts are sent again even if the driver has not changed them. */
export function contactChanges(form: DriverContactForm): DossierChange[] {
  const changed = changedContactKeys(form);
  return DRIVER_CONTACT_KEYS.flatMap((key) => {
    const field = editableField(form, key);
    const isSent = field && (changed.includes(key) || field.status === 'REJECTED');
    return isSent ? [{ fieldKey: key, fingerprint: field.fingerprint, value: form.draft[key].trim() }] : [];
  });
}

/** Why an operator has refused a part, until the driver changes it. */
export function contactRefusals(form: DriverContactForm): FieldErrors {
  const changed = changedContactKeys(form);
  const unchanged = DRIVER_CONTACT_KEYS.filter((key) => !changed.includes(key));
  return Object.fromEntries(unchanged.map((key) => [key, refusalOf(form, key)]));
}

function refusalOf({ view }: DriverContactForm, key: keyof DriverContact): string | undefined {
  const field = fieldOf(view, key);
  return (field?.submitted && field.status === 'REJECTED' && field.reason) || undefined;
}

/** The changes to send. Throws if the driver has to correct something first. */
export function checkedContactChanges(form: DriverContactForm, registrationPhone?: string | null): DossierChange[] {
  const errors = validateDriverContact(form.draft, registrationPhone);
  if (Object.keys(errors).length) throw driverDossierValidationError(errors);

  const changes = contactChanges(form);
  const relationship = fieldOf(form.view, 'emergencyRelationship');
  if (hasDriverContact(form.draft) || !relationship || !storedText(relationship)) return changes;
  if (!relationship.editable) throw new ContactUnderReviewError();
  return [...changes, { fieldKey: relationship.key, fingerprint: relationship.fingerprint, value: '' }];
}

/** A contact is removed together with its relationship, but an operator is still reviewing the relationship. */
export class ContactUnderReviewError extends Error {
  override message = 'Thông tin người liên hệ đang chờ Admin xử lý.';
}

function contactOf(view: DriverOnboardingView): DriverContact {
  const textOf = (key: string) => {
    const field = fieldOf(view, key);
    return field ? storedText(field) : '';
  };
  return { emergencyName: textOf('emergencyName'), emergencyPhone: textOf('emergencyPhone') };
}

function editableField({ view, supplementOnly }: DriverContactForm, key: string): DossierField | undefined {
  const field = fieldOf(view, key);
  return field && (supplementOnly ? canUpdateDriverPersonalField(field) : field.editable) ? field : undefined;
}

const fieldOf = ({ fields }: DriverOnboardingView, key: string) => fields.find((field) => field.key === key);
