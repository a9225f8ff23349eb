import { isRecord } from '@/core/api/readFields';
import { resolveWithin, STORAGE_LIMIT_MS } from '@/core/api/resolveWithin';
import { lastingUpload } from '@/core/network/lastingRequest';
import { type Photo, photoTakenBefore } from '@/platform/camera';
import { reencode } from '@/platform/pictures';
import { storage } from '@/platform/storage';
import { launchCamera } from '@/ui/photos/photoCapture';
import { resizeWithin } from '@/ui/photos/resizeWithin';
import type { CodEvidence } from '../model/codRecords';
import { deliveryCodService } from '../store/codService';

const LONG_EDGE = 1_600;
const JPEG_QUALITY = 0.75;

/** What the camera was opened for, kept while it is open. */
interface Capture {
  orderId: string;
  kind: CodEvidence['kind'];
}
const CAPTURE_KEY = 'delivery_evidence_capture_v1';

/** A photo from the camera as it is sent: small enough for a poor connection, and without the place where it was taken. */
async function asEvidence(photo: Photo): Promise<Photo> {
  const { uri, width, height } = await reencode(photo.uri, {
    ...resizeWithin(LONG_EDGE, photo),
    quality: JPEG_QUALITY,
  });
  return { ...photo, uri, width, height };
}

/** Answers the file of a new photo; null when there is none, or nobody wants it any more. */
export async function captureDeliveryEvidence(shouldContinue: () => boolean): Promise<string | null> {
  const photo = await launchCamera(asEvidence, { purpose: 'delivery', shouldContinue });
  return photo?.uri ?? null;
}

/** Takes a photo and stores it with the order. Null: there is none to store. */
export async function captureAndUploadDeliveryEvidence(
  orderId: string,
  kind: CodEvidence['kind'],
  shouldContinue: () => boolean,
): Promise<CodEvidence | null> {
  if (!shouldContinue()) return null;
  const capture: Capture = { orderId, kind };
  storage.set(CAPTURE_KEY, JSON.stringify(capture)).catch(() => {}); // nobody waits for it
  try {
    const file = await captureDeliveryEvidence(shouldContinue);
    return file && shouldContinue() ? await upload(capture, file) : null;
  } finally {
    forgetCapture();
  }
}

/**
 * Some phones end the app while the camera is open, each time. What it was opened for and its photo are still there when the
 * user is back at the order: the answered function stores the photo. Null: there is none.
 */
export async function interruptedDeliveryEvidence(orderId: string): Promise<(() => Promise<CodEvidence>) | null> {
  const capture = readCapture(await resolveWithin(storage.get(CAPTURE_KEY), STORAGE_LIMIT_MS, null));
  if (capture?.orderId !== orderId) return null;
  forgetCapture();
  const photo = await photoTakenBefore().catch(() => null);
  return photo && (async () => upload(capture, (await asEvidence(photo)).uri));
}

const upload = ({ orderId, kind }: Capture, file: string) =>
  lastingUpload((signal) => deliveryCodService.uploadEvidence(orderId, kind, file, signal));

const forgetCapture = () => void storage.remove(CAPTURE_KEY).catch(() => {});

function readCapture(text: string | null): Capture | null {
  try {
    const stored: unknown = JSON.parse(text ?? 'null');
    return isRecord(stored) && stored.orderId && stored.kind ? (stored as unknown as Capture) : null;
  } catch {
    return null;
  }
}
