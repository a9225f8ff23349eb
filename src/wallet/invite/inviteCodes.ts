import { isLocalApp, isStagingApp } from '@/core/config/appVariant';
import { plainDigits } from '@/core/text/plainDigits';

/** The web's invite page copies this prefix and the code to the clipboard. */
export const INVITE_CLIPBOARD_PREFIX = `KIVRA_${buildMark()}INVITE:`;

function buildMark(): string {
  if (isStagingApp()) return 'STAGING_';
  return isLocalApp() ? 'LOCAL_' : '';
}

const LONGEST_CODE = 32;
const REFERRAL_CODE = new RegExp(`^[A-Z0-9]{1,${LONGEST_CODE}}$`);
const CLIPBOARD_INVITE = new RegExp(`^${INVITE_CLIPBOARD_PREFIX}([A-Z0-9]+)$`, 'i');

/** The field must take a pasted clipboard text. `normalizeReferralCodeInput` then cuts it down to the code. */
export const REFERRAL_CODE_INPUT_MAX_LENGTH = INVITE_CLIPBOARD_PREFIX.length + LONGEST_CODE;

/** The phone's storage keeps a code here until it is bound to an account. */
export const PENDING_INVITE_KEY = 'pending_referral_invite';

export const isReferralCode = (text: string): boolean => REFERRAL_CODE.test(text);

/** The code in a clipboard text, if the invite page of this build (production, staging or local) wrote it. */
export function parseInviteFromClipboard(text: string | null | undefined): string | null {
  const [, code] = CLIPBOARD_INVITE.exec(text?.trim() ?? '') ?? [];
  return code?.toUpperCase() ?? null;
}

/** The text of a referral field after each change: at most 32 letters A–Z and digits. */
export function normalizeReferralCodeInput(text: string): string {
  return plainDigits(parseInviteFromClipboard(text) ?? text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, LONGEST_CODE);
}

/**
 * The code that a reopened form shows. The code of an invite link replaces the typed one if the link was opened later.
 */
export function restoreRegistrationReferralCode(
  draft: { referralCode?: unknown; referralEditedAt?: number } | null | undefined,
  link: { code: string | null; linkOpenedAt: number } | null | undefined,
): string {
  const typed = typeof draft?.referralCode === 'string' ? draft.referralCode : null;
  const invited = normalizeReferralCodeInput(link?.code ?? '');
  const isNewer = (link?.linkOpenedAt ?? 0) > (draft?.referralEditedAt ?? 0);
  return invited && (typed === null || isNewer) ? invited : (typed ?? '');
}
