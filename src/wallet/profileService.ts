import { apiClient } from '@/core/api/apiClient';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import type { UserProfile } from '@/core/session/sessionTypes';
import type { LegalAcceptance } from '@/legal/LegalDocumentContent';

/** The account as its own pages show it. */
export interface AccountProfile extends UserProfile {
  /** What the reward wallet has received in all, in VND. */
  referralTotal?: number | null;
  /** The legal documents that the account accepted, with the text of that time. */
  legalAcceptances?: LegalAcceptance[] | null;
}

/** What only the account itself may see. */
export interface PrivateProfile {
  legalName?: string | null;
  email?: string | null;
  /** The e-mail address waits for its verification. */
  emailUnverified?: boolean | null;
  /** Begins with YYYY-MM-DD. */
  dateOfBirth?: string | null;
  gender?: string | null;
  bankName?: string | null;
  bankAccount?: string | null;
  bankAccountHolder?: string | null;
  /** Where the server keeps the picture of the account's QR code. */
  bankQr?: string | null;
  emergencyName?: string | null;
  emergencyPhone?: string | null;
  emergencyRelationship?: string | null;
}

interface ReadOptions {
  /** Ask the server even if the last answer is fresh. */
  force?: boolean;
  skipNetworkNotice?: boolean;
}

const FRESH_MS = 15_000;

const account = createMemoryReadCache<AccountProfile>(FRESH_MS);
const privateProfile = createMemoryReadCache<PrivateProfile>(FRESH_MS);

const read =
  <Answer>(path: string, { skipNetworkNotice }: ReadOptions) =>
  async () =>
    (await apiClient.get<Answer>(path, { skipNetworkNotice })).data;

/** The account's own records. Failures pass on as the REST client raised them. */
export const profileService = {
  getMe(options: ReadOptions = {}): Promise<AccountProfile> {
    return account.get(read('/me/', options), options);
  },

  async updateMe(
    change: { name?: string; email?: string | null; emailVerificationProof?: string },
    signal?: AbortSignal,
  ): Promise<AccountProfile> {
    const isSameSession = captureApiAuthSession();
    const { data } = await apiClient.patch<AccountProfile>('/me/', change, { signal, skipNetworkNotice: true });
    account.clear(); // a read from before the change must not come after it
    if (isSameSession()) account.set(data);
    if (change.email !== undefined) privateProfile.clear();
    return data;
  },

  /** 404 `KYC_PROFILE_NOT_FOUND`: the account has none yet. */
  getPrivateProfile(options: ReadOptions = {}): Promise<PrivateProfile> {
    return privateProfile.get(read('/me/private-profile', options), options);
  },

  /** For a rider without a phone number. */
  async completeRiderPhone(phone: string, signal?: AbortSignal): Promise<AccountProfile> {
    privateProfile.clear();
    const request = { signal, skipNetworkNotice: true };
    const { data } = await apiClient.patch<AccountProfile>('/me/rider-phone', { phone }, request);
    profileService.invalidateProfile();
    return data;
  },

  /** Refused with "ALREADY_BOUND", "ALREADY_OWNED", "INACTIVE" or "INVALID". */
  async bindReferral(code: string): Promise<{ commissionEligible?: boolean }> {
    const { data } = await apiClient.post('/me/bind-referral', { code: code.trim().toUpperCase() });
    account.clear();
    return data;
  },

  /** After a change that went another way. */
  invalidateProfile(): void {
    account.clear();
    privateProfile.clear();
  },
};
