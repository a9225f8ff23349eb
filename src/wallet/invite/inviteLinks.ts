import { API_BASE_URL } from '@/core/config/constants';
import { appInfo } from '@/platform/appInfo';
import { isReferralCode } from './inviteCodes';

/** The invite code of an address that opened the app; null without one. What is no code is not made one either. */
export function parseInviteFromUrl(address: string | null | undefined): string | null {
  if (!address) return null;
  const [, driverCode] = /invite\/driver\/([^/?#]+)/i.exec(address) ?? [];
  const [, code] = /invite\/(?!driver(?:[/?#]|$))([^/?#]+)/i.exec(address) ?? [];
  const segment = driverCode ?? code;
  const invite = (segment && readCode(segment)) || firstQueryCode(address, ['invite', 'driver', 'driverInvite']);
  return invite && isReferralCode(invite) ? invite : null;
}

/** The voucher code of an address that opened the app. Beside an invite only a query that says "voucher" counts. */
export function parseVoucherFromUrl(address: string | null | undefined): string | null {
  if (!address || (/invite\//i.test(address) && !/[?&]voucher=/i.test(address))) return null;
  return firstQueryCode(address, ['voucher', 'ref', 'code']);
}

/** Looks for the keys in this order, wherever they stand. */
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
    return null; // not percent-encoded as it should be
  }
}

/** The page that invites to the app: what users share, and what their QR code leads to. */
export const inviteWebLink = (code: string): string =>
  `${API_BASE_URL}/invite/${encodeURIComponent(code.toUpperCase())}`;

/** Zalo's page that sends a link with a text. Null in builds that do not know where it is. */
export function zaloShareUrl(text: string, link: string): string | null {
  const { zaloSharePage } = appInfo.settings;
  if (typeof zaloSharePage !== 'string' || !zaloSharePage) return null;
  return `${zaloSharePage}?u=${encodeURIComponent(link)}&t=${encodeURIComponent(`${text}\n${link}`)}`;
}
