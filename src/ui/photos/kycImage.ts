import type { Photo } from '@/platform/camera';
import { resizeWithin } from './resizeWithin';
import { shrinkPhoto } from './shrinkPhoto';

export const KYC_IMAGE_MAX_LONG_EDGE = 2400;
export const KYC_IMAGE_JPEG_QUALITY = 0.82;

/** The resize that keeps a document photo within its limit. */
export const kycResizeAction = (width?: number, height?: number) =>
  resizeWithin(KYC_IMAGE_MAX_LONG_EDGE, { width, height });

/** A document photo as it is uploaded: a JPEG of bounded size, whatever the camera made. */
export async function normalizeKycAsset<Picked extends Photo>(photo: Picked): Promise<Picked> {
  const resized = kycResizeAction(photo.width, photo.height);
  const smaller = await shrinkPhoto(photo, { ...resized, quality: KYC_IMAGE_JPEG_QUALITY });
  const fileName = (photo.fileName || `kyc-${Date.now()}.jpg`).replace(/\.[^.]*$/, '.jpg');
  return { ...smaller, mimeType: 'image/jpeg', fileName };
}
