/*
 * Derives what the receiving account card says from data that is already loaded. A driver with a
 * dossier is judged by the review of its fields; for others an open request comes first, then the
 * account in the profile. A separate comparison tells whether the profile has fallen behind the
 * dossier, and the picture's path changes with its file name.
 */
import { driverFieldsReviewState } from '@/account/review/profileReviewState';
import type { ProfileReviewState } from '@/ui/account/profileStatus';
import type { PrivateProfile } from '@/wallet/profileService';
import { receivingAccountDraft } from '../data/receivingAccount';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import {
  DRIVER_BANK_IDENTITY_REVIEW_KEYS,
  DRIVER_BANK_QR_REVIEW_KEY,
  isDriverBankReviewKey,
} from '../fields/fieldKeys';
import { driverProfileReviewFields } from '../rules/reviewSelection';
import type { useReceivingAccount } from './useReceivingAccount';

type Readings = Pick<ReturnType<typeof useReceivingAccount>, 'usesDossier' | 'view' | 'privateProfile' | 'pending'>;

/**
 * Empty text counts as no account, as does a missing profile. The QR code is not looked at.
 */
export const hasReceivingAccount = (profile: PrivateProfile | null): profile is PrivateProfile =>
  profile !== null && DRIVER_BANK_IDENTITY_REVIEW_KEYS.every((key) => profile[key]);

/** The state of the account's review. */
export function receivingAccountState({ usesDossier, view, privateProfile, pending }: Readings): ProfileReviewState {
  // Until the dossier is read, the state is worked out from an empty list of fields.
  if (usesDossier) return driverFieldsReviewState(view ? driverProfileReviewFields(view, { kind: 'receiving' }) : []);
  // The photo may be requested under the profile's key `bankQr` as well as under the dossier's
  // key. An open request outranks the account in use.
  if (pending?.requestedFields.some((key) => isDriverBankReviewKey(key) || key === 'bankQr')) return 'pending';
  return hasReceivingAccount(privateProfile) ? 'verified' : 'missing';
}

/** Whether the profile lacks the account that is approved in the dossier. */
export function isProfileOutdated(view: DriverOnboardingView, profile: PrivateProfile | null): boolean {
  const photos = view.fields.find(({ key }) => key === DRIVER_BANK_QR_REVIEW_KEY)?.value;
  // Without exactly one photo there is no complete account to compare, so the profile is not
  // called outdated.
  if (!Array.isArray(photos) || photos.length !== 1) return false;
  const approved = receivingAccountDraft(view);
  const isSame = DRIVER_BANK_IDENTITY_REVIEW_KEYS.every((key) => profile?.[key] === approved[key]);
  // With one photo in the dossier, a profile that is null counts as outdated too, since it has no
  // `bankQr`.
  return !isSame || profile?.bankQr !== photos[0];
}

/** The path of the picture with the account's QR code. A new picture has a new path. */
export const receivingQrPath = (bankQr: string): string =>
  `/drivers/me/receiving-qr?v=${encodeURIComponent(bankQr.slice(bankQr.lastIndexOf('/') + 1))}`;
