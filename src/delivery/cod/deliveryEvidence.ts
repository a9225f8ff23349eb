import { createStore, useStore } from 'zustand';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { lastingUpload } from '@/core/network/lastingRequest';
import { takeCameraDraft } from '@/core/screen/cameraDraft';
import { type Photo, photoTakenBefore } from '@/platform/camera';
import { launchCamera } from '@/ui/photos/photoCapture';
import { resizeWithin } from '@/ui/photos/resizeWithin';
import { shrinkPhoto } from '@/ui/photos/shrinkPhoto';
import type { CodEvidence } from '../model/codRecords';
import { deliveryCodService } from '../store/codService';
import { DeliveryRefusal, deliveryFailureText } from '../store/deliveryFailures';

const LONG_EDGE = 1_600;
const JPEG_QUALITY = 0.75;
/** What a photo proves may be over by the time the user is back. */
const DRAFT_LIFETIME_MS = 24 * 3_600_000;

/** What a photo is taken for. */
interface EvidencePurpose {
  orderId: string;
  kind: CodEvidence['kind'];
  /** The step with money that it is to prove; none for a report about the order. */
  stepId?: string;
}

/** A photo from the camera as it is sent: small enough for a poor connection, and without the place where it was taken. */
const asEvidence = (photo: Photo): Promise<Photo> =>
  shrinkPhoto(photo, { ...resizeWithin(LONG_EDGE, photo), quality: JPEG_QUALITY });

/** Answers the file of a new photo; null when there is none, or nobody wants it any more. */
async function captureDeliveryEvidence(
  purpose: EvidencePurpose,
  shouldContinue: () => boolean,
): Promise<string | null> {
  const draft = { subject: draftSubject(purpose.orderId), entries: purpose, lifetimeMs: DRAFT_LIFETIME_MS };
  const photo = await launchCamera(asEvidence, { purpose: 'delivery', shouldContinue, draft });
  return photo?.uri ?? null;
}

/** Takes a photo, unless one is `taken` already, and stores it with the order. Null: there is none to store. */
export async function captureAndUploadDeliveryEvidence(
  purpose: EvidencePurpose,
  shouldContinue: () => boolean,
  taken: string | null = null,
): Promise<CodEvidence | null> {
  if (!shouldContinue()) return null;
  const file = taken ?? (await captureDeliveryEvidence(purpose, shouldContinue));
  return file && shouldContinue() ? upload(purpose, file) : null;
}

/**
 * Some phones end the app while the camera is open, each time. What it was opened for and its photo are still there when the
 * user is back at the order: the answered function stores the photo. Null: there is none.
 */
export async function interruptedDeliveryEvidence(orderId: string): Promise<(() => Promise<CodEvidence>) | null> {
  const purpose = await takeCameraDraft<EvidencePurpose>(draftSubject(orderId));
  const photo = purpose && (await photoTakenBefore().catch(() => null));
  return photo && (async () => upload(purpose, (await asEvidence(photo)).uri));
}

const draftSubject = (orderId: string) => `delivery:${orderId}`;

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
    const text = deliveryFailureText(error, 'Chưa gửi được ảnh.');
    if (text === null) throw error;
    keep({ file, isSameSession });
    throw new DeliveryRefusal(text); // no money was on its way, so that nothing is uncertain
  }
}
