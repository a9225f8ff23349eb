import { extractApiErrorCode } from '@/core/api/apiErrors';
import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { profileService } from '@/wallet/profileService';
import type { ContactAccount } from './contactAccount';
import { completeContactVerification, normalizeContact, pendingView } from './contactChangeRules';
import { contactVerificationService } from './contactVerificationService';
import { emailVerificationService } from './emailVerificationService';
import type { ContactKindAdapter } from './phoneFieldAdapter';
import { mayHaveArrived, sendWhenConnected } from './sendWhenConnected';

const LONGEST_CODE_MS = 300_000;

type EmailReading = Awaited<ReturnType<ContactKindAdapter['readCurrent']>>;

/** A rider's address lies in the account, a driver's in the dossier. */
export function emailFieldAdapter(account: ContactAccount): ContactKindAdapter {
  const { id, role } = account;
  const { signal } = new AbortController(); // nothing aborts it
  let proof: string | null = null; // saves the address again when the first answer was lost
  let known: { dossier: string; reading: EmailReading } | null = null;

  const readDossier = async () => {
    const dossier = await hooks.driverDossier.read(signal);
    if (!dossier) throw new Error('Chưa tải được hồ sơ tài xế.');
    return dossier;
  };

  const readPrivateProfile = async (dossierEmail: string): Promise<EmailReading> => {
    try {
      const { email, emailUnverified } = await profileService.getPrivateProfile({
        force: true,
        skipNetworkNotice: true,
      });
      return emailUnverified && email
        ? { current: '', unverifiedEmail: email }
        : { current: dossierEmail || email || '' };
    } catch (error) {
      const hasNone = extractApiErrorCode(error) === 'KYC_PROFILE_NOT_FOUND';
      if (hasNone && (role === 'rider' || dossierEmail)) return { current: dossierEmail };
      throw error;
    }
  };

  /** The private profile is read once for each state of the dossier: pages read the address every few seconds. */
  const readDriverEmail = async (): Promise<EmailReading> => {
    const { applicationId, revision, source, fields } = await readDossier();
    const verified = fields.find(({ key, status }) => key === 'email' && status === 'VERIFIED')?.value;
    const dossierEmail = typeof verified === 'string' ? verified : '';
    const isLegacy = source === 'legacy';
    if (isLegacy && dossierEmail) return { current: dossierEmail };

    const dossier = `${applicationId} ${revision}`;
    if (known?.dossier === dossier) return known.reading;
    const reading = await readPrivateProfile(dossierEmail);
    if (!isLegacy) known = { dossier, reading };
    return reading;
  };

  const readCurrent = () => (role === 'driver' ? readDriverEmail() : readPrivateProfile(''));

  const isSaved = async (email: string) => normalizeContact('email', (await readCurrent()).current) === email;

  const saveInDossier = async (email: string, emailVerificationProof: string) => {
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
  };

  const saveInAccount = (email: string, emailVerificationProof: string) =>
    sendWhenConnected((sending) => profileService.updateMe({ email, emailVerificationProof }, sending));

  const takeOver = async () => {
    if (role === 'driver') {
      await hooks.driverDossier.store(id, account.token(), await readDossier(), account.isCurrent);
    } else {
      // The accepted documents are long, and nobody looks for them in the session.
      const { legalAcceptances: _documents, ...profile } = await profileService.getMe({
        force: true,
        skipNetworkNotice: true,
      });
      await useAuthStore.getState().syncProfile(profile);
    }
    proof = null;
  };

  const removeAddress: ContactKindAdapter['clear'] = async (rejected) => {
    if (rejected) await contactVerificationService.acknowledge(role, 'email', rejected.requestId, signal);
    if (!account.isCurrent()) return;
    try {
      await sendWhenConnected((sending) => profileService.updateMe({ email: null }, sending));
    } catch (error) {
      const { current, unverifiedEmail } = mayHaveArrived(error) ? await readCurrent() : { current: 'refused' };
      if (current || unverifiedEmail) throw error;
    }
  };

  return {
    readCurrent,

    async request(email) {
      proof = null;
      const code = await sendWhenConnected((sending) => emailVerificationService.request(email, sending));
      const validMs = Date.parse(code.expiresAt) - Date.parse(code.serverTime);
      if (!code.challenge || !(validMs > 0 && validMs <= LONGEST_CODE_MS)) {
        throw new Error('Chưa nhận được mã xác minh Gmail.');
      }
      const open = await contactVerificationService.get(role, 'email', signal);
      if (open?.email !== email || open.status !== 'PENDING') throw new Error('Chưa xác nhận được yêu cầu xác minh.');
      return pendingView({ ...open, ...code });
    },

    async verify({ challenge }, code, email) {
      if (!challenge) throw new Error('Chưa nhận được mã xác minh Gmail.');
      try {
        proof ??= await sendWhenConnected((sending) =>
          emailVerificationService.verify(email, challenge, code, sending),
        );
        if (!account.isCurrent()) return;
        await (role === 'driver' ? saveInDossier : saveInAccount)(email, proof);
      } catch (error) {
        if (!mayHaveArrived(error)) proof = null;
        throw error;
      }
    },

    recover: async (_pending, email) => email !== '' && (await isSaved(email)),

    completed: () => completeContactVerification({ current: account.isCurrent, sync: takeOver }),

    ...(role === 'rider' && { clear: removeAddress }),
  };
}
