/*
 * Builds an invitation worded for the sender's role and hands it to Zalo, falling back to the
 * phone's sharing.
 */
import type { UserRole } from '@/core/config/appVariant';
import { canOpenUrl, openUrl } from '@/platform/links';
import { shareText } from '@/platform/share';
import { inviteWebLink, zaloShareUrl } from './inviteLinks';

/** Sends the invite by Zalo, or by the phone's sharing if Zalo cannot be opened. */
export async function shareReferralInvite(code: string, role: UserRole): Promise<void> {
  const link = inviteWebLink(code);
  const [invitation, owner] =
    role === 'driver'
      ? ['Quét mã / mở link để tải zuvo và trở thành khách của tôi:', 'tài xế']
      : ['Tải zuvo qua link của tôi và nhập mã giới thiệu:', 'khách'];
  const text = `${invitation}\n${code}`;
  // Zalo gets the link as a separate argument, so only the fallback text has it appended.
  if (!(await opened(zaloShareUrl(text, link)))) await shareText(`${text}\n${link}`, `Mã giới thiệu ${owner} zuvo`);
}

/**
 * A missing page, an unsupported address and a thrown error all become false, so each leads to the
 * fallback.
 */
async function opened(page: string | null): Promise<boolean> {
  try {
    if (!page || !(await canOpenUrl(page))) return false;
    await openUrl(page);
    return true;
  } catch {
    return false;
  }
}
