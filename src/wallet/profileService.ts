import { requireRecord } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { captureApiToken } from '@/core/api/apiToken';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import { flag, isRecord, isTrue, list, number, type Readers, record, requiredText, text } from '@/core/api/readFields';
import { readInSession } from '@/core/api/readInSession';
import type { UserRole } from '@/core/config/appVariant';
import { PROFILE_FIELDS } from '@/core/session/readProfile';
import type { UserProfile } from '@/core/session/sessionTypes';
import type { LegalAcceptance } from '@/legal/LegalDocumentContent';
import { readLegalAcceptance } from '@/legal/readLegalAcceptance';

/** The signed-in account with the details that only its own pages show. */
export interface AccountProfile extends UserProfile {
  /** All rewards that the account has ever received, in VND. */
  referralTotal?: number | null;
  /** The legal documents that the account accepted, with the text at that time. */
  legalAcceptances?: LegalAcceptance[] | null;
}

export interface PrivateProfile {
  legalName?: string | null;
  email?: string | null;
  /** True until the e-mail address is verified. */
  emailUnverified?: boolean | null;
  /** Begins with YYYY-MM-DD. */
  dateOfBirth?: string | null;
  gender?: string | null;
  bankName?: string | null;
  bankAccount?: string | null;
  bankAccountHolder?: string | null;
  /** The address of the QR code picture for the bank account. */
  bankQr?: string | null;
  emergencyName?: string | null;
  emergencyPhone?: string | null;
  emergencyRelationship?: string | null;
}

interface ReferralProgramme {
  enabled: boolean;
}

/** Which kinds of invitations are rewarded at present. */
export interface ReferralRewardInfo {
  role: UserRole;
  enabled: boolean;
  riderToRider: ReferralProgramme;
  riderToDriver: ReferralProgramme;
  driverToRider: ReferralProgramme;
  driverToDriver: ReferralProgramme;
  referredRiderShortPercent?: number | null;
  referredRiderLongPercent?: number | null;
  referredDriverPercent?: number | null;
}

interface ReadOptions {
  /** Ask the server even if the cached answer is fresh. */
  force?: boolean;
  skipNetworkNotice?: boolean;
  /** Set by screens that keep the record up to date. Such a read bypasses the cache and shares no earlier request. */
  signal?: AbortSignal;
}

const FRESH_MS = 15_000;

const account = createMemoryReadCache<AccountProfile>(FRESH_MS);
const privateProfile = createMemoryReadCache<PrivateProfile>(FRESH_MS);

const ACCOUNT: Readers<AccountProfile> = {
  ...PROFILE_FIELDS,
  referralTotal: number,
  legalAcceptances: list(readLegalAcceptance),
};

const PRIVATE_PROFILE: Readers<PrivateProfile> = {
  legalName: text,
  email: text,
  emailUnverified: flag,
  dateOfBirth: text,
  gender: text,
  bankName: text,
  bankAccount: text,
  bankAccountHolder: text,
  bankQr: text,
  emergencyName: text,
  emergencyPhone: text,
  emergencyRelationship: text,
};

const programme = (value: unknown): ReferralProgramme => ({ enabled: isRecord(value) && value.enabled === true });

const REFERRAL_INFO: Readers<ReferralRewardInfo> = {
  role: requiredText<UserRole>,
  enabled: isTrue,
  riderToRider: programme,
  riderToDriver: programme,
  driverToRider: programme,
  driverToDriver: programme,
  referredRiderShortPercent: number,
  referredRiderLongPercent: number,
  referredDriverPercent: number,
};

const read =
  <Answer>(path: string, readAnswer: (answer: unknown) => Answer, { skipNetworkNotice, signal }: ReadOptions) =>
  async () => {
    const { data } = await readInSession(() => apiClient.get<unknown>(path, { skipNetworkNotice, signal }));
    return readAnswer(data);
  };

const readAccount = (answer: unknown) => requireRecord(answer, record(ACCOUNT), 'id');
const readPrivateProfile = (answer: unknown) => requireRecord(answer, record(PRIVATE_PROFILE));
const readReferralInfo = (answer: unknown) => requireRecord(answer, record(REFERRAL_INFO));

/** The records of the signed-in account. Errors of the REST client pass through unchanged. */
export const profileService = {
  getMe(options: ReadOptions = {}): Promise<AccountProfile> {
    const ask = read('/me/', readAccount, options);
    return options.signal ? ask() : account.get(ask, options);
  },

  async updateMe(
    change: { name?: string; email?: string | null; emailVerificationProof?: string },
    signal?: AbortSignal,
  ): Promise<AccountProfile> {
    const isSameToken = captureApiToken();
    const { data } = await apiClient.patch('/me/', change, { signal, skipNetworkNotice: true });
    account.clear(); // A read that began before the change must not fill the cache after it.
    if (change.email !== undefined) privateProfile.clear();
    const changed = readAccount(data);
    // A changed phone number brings another token; the cache then belongs to the new session.
    if (isSameToken()) account.set(changed);
    return changed;
  },

  /** Fails with 404 `KYC_PROFILE_NOT_FOUND` if the account has none yet. */
  getPrivateProfile(options: ReadOptions = {}): Promise<PrivateProfile> {
    const ask = read('/me/private-profile', readPrivateProfile, options);
    return options.signal ? ask() : privateProfile.get(ask, options);
  },

  /** For riders who signed up without a phone number. */
  async completeRiderPhone(phone: string, signal?: AbortSignal): Promise<AccountProfile> {
    privateProfile.clear();
    const request = { signal, skipNetworkNotice: true };
    const { data } = await apiClient.patch('/me/rider-phone', { phone }, request);
    profileService.invalidateProfile();
    return readAccount(data);
  },

  getReferralInfo: (): Promise<ReferralRewardInfo> => read('/me/referral-info', readReferralInfo, {})(),

  /** A refusal has the code "ALREADY_BOUND", "ALREADY_OWNED", "INACTIVE" or "INVALID". */
  async bindReferral(code: string): Promise<{ commissionEligible: boolean }> {
    const { data } = await apiClient.post('/me/bind-referral', { code: code.trim().toUpperCase() });
    account.clear();
    if (!isRecord(data) || typeof data.commissionEligible !== 'boolean') {
      throw new Error('The answer does not say whether the code was bound.');
    }
    return { commissionEligible: data.commissionEligible };
  },

  /** To be called after another service has changed the profile. */
  invalidateProfile(): void {
    account.clear();
    privateProfile.clear();
  },
};
