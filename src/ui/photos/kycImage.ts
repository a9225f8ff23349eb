import type { Photo } from '@/platform/camera';
import { reencode } from '@/platform/pictures';
import { resizeWithin } from './resizeWithin';

export const KYC_IMAGE_MAX_LONG_EDGE = 2400;
export const KYC_IMAGE_JPEG_QUALITY = 0.82;

/** What keeps a document photo within its limit. */
export const kycResizeAction = (width?: number, height?: number) =>
  resizeWithin(KYC_IMAGE_MAX_LONG_EDGE, { width, height });

/** A document photo as it is uploaded: a JPEG of bounded size, whatever the camera made. */
export async function normalizeKycAsset<Picked extends Photo>(photo: Picked): Promise<Picked> {
  const { uri, width, height } = await reencode(photo.uri, {
    ...kycResizeAction(photo.width, photo.height),
    quality: KYC_IMAGE_JPEG_QUALITY,
  });
  const fileName = (photo.fileName || `kyc-${Date.now()}.jpg`).replace(/\.[^.]*$/, '.jpg');
  return { ...photo, uri, width, height, mimeType: 'image/jpeg', fileName };
}
