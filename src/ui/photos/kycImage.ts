import type { Photo } from '@/platform/camera';
import { reencode } from '@/platform/pictures';

export const KYC_IMAGE_MAX_LONG_EDGE = 2400;
export const KYC_IMAGE_JPEG_QUALITY = 0.82;

/** The side to shorten so that a document photo stays within its limit; the other side follows. */
export function kycResizeAction(width?: number, height?: number): { width: number } | { height: number } | undefined {
  if (!width || !height || !(width > 0 && height > 0)) return undefined;
  if (Math.max(width, height) <= KYC_IMAGE_MAX_LONG_EDGE) return undefined;
  return width >= height ? { width: KYC_IMAGE_MAX_LONG_EDGE } : { height: KYC_IMAGE_MAX_LONG_EDGE };
}

/** A document photo as it is uploaded: a JPEG of bounded size, whatever the camera made. */
export async function normalizeKycAsset<Picked extends Photo>(photo: Picked): Promise<Picked> {
  const { uri, width, height } = await reencode(photo.uri, {
    ...kycResizeAction(photo.width, photo.height),
    quality: KYC_IMAGE_JPEG_QUALITY,
  });
  const fileName = (photo.fileName || `kyc-${Date.now()}.jpg`).replace(/\.[^.]*$/, '.jpg');
  return { ...photo, uri, width, height, mimeType: 'image/jpeg', fileName };
}
