import { isLocalApp, isStagingApp } from '@/core/config/appVariant';
import { plainDigits } from '@/core/text/plainDigits';

/** The invite page of the web leaves this and the code on the clipboard. */
export const INVITE_CLIPBOARD_PREFIX = `KIVRA_${buildMark()}INVITE:`;

function buildMark(): string {
  if (isStagingApp()) return 'STAGING_';
  return isLocalApp() ? 'LOCAL_' : '';
}

const LONGEST_CODE = 32;
const REFERRAL_CODE = new RegExp(`^[A-Z0-9]{1,${LONGEST_CODE}}$`);
const CLIPBOARD_INVITE = new RegExp(`^${INVITE_CLIPBOARD_PREFIX}([A-Z0-9]+)$`, 'i');

/** Room for a pasted clipboard text, which `normalizeReferralCodeInput` then cuts down to its code. */
export const REFERRAL_CODE_INPUT_MAX_LENGTH = INVITE_CLIPBOARD_PREFIX.length + LONGEST_CODE;

/** Where the phone keeps a code until an account can take it. */
export const PENDING_INVITE_KEY = 'pending_referral_invite';

export const isReferralCode = (text: string): boolean => REFERRAL_CODE.test(text);

/** The code of a clipboard text that the invite page of this build wrote. */
export function parseInviteFromClipboard(text: string | null | undefined): string | null {
  const [, code] = CLIPBOARD_INVITE.exec(text?.trim() ?? '') ?? [];
  return code?.toUpperCase() ?? null;
}

/** What a referral field holds after a change: at most 32 letters A–Z and digits. */
export function normalizeReferralCodeInput(text: string): string {
  return plainDigits(parseInviteFromClipboard(text) ?? text)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, LONGEST_CODE);
}

/** The code that a reopened form shows. An invite link counts only when it was opened after the user's last change. */
export function restoreRegistrationReferralCode(
  draft: { referralCode?: unknown; referralEditedAt?: number } | null | undefined,
  link: { code: string | null; linkOpenedAt: number } | null | undefined,
): string {
  const typed = typeof draft?.referralCode === 'string' ? draft.referralCode : null;
  const invited = normalizeReferralCodeInput(link?.code ?? '');
  const isNewer = (link?.linkOpenedAt ?? 0) > (draft?.referralEditedAt ?? 0);
  return invited && (typed === null || isNewer) ? invited : (typed ?? '');
}
