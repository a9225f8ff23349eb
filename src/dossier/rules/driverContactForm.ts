import type { FieldErrors } from '@/core/text/validators';
import type { DossierChange, DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_CONTACT_KEYS } from '../fields/fieldKeys';
import { driverDossierValidationError } from './draftCorrections';
import { storedText } from './draftValidation';
import { type DriverContact, hasDriverContact, validateDriverContact } from './driverContact';
import { canUpdateDriverPersonalField } from './fieldEditPolicy';

/** An emergency contact that is being edited. */
export interface DriverContactForm {
  /** The dossier on which the entries rest: they are sent as changes of it. */
  view: DriverOnboardingView;
  draft: DriverContact;
  /** For the card with the personal details: what waits for review does not change. */
  supplementOnly: boolean;
}

export const startContactForm = (view: DriverOnboardingView, supplementOnly: boolean): DriverContactForm => ({
  view,
  draft: contactOf(view),
  supplementOnly,
});

/** Lets the entries rest on a newer dossier; what the driver has not touched is as that one has it. */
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
 * The contact as the driver sees it. What they may not change any more is as the dossier has it; what they entered there comes
 * back when they may.
 */
export function shownContactForm(form: DriverContactForm): DriverContactForm {
  const draft = { ...form.draft };
  const stored = contactOf(form.view);
  for (const key of lockedContactKeys(form)) draft[key] = stored[key];
  return { ...form, draft };
}

/**
 * What differs from the dossier. What an operator has refused is sent again as it was only if the driver changes nothing; a
 * name that was refused together with the number goes with a new number.
 */
export function contactChanges(form: DriverContactForm): DossierChange[] {
  const changed = changedContactKeys(form);
  const isNumberChanged = changed.includes('emergencyPhone');
  return DRIVER_CONTACT_KEYS.flatMap((key) => {
    const field = editableField(form, key);
    const isMeant = changed.length === 0 || (isNumberChanged && isRefusedAsOne(form));
    const isSent = field && (changed.includes(key) || (field.status === 'REJECTED' && isMeant));
    return isSent ? [{ fieldKey: key, fingerprint: field.fingerprint, value: form.draft[key].trim() }] : [];
  });
}

/** Why an operator has refused a part, until the driver changes it. A reason for both parts stands once, at the number. */
export function contactRefusals(form: DriverContactForm): FieldErrors {
  const changed = changedContactKeys(form);
  const reasonAt = (key: keyof DriverContact) => (changed.includes(key) ? undefined : refusalOf(form, key));
  return {
    emergencyName: isRefusedAsOne(form) ? undefined : reasonAt('emergencyName'),
    emergencyPhone: reasonAt('emergencyPhone'),
  };
}

const isRefusedAsOne = (form: DriverContactForm): boolean =>
  refusalOf(form, 'emergencyName') === refusalOf(form, 'emergencyPhone');

function refusalOf({ view }: DriverContactForm, key: keyof DriverContact): string | undefined {
  const field = fieldOf(view, key);
  return (field?.submitted && field.status === 'REJECTED' && field.reason) || undefined;
}

/** What a press sends. Throws what the driver has to put right before. */
export function checkedContactChanges(form: DriverContactForm, registrationPhone?: string | null): DossierChange[] {
  const errors = validateDriverContact(form.draft, registrationPhone);
  if (Object.keys(errors).length) throw driverDossierValidationError(errors);

  const changes = contactChanges(form);
  const relationship = fieldOf(form.view, 'emergencyRelationship');
  if (hasDriverContact(form.draft) || !relationship || !storedText(relationship)) return changes;
  if (!relationship.editable) throw new ContactWaitsError();
  return [...changes, { fieldKey: relationship.key, fingerprint: relationship.fingerprint, value: '' }];
}

/** A contact is cleared with its relationship, which an operator has not judged yet. */
export class ContactWaitsError extends Error {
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
