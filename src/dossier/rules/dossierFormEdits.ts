import { dossierPhotoPolicy, dossierPhotoSlots, hasLegacyDossierPhotos } from '../fields/documentPhotoPolicy';
import type { DossierDraft, DossierPhotoSlot } from '../fields/dossierDraft';
import type { DossierField } from '../fields/dossierRecords';
import { registrationVehicleModelOptions } from '../fields/vehicleBrandOptions';
import {
  type DossierForm,
  editableFormField,
  hasIdentityTax,
  hasNewIdNumber,
  isIdentityFirstEntry,
} from './dossierFormFields';
import { driverIdentityTaxDraft } from './draftValidation';
import { canEditDriverProfileField } from './fieldEditPolicy';

export const CARD_PHOTO_KEYS = ['document:cccdFront', 'document:cccdBack'];

// Each edit returns the form unchanged if the driver may not make it.

/** `text` is what the input gives. For dates that is DD/MM/YYYY. */
export function typeIntoForm(form: DossierForm, key: string, text: string): DossierForm {
  const field = editableFormField(form, key);
  if (!field || key === 'phone' || key === 'personalTaxCode') return form;
  const values = { ...form.draft.values, [key]: typedText(field, text) };
  const typed = { ...form, draft: { ...form.draft, values }, touched: withKey(form.touched, key) };
  if (key === 'vehicleBrand')
    return hasModelOfOtherBrand(form, typed) ? typeIntoForm(typed, 'vehicleModel', '') : typed;
  return key === 'idNumber' ? followIdNumber({ ...typed, draft: withCardPhotos(typed) }) : typed;
}

/**
 * Whether the model belongs to the former brand, and not to the new one. An unknown model is kept, because it may be of
 * any brand.
 */
function hasModelOfOtherBrand(before: DossierForm, after: DossierForm): boolean {
  const isModelOf = ({ view, draft }: DossierForm) =>
    registrationVehicleModelOptions(view.vehicleCategory, draft.values.vehicleBrand).some(
      ({ value }) => value === after.draft.values.vehicleModel?.trim(),
    );
  return isModelOf(before) && !isModelOf(after);
}

function typedText({ key }: DossierField, text: string): string {
  // The keyboard for plates cannot type the Đ of electric mopeds, so drivers write "DD".
  if (key === 'licensePlate') return text.toUpperCase().replace('MDD', 'MĐ');
  return key === 'bankAccountHolder' ? text.toUpperCase() : text;
}

/**
 * The stored photos of the card belong to the stored number: a new number removes them, and the stored one brings them
 * back. Photos taken in this form belong to the new card.
 */
export function withCardPhotos(form: DossierForm): DossierDraft {
  const { draft, initial, fields, touched } = form;
  const isNew = hasNewIdNumber(form);
  const photos = { ...draft.photos };
  for (const field of fields.filter(({ key }) => CARD_PHOTO_KEYS.includes(key))) {
    const wereTakenHere = touched.includes(field.key) && (isNew || canEditDriverProfileField(field));
    if (!wereTakenHere) photos[field.key] = isNew ? dossierPhotoSlots(field, []) : initial.photos[field.key];
  }
  return { ...draft, photos };
}

/** The tax code becomes the identity number if that is new, or if the first entry has no tax code yet. */
export function followIdNumber(form: DossierForm): DossierForm {
  if (!hasIdentityTax(form)) return form;
  const { draft, initial } = form;
  const { personalTaxCode } = initial.values;
  const isNew = draft.values.idNumber.trim() !== initial.values.idNumber.trim();
  const follows = isNew || (!personalTaxCode && isIdentityFirstEntry(form));
  return {
    ...form,
    draft: follows ? driverIdentityTaxDraft(draft) : { ...draft, values: { ...draft.values, personalTaxCode } },
  };
}

/** The place for a new photo of a document. Null if there is none. */
export function formPhotoPlace(form: DossierForm, key: string, index?: number, replacesAll = false): number | null {
  const field = editableFormField(form, key);
  if (!field) return null;
  const slots = form.draft.photos[key] ?? [];
  if (replacesAll) return 0;
  if (hasLegacyDossierPhotos(field, slots)) return null;
  const firstFree = slots.findIndex((slot) => !slot.value);
  const place = index ?? (firstFree < 0 ? slots.length : firstFree);
  return Number.isInteger(place) && place >= 0 && place < dossierPhotoPolicy(field).maxImages ? place : null;
}

/** Puts a photo from the phone into its place. With `replacesAll` it begins a new set. */
export function putFormPhoto(
  form: DossierForm,
  key: string,
  file: string,
  index?: number,
  replacesAll = false,
): DossierForm {
  const field = editableFormField(form, key);
  const place = formPhotoPlace(form, key, index, replacesAll);
  if (!field || place === null) return form;
  const slots = dossierPhotoSlots(field, replacesAll ? [] : (form.draft.photos[key] ?? []));
  return withPhotos(form, key, withSlot(slots, place, { value: file, display: file }));
}

/** The other photos keep their places, because these have a meaning: the second photo of a vehicle shows its rear. */
export function removeFormPhoto(form: DossierForm, key: string, index: number): DossierForm {
  const field = editableFormField(form, key);
  const slots = form.draft.photos[key] ?? [];
  if (!field || !slots[index]?.value || hasLegacyDossierPhotos(field, slots)) return form;
  return withPhotos(form, key, withSlot(slots, index, { value: '', display: '' }));
}

const withSlot = (slots: DossierPhotoSlot[], place: number, slot: DossierPhotoSlot) =>
  slots.map((present, index) => (index === place ? slot : present));

function withPhotos(form: DossierForm, key: string, slots: DossierPhotoSlot[]): DossierForm {
  const photos = { ...form.draft.photos, [key]: slots };
  return { ...form, draft: { ...form.draft, photos }, touched: withKey(form.touched, key) };
}

/** Notes the path of an uploaded photo on the server. The form still shows the file on the phone. */
export function noteUploadedPhoto(form: DossierForm, file: string, path: string): DossierForm {
  const photos = Object.entries(form.draft.photos).map(([key, slots]) => [
    key,
    slots.some((slot) => slot.value === file)
      ? slots.map((slot) => (slot.value === file ? { ...slot, value: path } : slot))
      : slots,
  ]);
  return { ...form, draft: { ...form.draft, photos: Object.fromEntries(photos) } };
}

const withKey = (keys: string[], key: string) => (keys.includes(key) ? keys : [...keys, key]);
