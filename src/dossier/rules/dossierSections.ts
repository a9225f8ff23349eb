import { DRIVER_REGISTRATION_SECTIONS } from '@/core/screen/registrationSections';
import { type DriverDossierGroupId, driverDossierGroupOf } from '../fields/dossierGroups';
import type { DossierField, DriverOnboardingView, DriverReviewStatus } from '../fields/dossierRecords';
import { currentSection } from '../fields/registrationTitles';
import { currentDriverRegistrationFields } from '../fields/requiredFields';
import { awaitsItsSet } from '../fields/reviewLabels';
import { isDriverPersonalIdentityField } from './fieldEditPolicy';

/** One section of the registration, with the fields that the driver's dossier has for it. */
export interface DriverRegistrationSection {
  id: DriverDossierGroupId;
  title: string;
  fields: DossierField[];
  status: DriverReviewStatus;
  /** How many of the fields have been submitted. */
  submitted: number;
}

export const driverRegistrationSectionOf = (field: DossierField): DriverDossierGroupId =>
  currentSection(driverDossierGroupOf(field));

/** The sections that have fields, in the order of the registration. */
export function driverRegistrationSections(view: DriverOnboardingView): DriverRegistrationSection[] {
  const shown = currentDriverRegistrationFields(view.fields);
  return DRIVER_REGISTRATION_SECTIONS.flatMap(({ id, title }) => {
    const fields = shown.filter((field) => driverRegistrationSectionOf(field) === id);
    if (!fields.length) return [];
    const submitted = fields.filter((field) => field.submitted).length;
    return [{ id, title, fields, status: statusOf(fields), submitted }];
  });
}

function statusOf(fields: DossierField[]): DriverReviewStatus {
  if (fields.some((field) => field.status === 'REJECTED')) return 'REJECTED';
  const isDone = (field: DossierField) =>
    field.submitted ? field.status === 'VERIFIED' && !awaitsItsSet(field) : field.optional;
  return fields.every(isDone) ? 'VERIFIED' : 'SUBMITTED';
}

/**
 * The section's fields as its page lists them. The identity card leaves out those that the page with the personal
 * details has.
 */
export function driverRegistrationSectionDisplayFields({ id, fields }: DriverRegistrationSection): DossierField[] {
  if (id !== 'identity') return [...fields];
  const listed = fields.filter((field) => !isDriverPersonalIdentityField(field));
  return listed.sort((one, other) => placeOnIdentityPage(one) - placeOnIdentityPage(other));
}

const IDENTITY_PAGE = [
  'idNumber',
  'personalTaxCode',
  'other texts',
  'address',
  'temporaryAddress',
  'document:cccdFront',
  'document:cccdBack',
  'other photos',
];

function placeOnIdentityPage({ key, input }: DossierField): number {
  const place = IDENTITY_PAGE.indexOf(key);
  return place >= 0 ? place : IDENTITY_PAGE.indexOf(input === 'images' ? 'other photos' : 'other texts');
}
