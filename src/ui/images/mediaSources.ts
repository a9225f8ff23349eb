import { pathId } from '@/core/api/pathId';
import { API_BASE_URL } from '@/core/config/constants';

export interface ImageSource {
  uri: string;
  headers?: Record<string, string>;
}

const PUBLIC_FILE = /^\/uploads\/(?:ui-media|vehicle-catalog)\/[A-Za-z0-9_-][A-Za-z0-9._-]*$/;
const PICTURE_ENDING = /\.(?:png|jpe?g|webp|gif)$/i;

/** The absolute address of a server path; an absolute address stays as it is. */
export function mediaUrl(path: string): string {
  if (path.startsWith('http://') || path.startsWith('https://')) return path;
  return path.startsWith('/') ? API_BASE_URL + path : `${API_BASE_URL}/${path}`;
}

/** The address of a public picture, which the phone may keep. Null for any other address. */
export function publicImageUrl(value: string | null | undefined): string | null {
  if (!value || value.length > 1024) return null;
  try {
    const url = new URL(mediaUrl(value));
    const plainAddress = url.origin + url.pathname; // not the same if there is a user name, a query or a fragment
    const isPublic =
      url.protocol === 'https:' &&
      url.origin === new URL(API_BASE_URL).origin &&
      url.href === plainAddress &&
      PUBLIC_FILE.test(url.pathname) &&
      PICTURE_ENDING.test(url.pathname);
    return isPublic ? plainAddress : null;
  } catch {
    return null;
  }
}

/**
 * The source of a picture that only signed-in people may see. The token is sent only to our own server: pictures of any
 * other origin are requested without it.
 */
export function privateImageSource(token: string | null | undefined, address: string): ImageSource {
  const uri = mediaUrl(address);
  return token && isOnApi(uri) ? { uri, headers: { Authorization: `Bearer ${token}` } } : { uri };
}

function isOnApi(address: string): boolean {
  try {
    return new URL(address).origin === new URL(API_BASE_URL).origin;
  } catch {
    return false;
  }
}

/**
 * The avatar of the other person of a ride. `avatar` is the version of the stored picture, or the address of a picture
 * elsewhere. Null if the id cannot be part of a path.
 */
export function peerAvatarSource(
  token: string | null | undefined,
  kind: 'driver',
  id: string,
  avatar?: string | null,
): ImageSource | null {
  if (avatar && /^https?:\/\//.test(avatar)) return { uri: avatar };
  return recordImageSource(token, id, (segment) => `/me/peer-avatar/${kind}/${segment}${versionQuery(avatar)}`);
}

/** The avatar of the signed-in account: the picture just chosen on this phone, or the stored one. */
export function riderAvatarSource(
  token: string | null | undefined,
  localUri?: string | null,
  version?: string | number | null,
): ImageSource {
  return localUri ? { uri: localUri } : privateImageSource(token, `/me/avatar${versionQuery(version)}`);
}

export function rideBankTransferQrSource(token: string | null | undefined, rideId: string): ImageSource | null {
  return recordImageSource(token, rideId, (segment) => `/rides/${segment}/bank-transfer-qr`);
}

/**
 * Null for an id that cannot be part of a path. An error would break the screen, which creates its sources while it
 * renders.
 */
function recordImageSource(
  token: string | null | undefined,
  id: string,
  pathOf: (segment: string) => string,
): ImageSource | null {
  let segment: string;
  try {
    segment = pathId(id);
  } catch {
    return null;
  }
  return privateImageSource(token, pathOf(segment));
}

// A new picture gets a new address, so that no cache shows the old one.
const versionQuery = (version?: string | number | null) => (version ? `?v=${encodeURIComponent(version)}` : '');
