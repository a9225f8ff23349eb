import { API_BASE_URL } from '@/core/config/constants';
import { appInfo } from '@/platform/appInfo';
import { isReferralCode } from './inviteCodes';

/** The invite code in an address that opened the app. Null if there is none or it is invalid: it is never corrected. */
export function parseInviteFromUrl(address: string | null | undefined): string | null {
  if (!address) return null;
  const [, driverCode] = /invite\/driver\/([^/?#]+)/i.exec(address) ?? [];
  const [, code] = /invite\/(?!driver(?:[/?#]|$))([^/?#]+)/i.exec(address) ?? [];
  const segment = driverCode ?? code;
  const invite = (segment && readCode(segment)) || firstQueryCode(address, ['invite', 'driver', 'driverInvite']);
  return invite && isReferralCode(invite) ? invite : null;
}

/** The voucher code in an address that opened the app. In an invite link, only the key "voucher" counts. */
export function parseVoucherFromUrl(address: string | null | undefined): string | null {
  if (!address || (/invite\//i.test(address) && !/[?&]voucher=/i.test(address))) return null;
  return firstQueryCode(address, ['voucher', 'ref', 'code']);
}

/** The value of the first of these keys that the address has. */
function firstQueryCode(address: string, keys: string[]): string | null {
  for (const key of keys) {
    const [, value] = new RegExp(`[?&]${key}=([^&#]*)`, 'i').exec(address) ?? [];
    if (value !== undefined) return readCode(value);
  }
  return null;
}

function readCode(encoded: string): string | null {
  try {
    return decodeURIComponent(encoded).trim().toUpperCase() || null;
  } catch {
    return null; // The percent-encoding is broken.
  }
}

/** The web's invite page. Users share its address, and their QR code holds it. */
export const inviteWebLink = (code: string): string =>
  `${API_BASE_URL}/invite/${encodeURIComponent(code.toUpperCase())}`;

/** Zalo's page that sends a link with a text. Null if this build has no address for it. */
export function zaloShareUrl(text: string, link: string): string | null {
  const { zaloSharePage } = appInfo.settings;
  if (typeof zaloSharePage !== 'string' || !zaloSharePage) return null;
  return `${zaloSharePage}?u=${encodeURIComponent(link)}&t=${encodeURIComponent(`${text}\n${link}`)}`;
}
