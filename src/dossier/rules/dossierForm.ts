import { mediaUrl } from '@/ui/images/mediaSources';
import { calendarDateText } from '@/ui/pickers/calendarDates';
import { dossierPhotoPolicy, dossierPhotoSlots } from '../fields/documentPhotoPolicy';
import type { DossierDraft, DossierPhotoSlot } from '../fields/dossierDraft';
import { driverDossierDocumentKey } from '../fields/dossierGroups';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { registrationPhotoSlots } from '../fields/registrationPhotoSlots';
import { driverDossierDisplayedField } from './displayedField';
import { CARD_PHOTO_KEYS, followIdNumber, noteUploadedPhoto, withCardPhotos } from './dossierFormEdits';
import {
  changedFormKeys,
  type DossierForm,
  editableFormField,
  hasNewIdNumber,
  shownFormFields,
} from './dossierFormFields';
import { dossierFormChanges } from './dossierFormValidation';
import {
  driverRegistrationSectionDisplayFields,
  driverRegistrationSectionOf,
  driverRegistrationSections,
} from './dossierSections';
import { storedText } from './draftValidation';
import { driverProfileFieldsWithEditPolicy } from './fieldEditPolicy';
import type { FormRules } from './formRules';

type FormKind = Pick<DossierForm, 'scope' | 'section' | 'resubmitOnly'>;

/** Begins a form for these fields of the dossier, of which there is at least one. */
export function startDossierForm(
  view: DriverOnboardingView,
  fields: readonly DossierField[],
  { scope, resubmitOnly }: Pick<DossierForm, 'scope' | 'resubmitOnly'>,
): DossierForm {
  return formOn(view, fields, { scope, resubmitOnly, section: driverRegistrationSectionOf(fields[0]) });
}

function formOn(
  view: DriverOnboardingView,
  given: readonly DossierField[],
  { scope, section, resubmitOnly }: FormKind,
): DossierForm {
  const allowed = driverProfileFieldsWithEditPolicy(given);
  const fields = resubmitOnly ? allowed.map(editableOnlyIfRefused) : allowed;
  const initial = initialDraft(fields, resubmitOnly);
  return followIdNumber({ scope, section, resubmitOnly, view, fields, initial, draft: initial, touched: [] });
}

function editableOnlyIfRefused(field: DossierField): DossierField {
  const { key, status, editEnabled, licenseBundlePending, vehicleChangePending } = field;
  const isPartOfSet = status === 'VERIFIED' && (licenseBundlePending || vehicleChangePending);
  const mayChange = status === 'REJECTED' || (key === 'idNumber' && editEnabled) || isPartOfSet;
  return mayChange || !field.editable ? field : { ...field, editable: false };
}

/** Bases the form on a newer dossier. Changed fields keep the driver's entries, all others get the new values. */
export const moveDossierForm = (form: DossierForm, view: DriverOnboardingView): DossierForm =>
  withDossierEntries(formOn(view, fieldsOfForm(form, view), form), dossierEntries(form));

/** What the driver has typed and taken. */
interface DossierEntries extends DossierDraft {
  touched: string[];
}

export function dossierEntries(form: DossierForm): DossierEntries {
  const touched = changedFormKeys(form);
  const keys = hasNewIdNumber(form) ? [...touched, ...CARD_PHOTO_KEYS] : touched;
  return { touched, values: pick(form.draft.values, keys), photos: pick(form.draft.photos, keys) };
}

function withDossierEntries(form: DossierForm, entries: DossierEntries): DossierForm {
  const draft = {
    values: { ...form.draft.values, ...entries.values },
    photos: { ...form.draft.photos, ...entries.photos },
  };
  return followIdNumber({ ...form, draft, touched: [...new Set([...form.touched, ...entries.touched])] });
}

/**
 * Puts the entries from before a restart into a new form, but only into fields that have not changed on the server. If
 * the phone has deleted a photo, its place is free.
 */
export function resumeDossierForm(
  form: DossierForm,
  entries: DossierEntries,
  isUnchanged: (key: string) => boolean,
): DossierForm {
  const touched = entries.touched.filter(isUnchanged);
  const photos = Object.entries(pick(entries.photos, touched)).map(([key, slots]) => {
    const stored = form.initial.photos[key]?.filter(({ value }) => value) ?? [];
    const slotNow = (slot: DossierPhotoSlot) =>
      stored.find(({ value }) => value === slot.value) ?? (slot.display ? slot : { value: '', display: '' });
    return [key, slots.map(slotNow)];
  });
  const values = pick(entries.values, touched);
  const resumed = withDossierEntries(form, { touched, values, photos: Object.fromEntries(photos) });
  return { ...resumed, draft: withCardPhotos(resumed) };
}

/**
 * The form as the driver sees it, and as it is sent. Fields that they may no longer change show the stored value. If
 * they may change them again, their entries come back.
 */
export function shownDossierForm(form: DossierForm): DossierForm {
  const { draft, initial } = form;
  const closed = shownFormFields(form).flatMap(({ key, editable }) => (editable ? [] : [key]));
  if (closed.every((key) => draft.values[key] === initial.values[key] && draft.photos[key] === initial.photos[key])) {
    return form;
  }
  const values = { ...draft.values, ...pick(initial.values, closed) };
  const photos = { ...draft.photos, ...pick(initial.photos, closed) };
  return followIdNumber({ ...form, draft: { values, photos } });
}

/** The rules for a section, or for a single field. */
export const sectionRules: FormRules<DossierForm> = {
  fieldKeys: (form) => shownFormFields(form).map(({ key }) => key),
  mayChange: (form, key) => editableFormField(form, key) !== undefined,
  changedKeys: changedFormKeys,
  shown: shownDossierForm,
  moveOnto: moveDossierForm,
  changes: dossierFormChanges,
  noteUploaded: noteUploadedPhoto,
};

const pick = <Value>(record: Record<string, Value>, keys: string[]): Record<string, Value> =>
  Object.fromEntries(Object.entries(record).filter(([key]) => keys.includes(key)));

function fieldsOfForm(form: DossierForm, view: DriverOnboardingView): DossierField[] {
  if (form.scope === 'section') {
    const section = driverRegistrationSections(view).find(({ id }) => id === form.section);
    return section ? driverRegistrationSectionDisplayFields(section) : [];
  }
  const keys = shownFormFields(form).map((field) => field.key);
  return view.fields.filter((field) => keys.includes(field.key));
}

function initialDraft(fields: DossierField[], resubmitOnly: boolean): DossierDraft {
  const draft: DossierDraft = { values: {}, photos: {} };
  for (const field of fields) {
    // A driver who replaces a refused value begins with the one in use.
    const isReplaced =
      !resubmitOnly &&
      field.status === 'REJECTED' &&
      (fields.length === 1 || (field.input === 'images' && field.editable && dossierPhotoPolicy(field).optionalPages));
    const shown = isReplaced ? driverDossierDisplayedField(field) : field;
    const text = storedText(shown);
    draft.values[field.key] = field.input === 'date' ? calendarDateText(text) : text;
    if (field.input === 'images') draft.photos[field.key] = dossierPhotoSlots(field, storedPhotos(shown));
  }
  return draft;
}

/** The photos of the dossier, each in its place. */
export function storedPhotos(field: DossierField): DossierPhotoSlot[] {
  const stored = Array.isArray(field.value) ? field.value.map((path) => path.trim()) : [];
  return registrationPhotoSlots(driverDossierDocumentKey(field) ?? '', field.value).map((value) => ({
    value,
    display: value && readableAddress(field.imageUrls?.[stored.indexOf(value.trim())] || value),
  }));
}

const readableAddress = (path: string) => (path.startsWith('file:') ? path : mediaUrl(path));
