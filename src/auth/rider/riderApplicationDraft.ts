import { RIDER_REGISTRATION_CONSENT_VERSION, RIDER_TERMS_VERSION } from '@/core/config/legalRevisions';
import { isValidAuthPhone } from '@/core/text/vietnamPhone';
import { resolveWithin } from '@/platform/resolveWithin';
import { captureRegistrationInvite } from '@/wallet/invite/captureRegistrationInvite';
import { normalizeReferralCodeInput, restoreRegistrationReferralCode } from '@/wallet/invite/inviteCodes';
import { readRegistrationReferral, readRegistrationReferralSubmission } from '@/wallet/invite/pendingReferral';
import { loadRegistrationDraft } from '../registration/registrationDrafts';
import { deleteRegistrationImages, registrationImageUris } from '../registration/registrationImages';

/** The entries of a new rider's form. */
export interface RiderForm {
  phone: string;
  applicantName: string;
  email: string;
  referralCode: string;
  /** When the code was typed, or when the link that brought it was opened. Epoch ms. */
  referralEditedAt?: number;
  acceptedLegal: boolean;
}

/** Stored with each draft, because a consent counts only for the revisions to which it was given. */
const CONSENT = { privacyPolicyVersion: RIDER_REGISTRATION_CONSENT_VERSION, termsVersion: RIDER_TERMS_VERSION };
export const registrationDraft = (form: RiderForm) => ({ ...form, ...CONSENT });

/** Older drafts also name document photos. */
type StoredDraft = Partial<Record<keyof ReturnType<typeof registrationDraft> | 'docs' | 'docPreviews', unknown>>;

const REFERRAL_LIMIT_MS = 1_500;

interface RestoredForm {
  form: RiderForm;
  /** The number for which a registration was already sent. Its referral code stays. */
  submittedReferralPhone?: string;
}

/** The form as the user left it, with the invite code that has reached this phone. Never throws. */
export async function restoreRiderForm(
  draftKey: string,
  routePhone: string,
  signal: AbortSignal,
  isCurrent: () => boolean,
): Promise<RestoredForm> {
  const draft = (await loadRegistrationDraft(draftKey)) as StoredDraft | undefined;
  void deleteRegistrationImages(registrationImageUris([draft?.docs, draft?.docPreviews]));

  const phone = isValidAuthPhone(routePhone) ? routePhone : textOf(draft?.phone) || routePhone;
  const typedCode = typeof draft?.referralCode === 'string' ? draft.referralCode : undefined;
  const referralEditedAt = typeof draft?.referralEditedAt === 'number' ? draft.referralEditedAt : undefined;
  const [link, submission] = await Promise.all([
    resolveWithin(readRegistrationReferral(phone), REFERRAL_LIMIT_MS, null),
    resolveWithin(readRegistrationReferralSubmission(phone), REFERRAL_LIMIT_MS, null),
  ]);
  const sentCode = submission && submission.sentAt >= (referralEditedAt ?? 0) ? submission.code : null;
  // The user may have chosen to have no code.
  const hasChosen = Boolean(submission || typedCode) || referralEditedAt !== undefined;
  const findInvite = () => (isValidAuthPhone(phone) ? captureRegistrationInvite(phone, signal, isCurrent) : null);
  const invited = hasChosen ? null : (link?.code ?? (await findInvite()));
  const restored = restoreRegistrationReferralCode({ referralCode: typedCode, referralEditedAt }, link);

  return {
    form: {
      phone,
      applicantName: textOf(draft?.applicantName),
      email: textOf(draft?.email),
      referralCode: normalizeReferralCodeInput(sentCode ?? invited ?? restored),
      referralEditedAt,
      acceptedLegal:
        draft?.acceptedLegal === true &&
        draft.privacyPolicyVersion === CONSENT.privacyPolicyVersion &&
        draft.termsVersion === CONSENT.termsVersion,
    },
    submittedReferralPhone: submission?.phone,
  };
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
