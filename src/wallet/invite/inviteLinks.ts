/** The invite code of an address that opened the app; null without one. */
export function parseInviteFromUrl(address: string | null | undefined): string | null {
  if (!address) return null;
  const [, driverCode] = /invite\/driver\/([^/?#]+)/i.exec(address) ?? [];
  const [, code] = /invite\/(?!driver(?:[/?#]|$))([^/?#]+)/i.exec(address) ?? [];
  const segment = driverCode ?? code;
  return (segment && readCode(segment)) || firstQueryCode(address, ['invite', 'driver', 'driverInvite']);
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
