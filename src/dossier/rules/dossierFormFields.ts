import { dossierPhotoPolicy } from '../fields/documentPhotoPolicy';
import type { DossierDraft } from '../fields/dossierDraft';
import { type DriverDossierGroupId, driverDossierDocumentKey } from '../fields/dossierGroups';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { isDriverIdentityBundleField } from '../fields/fieldKeys';
import { canEditDriverProfileField } from './fieldEditPolicy';

/** The form for one field of the dossier, or for a whole section of it. */
export interface DossierForm {
  /** A section must be complete, and is sent with its name. */
  scope: 'field' | 'section';
  section: DriverDossierGroupId;
  /** The driver may change only what an operator has refused. */
  resubmitOnly: boolean;
  /** The dossier that the entries are compared with. They are sent as changes of it. */
  view: DriverOnboardingView;
  fields: DossierField[];
  /** The draft before anything was entered. */
  initial: DossierDraft;
  draft: DossierDraft;
  /** The keys of the fields that the driver has changed. */
  touched: string[];
}

const USAGE_RIGHTS_KEY = 'document:vehicleUsageRights';
const OWNERSHIP_KEY = 'vehicleDocumentStatus';

/**
 * The fields as the form shows them now. With a new identity number the photos of the card can be changed, because new
 * ones must come with it. If the driver is not the owner of the vehicle, there is a field for the proof that they may
 * use it.
 */
export function shownFormFields(form: DossierForm): DossierField[] {
  const ownership = form.draft.values[OWNERSHIP_KEY];
  const isNumberNew = hasNewIdNumber(form);
  const fields = form.fields.map((field) => {
    if (isNumberNew && isDriverIdentityBundleField(field.key)) return { ...field, editable: true, editEnabled: true };
    return isUsageRights(field) && ownership === 'OWNER' ? { ...field, editable: false } : field;
  });
  const needsProof = ownership === 'NON_OWNER' && form.initial.values[OWNERSHIP_KEY] !== 'NON_OWNER';
  return needsProof && !fields.some(isUsageRights) ? [...fields, usageRightsField(form.view)] : fields;
}

const isUsageRights = (field: DossierField) => driverDossierDocumentKey(field) === 'vehicleUsageRights';

/** The dossier does not list this field yet. The change adds it. */
function usageRightsField(view: DriverOnboardingView): DossierField {
  const field: DossierField = {
    key: USAGE_RIGHTS_KEY,
    label: 'Chứng minh',
    group: 'vehicle',
    input: 'images',
    value: [],
    documentKey: 'vehicleUsageRights',
    optional: false,
    editable: true,
    submitted: false,
    status: 'SUBMITTED',
    fingerprint: view.dependentFieldFingerprints?.[USAGE_RIGHTS_KEY] ?? '',
  };
  const { minImages, maxImages } = dossierPhotoPolicy(field);
  return { ...field, minImages, maxImages };
}

/** The shown field, if the driver may change it in this form. */
export function editableFormField(form: DossierForm, key: string): DossierField | undefined {
  const field = shownFormFields(form).find((shown) => shown.key === key);
  return field && canEditDriverProfileField(field) ? field : undefined;
}

/** The keys of fields whose entry differs from the dossier. */
export function changedFormKeys(form: DossierForm): string[] {
  const { draft, initial, touched } = form;
  const needsNoProof = OWNERSHIP_KEY in draft.values && draft.values[OWNERSHIP_KEY] !== 'NON_OWNER';
  const keys = hasNewTaxCode(form) ? new Set([...touched, 'personalTaxCode']) : new Set(touched);
  if (needsNoProof) keys.delete(USAGE_RIGHTS_KEY);
  return [...keys].filter((key) => entryOf(draft, key) !== entryOf(initial, key));
}

const entryOf = ({ values, photos }: DossierDraft, key: string) =>
  JSON.stringify([values[key]?.trim() ?? '', photos[key]?.map((slot) => slot.value).filter(Boolean) ?? []]);

/**
 * The keys of the fields to send: changed ones, and refused ones even if unchanged, if the form was opened for them.
 */
export function formSubmissionKeys(form: DossierForm): string[] {
  const changed = changedFormKeys(form).filter((key) => editableFormField(form, key));
  if (!form.resubmitOnly && form.fields.length !== 1) return changed;

  const isOwner = form.draft.values[OWNERSHIP_KEY] === 'OWNER';
  const refused = form.fields.filter(
    (field) =>
      field.submitted &&
      field.status === 'REJECTED' &&
      field.key !== 'phone' &&
      canEditDriverProfileField(field) &&
      !(isOwner && isUsageRights(field)),
  );
  return [...new Set([...changed, ...refused.map((field) => field.key)])];
}

/** Whether the tax code follows the identity number in this form: nobody types it. */
export const hasIdentityTax = ({ scope, fields }: Pick<DossierForm, 'scope' | 'fields'>): boolean =>
  scope === 'section' && ['idNumber', 'personalTaxCode'].every((key) => fields.some((field) => field.key === key));

export const isIdentityFirstEntry = ({ view }: Pick<DossierForm, 'view'>): boolean =>
  view.initialDossierSections?.identity === 'entry';

/** Whether the driver has entered another identity number: the card and the tax code change with it. */
export function hasNewIdNumber({ fields, draft, initial }: DossierForm): boolean {
  const field = fields.find(({ key }) => key === 'idNumber');
  return Boolean(
    field && canEditDriverProfileField(field) && entryOf(draft, 'idNumber') !== entryOf(initial, 'idNumber'),
  );
}

function hasNewTaxCode(form: DossierForm): boolean {
  if (!form.draft.values.personalTaxCode) return false;
  if (hasNewIdNumber(form)) return true;
  const field = form.fields.find(({ key }) => key === 'personalTaxCode');
  return Boolean(field && !field.submitted && canEditDriverProfileField(field) && isIdentityFirstEntry(form));
}
