import type { DriverProfile } from '@/rides/service/driverProfile';
import type { DriverProfileChangeRequest } from '@/rides/service/driverService';
import type { PrivateProfile } from '@/wallet/profileService';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { isDriverBankReviewKey } from '../fields/fieldKeys';

/**
 * Whether an operator reviews the driver's data in a dossier. Older accounts have none, and send a request for each
 * change.
 */
export const usesDriverDossier = (
  isPending: boolean | null | undefined,
  driver: DriverProfile | null,
  view: DriverOnboardingView | null,
): boolean =>
  typeof isPending === 'boolean' || Boolean(driver?.onboarding) || Boolean(view && view.source !== 'legacy');

interface Readings {
  usesDossier: boolean;
  view: DriverOnboardingView | null;
  driver: DriverProfile | null;
  pending: DriverProfileChangeRequest | null;
}

/**
 * Whether the driver may change the account that they are paid to. With `resubmit` only fields that an operator has
 * refused count.
 */
export function mayEditBank({ usesDossier, view, driver, pending }: Readings, resubmit = false): boolean {
  if (!usesDossier) return driver !== null && pending === null;
  const fields = view?.fields.filter(({ key }) => isDriverBankReviewKey(key)) ?? [];
  return fields.some(({ editable, status }) => editable && (!resubmit || status === 'REJECTED'));
}

/** The driver's name as in their documents. */
export function driverPersonalName(
  privateProfile: PrivateProfile | null,
  view: DriverOnboardingView | null,
  driver: DriverProfile | null,
): string {
  const fullName = view?.fields.find(({ key }) => key === 'fullName');
  const approvedName = fullName?.hasApprovedValue
    ? fullName.approvedValue
    : fullName?.status === 'VERIFIED' && fullName.value;
  const names = [privateProfile?.legalName, approvedName, driver?.name];
  return names.map((name) => (typeof name === 'string' ? name.trim() : '')).find(Boolean) ?? '';
}
