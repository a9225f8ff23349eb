import type { DossierField, DriverOnboardingView, DriverReviewGroup } from '../fields/dossierRecords';
import { isDriverBankReviewKey } from '../fields/fieldKeys';
import { isVisibleDriverProfileField } from './fieldEditPolicy';

/** Which fields of the dossier a page lists. */
export type DriverReviewSelection =
  | { kind: 'fields'; keys: readonly string[] }
  | { kind: 'receiving' }
  | { kind: 'personal' }
  | { kind: 'registration'; group: DriverReviewGroup };

export const DRIVER_REGISTRATION_REVIEW_GROUPS = [
  'identity',
  'identityDocument',
  'license',
  'vehicle',
  'cooperative',
  'payment',
  'additional',
] as const satisfies readonly DriverReviewGroup[];

export function driverProfileReviewFields(
  view: DriverOnboardingView,
  selection: DriverReviewSelection,
): DossierField[] {
  const visible = view.fields.filter(isVisibleDriverProfileField);
  if (selection.kind === 'fields') {
    return selection.keys.flatMap((key) => visible.find((field) => field.key === key) ?? []);
  }
  if (selection.kind === 'receiving') return visible.filter((field) => isDriverBankReviewKey(field.key));

  const isPhoto = (field: DossierField) => field.input === 'images';
  const others = visible.filter((field) => !isDriverBankReviewKey(field.key));
  if (selection.kind === 'personal') {
    const isAddress = ({ key }: DossierField) => key === 'address' || key === 'temporaryAddress';
    return others.filter((field) => field.group === 'identity' && !isPhoto(field) && !isAddress(field));
  }
  const { group } = selection;
  return others.filter((field) => field.group === group && (group !== 'identity' || isPhoto(field)));
}
