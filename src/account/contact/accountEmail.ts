import { extractApiErrorCode } from '@/core/api/apiErrors';
import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { profileService } from '@/wallet/profileService';
import type { ContactAccount } from './contactAccount';
import type { ContactValue } from './contactFieldAdapter';
import { mayHaveArrived, sendWhenConnected } from './sendWhenConnected';

/** How the e-mail address of an account is read and saved. */
interface AccountEmail {
  read(): Promise<ContactValue>;
  save(email: string, emailVerificationProof: string): Promise<unknown>;
  /** Takes a saved address over into the app. */
  takeOver(): Promise<void>;
  /** Missing if the account needs an address. */
  remove?(): Promise<void>;
}

/** A rider's address is part of the account. */
export function riderEmail(): AccountEmail {
  const read = () => readPrivateProfile('');
  return {
    read,

    save: (email, emailVerificationProof) =>
      sendWhenConnected((sending) => profileService.updateMe({ email, emailVerificationProof }, sending)),

    async takeOver() {
      // The accepted documents are long, and nothing reads them from the session.
      const { legalAcceptances: _documents, ...profile } = await profileService.getMe({
        force: true,
        skipNetworkNotice: true,
      });
      await useAuthStore.getState().syncProfile(profile);
    },

    async remove() {
      try {
        await sendWhenConnected((sending) => profileService.updateMe({ email: null }, sending));
      } catch (error) {
        if (!mayHaveArrived(error)) throw error;
        const { current, unverifiedEmail } = await read();
        if (current || unverifiedEmail) throw error;
      }
    },
  };
}

/** A driver's address is part of the dossier. */
export function driverEmail(account: ContactAccount): AccountEmail {
  const { signal } = new AbortController(); // nothing aborts it
  let known: { dossier: string; reading: ContactValue } | null = null;

  const readDossier = async () => {
    const dossier = await hooks.driverDossier.read(signal);
    if (!dossier) throw new Error('Chưa tải được hồ sơ tài xế.');
    return dossier;
  };

  return {
    /**
     * Pages read the address every few seconds. So the private profile is read again only after the dossier has
     * changed.
     */
    async read() {
      const { applicationId, revision, source, fields } = await readDossier();
      const verified = fields.find(({ key, status }) => key === 'email' && status === 'VERIFIED')?.value;
      const dossierEmail = typeof verified === 'string' ? verified : '';
      const isLegacy = source === 'legacy';
      if (isLegacy && dossierEmail) return { current: dossierEmail };

      const dossier = `${applicationId} ${revision}`;
      if (known?.dossier === dossier) return known.reading;
      const reading = await readPrivateProfile(dossierEmail || null);
      if (!isLegacy) known = { dossier, reading };
      return reading;
    },

    async save(email, emailVerificationProof) {
      const { revision, fields } = await readDossier();
      const field = fields.find(({ key }) => key === 'email');
      if (!field) throw new Error('Chưa tải được trường Gmail.');
      const changes = [{ fieldKey: 'email', fingerprint: field.fingerprint, value: email }];
      const saved = await sendWhenConnected((sending) =>
        hooks.driverDossier.resubmit(revision, changes, { emailVerificationProof, signal: sending }),
      );
      const isVerified = saved?.fields.some(
        ({ key, status, value }) => key === 'email' && status === 'VERIFIED' && value === email,
      );
      if (!isVerified) throw new Error('Gmail chưa được cập nhật. Vui lòng thử lại.');
    },

    takeOver: async () =>
      hooks.driverDossier.store(account.id, account.token(), await readDossier(), account.isCurrent),
  };
}

/**
 * `verified` is the verified address that is already known, or an empty text. If it is null, a missing private profile
 * is a failure.
 */
async function readPrivateProfile(verified: string | null): Promise<ContactValue> {
  try {
    const { email, emailUnverified } = await profileService.getPrivateProfile({ force: true, skipNetworkNotice: true });
    return emailUnverified && email ? { current: '', unverifiedEmail: email } : { current: verified || email || '' };
  } catch (error) {
    if (verified === null || extractApiErrorCode(error) !== 'KYC_PROFILE_NOT_FOUND') throw error;
    return { current: verified };
  }
}
