import { createStore, useStore } from 'zustand';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { isRecord } from '@/core/api/readFields';
import { resolveWithin, STORAGE_LIMIT_MS } from '@/core/api/resolveWithin';
import { lastingUpload } from '@/core/network/lastingRequest';
import { type Photo, photoTakenBefore } from '@/platform/camera';
import { storage } from '@/platform/storage';
import { launchCamera } from '@/ui/photos/photoCapture';
import { resizeWithin } from '@/ui/photos/resizeWithin';
import { shrinkPhoto } from '@/ui/photos/shrinkPhoto';
import type { CodEvidence } from '../model/codRecords';
import { deliveryCodService } from '../store/codService';
import { DeliveryRefusal, deliveryFailureText, isDeliveryResultUncertain } from '../store/deliveryFailures';

const LONG_EDGE = 1_600;
const JPEG_QUALITY = 0.75;

/** What a photo is taken for. It is kept while the camera is open. */
interface EvidencePurpose {
  orderId: string;
  kind: CodEvidence['kind'];
  /** The step with money that it is to prove; none for a report about the order. */
  stepId?: string;
}
const CAPTURE_KEY = 'delivery_evidence_capture_v1';

/** A photo from the camera as it is sent: small enough for a poor connection, and without the place where it was taken. */
const asEvidence = (photo: Photo): Promise<Photo> =>
  shrinkPhoto(photo, { ...resizeWithin(LONG_EDGE, photo), quality: JPEG_QUALITY });

/** Answers the file of a new photo; null when there is none, or nobody wants it any more. */
export async function captureDeliveryEvidence(shouldContinue: () => boolean): Promise<string | null> {
  const photo = await launchCamera(asEvidence, { purpose: 'delivery', shouldContinue });
  return photo?.uri ?? null;
}

/** Takes a photo, unless one is `taken` already, and stores it with the order. Null: there is none to store. */
export async function captureAndUploadDeliveryEvidence(
  purpose: EvidencePurpose,
  shouldContinue: () => boolean,
  taken: string | null = null,
): Promise<CodEvidence | null> {
  if (!shouldContinue()) return null;
  if (taken) return upload(purpose, taken);
  storage.set(CAPTURE_KEY, JSON.stringify(purpose)).catch(() => {}); // nobody waits for it
  try {
    const file = await captureDeliveryEvidence(shouldContinue);
    return file && shouldContinue() ? await upload(purpose, file) : null;
  } finally {
    forgetCapture();
  }
}

/**
 * Some phones end the app while the camera is open, each time. What it was opened for and its photo are still there when the
 * user is back at the order: the answered function stores the photo. Null: there is none.
 */
export async function interruptedDeliveryEvidence(orderId: string): Promise<(() => Promise<CodEvidence>) | null> {
  const purpose = readPurpose(await resolveWithin(storage.get(CAPTURE_KEY), STORAGE_LIMIT_MS, null));
  if (purpose?.orderId !== orderId) return null;
  forgetCapture();
  const photo = await photoTakenBefore().catch(() => null);
  return photo && (async () => upload(purpose, (await asEvidence(photo)).uri));
}

interface UnsentPhoto {
  file: string;
  isSameSession(): boolean;
}

/** The photos that did not arrive, by what they are for. */
const unsentPhotos = createStore<Record<string, UnsentPhoto | null>>(() => ({}));

const subjectOf = ({ orderId, stepId }: Pick<EvidencePurpose, 'orderId' | 'stepId'>) => stepId ?? orderId;

/** The file of a photo that was taken for this and did not arrive: what it shows may be over, so nobody has to take it again. */
export function useUnsentEvidence(purpose: Pick<EvidencePurpose, 'orderId' | 'stepId'>): string | null {
  const photo = useStore(unsentPhotos, (photos) => photos[subjectOf(purpose)]);
  return photo?.isSameSession() ? photo.file : null;
}

/** A photo that does not arrive is kept for the next try. */
async function upload(purpose: EvidencePurpose, file: string): Promise<CodEvidence> {
  const { orderId, kind } = purpose;
  const keep = (photo: UnsentPhoto | null) => unsentPhotos.setState({ [subjectOf(purpose)]: photo });
  const isSameSession = captureApiAuthSession();
  try {
    const stored = await lastingUpload((signal) => deliveryCodService.uploadEvidence(orderId, kind, file, signal));
    keep(null);
    return stored;
  } catch (error) {
    const text = isDeliveryResultUncertain(error) ? deliveryFailureText(error, 'Chưa gửi được ảnh.') : null;
    keep(text ? { file, isSameSession } : null);
    throw text ? new DeliveryRefusal(text) : error;
  }
}

const forgetCapture = () => void storage.remove(CAPTURE_KEY).catch(() => {});

function readPurpose(text: string | null): EvidencePurpose | null {
  try {
    const stored: unknown = JSON.parse(text ?? 'null');
    return isRecord(stored) && stored.orderId && stored.kind ? (stored as unknown as EvidencePurpose) : null;
  } catch {
    return null;
  }
}
