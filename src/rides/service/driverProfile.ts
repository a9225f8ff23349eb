import { serverNow } from '@/core/api/serverClock';
import type { LegalAcceptance } from '@/legal/LegalDocumentContent';
import type { Time } from '../record/ride';
import type { VehicleCategory, VehicleType } from '../vehicles/vehicleKeys';

/** The driver's own record. */
export interface DriverProfile {
  /** The account of the session. */
  id: string;
  name?: string | null;
  phone?: string | null;
  avatar?: string | null;
  referralCode?: string | null;
  likeCount?: number | null;
  /** Missing if the answer does not say. */
  isOnline?: boolean | null;
  autoAcceptEnabled: boolean;
  /** When an operator last set the driver offline. Sent back with the next request to go online. */
  adminForcedOfflineAt?: Time | null;
  lastOfflineAt?: Time | null;
  verificationSelfieAt?: Time | null;
  verificationSelfieUrl?: string | null;
  /** Missing if the driver has no dossier. `pending`: the dossier is incomplete, so the driver cannot go online. */
  onboarding?: { pending: boolean; version: number } | null;
  eligibility?: DriverEligibility | null;
  vehicleType?: VehicleType | null;
  vehicleCategory?: VehicleCategory | null;
  licensePlate?: string | null;
  registrationProfile?: { vehicleBrand?: string | null; vehicleModel?: string | null } | null;
  servicePreferences?: DriverServicePreference[] | null;
  /** Where the driver wants to go. Without `destinationExpiresAt`, this does not expire. */
  destinationLat?: number | null;
  destinationLng?: number | null;
  destinationAddress?: string | null;
  destinationExpiresAt?: Time | null;
  privacyPolicyVersion?: string | null;
  privacyPolicyAcceptedAt?: Time | null;
  /** The legal documents that the driver accepted, with the text of that time. */
  legalAcceptances?: LegalAcceptance[] | null;
  ratingFeedback?: {
    totalRatings?: number | null;
    likeCount?: number | null;
    categories?: { tag: string; label: string; count: number; liked: boolean }[] | null;
  } | null;
}

export interface DriverEligibility {
  canReceiveRides: boolean;
  /** Why the driver cannot receive rides. */
  code?: string | null;
  message?: string | null;
  policy?: { minTopupVnd?: number | null } | null;
  profileNeedsSupplement?: boolean | null;
}

export interface DriverServicePreference {
  serviceCode: string;
  /** The driver may take rides of this service. */
  eligible: boolean;
  enabled: boolean;
}

const SERVICE_CODES = ['STANDARD', 'CAR_4', 'BIKE_PLUS'];

/** False for services that no longer exist. */
export const isSupportedDriverService = (code: string): boolean => SERVICE_CODES.includes(code);

/** The services that the driver may switch on and off. */
export const eligibleDriverServicePreferences = (
  driver: Pick<DriverProfile, 'servicePreferences'> | null | undefined,
): DriverServicePreference[] =>
  driver?.servicePreferences?.filter(
    ({ eligible, serviceCode }) => eligible && isSupportedDriverService(serviceCode),
  ) ?? [];

/** The last enabled service cannot be switched off. */
export const canDisableDriverServicePreference = (
  driver: Pick<DriverProfile, 'servicePreferences'> | null | undefined,
  code: string,
): boolean =>
  eligibleDriverServicePreferences(driver).some(({ enabled, serviceCode }) => enabled && serviceCode !== code);

/** Whether the driver has a destination by which their offers are chosen. */
export function driverDestinationConfigured(
  driver: Pick<DriverProfile, 'destinationLat' | 'destinationLng' | 'destinationExpiresAt'> | null | undefined,
  now = serverNow(),
): boolean {
  const { destinationLat, destinationLng, destinationExpiresAt } = driver ?? {};
  const hasPlace = typeof destinationLat === 'number' && typeof destinationLng === 'number';
  return hasPlace && (!destinationExpiresAt || Date.parse(destinationExpiresAt) > now);
}

/** The fields of a driver without a destination. */
export const NO_DESTINATION = {
  destinationLat: null,
  destinationLng: null,
  destinationAddress: null,
  destinationExpiresAt: null,
} satisfies Partial<DriverProfile>;

/** Brand and model of the registered vehicle. */
export function driverVehicleName(
  driver: Pick<DriverProfile, 'registrationProfile'> | null | undefined,
): string | null {
  const { vehicleBrand, vehicleModel } = driver?.registrationProfile ?? {};
  const parts = [vehicleBrand?.trim(), vehicleModel?.trim()].filter(Boolean);
  return parts.join(' ') || null;
}
