import { PNG_DATA } from './downloadQrImage';
import { inviteWebLink } from './inviteLinks';
import { writeBlackWhitePng } from './pngWriter';
import { referralQrGeometry } from './referralQrGeometry';

const MOST_PICTURES = 8;

const pictures = new Map<string, string>();
let owner = '';

/** The QR code of an invite as a data address. The last pictures of the current account are kept. */
export function referralQrImage(accountKey: string, code: string, size = 320): string {
  if (!accountKey || !code.trim()) throw new Error('Chưa có mã giới thiệu.');
  if (owner !== accountKey) pictures.clear();
  owner = accountKey;

  const link = inviteWebLink(code);
  const key = `${size}:${link}`;
  const known = pictures.get(key);
  if (known) return known;

  const picture = PNG_DATA + writeBlackWhitePng(size, referralQrGeometry(link, size).rects);
  const [oldest] = pictures.keys();
  if (pictures.size >= MOST_PICTURES) pictures.delete(oldest);
  pictures.set(key, picture);
  return picture;
}
