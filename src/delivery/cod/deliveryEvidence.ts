import { createStore, useStore } from 'zustand';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { lastingUpload } from '@/core/network/lastingRequest';
import { type CameraDraft, keepCameraDraft, takeCameraDraft } from '@/core/screen/cameraDraft';
import { useCameraDraft } from '@/core/screen/useCameraDraft';
import { announce } from '@/platform/announce';
import type { Photo } from '@/platform/camera';
import { interruptedPhoto, launchCamera } from '@/ui/photos/photoCapture';
import { resizeWithin } from '@/ui/photos/resizeWithin';
import { shrinkPhoto } from '@/ui/photos/shrinkPhoto';
import type { CodEvidence } from '../model/codRecords';
import { deliveryCodService } from '../store/codService';
import { DeliveryRefusal, deliveryFailureText } from '../store/deliveryFailures';

const LONG_EDGE = 1_600;
const JPEG_QUALITY = 0.75;
/** How long an unsent photo is kept. The user may be unable to take it again. */
const DRAFT_LIFETIME_MS = 24 * 3_600_000;

/** What a photo is taken for. */
interface EvidenceSubject {
  orderId: string;
  /** The step with money that the photo proves. Absent for a report about the order. */
  stepId?: string;
}

interface EvidencePurpose extends EvidenceSubject {
  kind: CodEvidence['kind'];
}

/** Prepares a photo from the camera: small enough for a poor connection, and without the place where it was taken. */
const asEvidence = (photo: Photo): Promise<Photo> =>
  shrinkPhoto(photo, { ...resizeWithin(LONG_EDGE, photo), quality: JPEG_QUALITY });

/** What the phone stores until the photo is uploaded, with the entries of its form. */
interface KeptPhoto<Entries> {
  purpose: EvidencePurpose;
  entries: Entries;
  /** Absent while the camera is open. Empty if the phone has deleted the file from its cache. */
  file?: string;
}

type PhotoDraft<Entries> = CameraDraft<KeptPhoto<Entries>>;

/**
 * Uploads the photo that was taken before the phone ended the app, or waits for the upload that an earlier visit has
 * started. Null if there is no photo.
 */
type StorePhoto = () => Promise<CodEvidence | null>;

/**
 * The photos of a form about an order. Some phones end the app each time the camera is open, and any phone may do so
 * before a photo is uploaded. When the form opens again, `resume` gets its entries. A photo that the camera has just
 * taken is uploaded by `storePhoto`. A photo whose upload was interrupted is offered by `useUnsentEvidence`.
 */
export function useDeliveryEvidence<Entries extends object>(
  form: string,
  resume: (entries: Entries, storePhoto: StorePhoto | null, isUploading: boolean) => void,
) {
  const draftOf = (kept: KeptPhoto<Entries>): PhotoDraft<Entries> => ({
    subject,
    entries: kept,
    lifetimeMs: DRAFT_LIFETIME_MS,
  });
  const subject: string = useCameraDraft<KeptPhoto<Entries>>(form, (kept) => {
    const { purpose, entries, file } = kept;
    const draft = draftOf({ purpose, entries });
    if (file === undefined) return resume(entries, () => storeInterrupted(draft), false);
    if (knownPhoto(purpose, file)?.upload) return resume(entries, () => upload(draft, file), true);
    if (file) offerAgain(draft, file);
    resume(entries, null, false);
  });

  return {
    /** Uploads the photo `taken`, or takes one first if that is null. Returns null if there is no photo. */
    async store(purpose: EvidencePurpose, entries: Entries, shouldContinue: () => boolean, taken: string | null) {
      if (!shouldContinue()) return null;
      const draft = draftOf({ purpose, entries });
      const file = taken ?? (await launchCamera(asEvidence, { purpose: 'delivery', shouldContinue, draft }))?.uri;
      return file && shouldContinue() ? upload(draft, file) : null;
    },
    /** Call this once the entries have been sent. */
    forgetEntries: () => void takeCameraDraft(subject),
    /**
     * Keeps the entries for the next visit if there is a photo that is not uploaded yet. If there is none, the next
     * visit begins with an empty form.
     */
    async leaveEntries(entries: Entries) {
      const kept = await takeCameraDraft<KeptPhoto<Entries>>(subject);
      if (!kept?.file || !knownPhoto(kept.purpose, kept.file)) return; // no photo, or it is uploaded
      keepFile(draftOf({ purpose: kept.purpose, entries }), kept.file);
    },
  };
}

async function storeInterrupted(draft: PhotoDraft<object>): Promise<CodEvidence | null> {
  const shouldContinue = captureApiAuthSession();
  const photo = await interruptedPhoto(asEvidence, { shouldContinue });
  return photo && upload(draft, photo.uri);
}

/** A photo that is not uploaded yet. */
interface KnownPhoto {
  file: string;
  /** Null while it is not being uploaded. */
  upload: Promise<CodEvidence> | null;
  /** The upload has failed, and the user can send the photo again. */
  isUnsent: boolean;
  isSameSession(): boolean;
}

/** The latest photo of each step with money, and of the reports of each order, until it is uploaded. */
const photos = createStore<Record<string, KnownPhoto | null>>(() => ({}));

const keyOf = ({ orderId, stepId }: EvidenceSubject) => stepId ?? orderId;

function knownPhoto(subject: EvidenceSubject, file: string): KnownPhoto | null {
  const photo = photos.getState()[keyOf(subject)];
  return photo?.file === file ? photo : null;
}

const setPhoto = (subject: EvidenceSubject, photo: KnownPhoto | null) => photos.setState({ [keyOf(subject)]: photo });

/** The file of a photo whose upload has failed. It can be sent again, because it may be too late for a new one. */
export function useUnsentEvidence(subject: EvidenceSubject): string | null {
  const photo = useStore(photos, (known) => known[keyOf(subject)]);
  return photo?.isUnsent && photo.isSameSession() ? photo.file : null;
}

export const useIsEvidenceUploading = (subject: EvidenceSubject): boolean =>
  useStore(photos, (known) => Boolean(known[keyOf(subject)]?.upload));

function offerAgain(draft: PhotoDraft<object>, file: string) {
  keepFile(draft, file);
  setPhoto(draft.entries.purpose, { file, upload: null, isUnsent: true, isSameSession: captureApiAuthSession() });
}

/** If the phone cannot store the photo's draft, the photo is kept only as long as the app runs. */
const keepFile = (draft: PhotoDraft<object>, file: string) =>
  void keepCameraDraft({ ...draft, entries: { ...draft.entries, file } }).catch(() => {});

/**
 * Uploads a photo. If it is being uploaded already, because the user has left the order and returned, that upload is
 * returned.
 */
function upload(draft: PhotoDraft<object>, file: string): Promise<CodEvidence> {
  keepFile(draft, file);
  const { purpose } = draft.entries;
  const known = knownPhoto(purpose, file);
  if (known?.upload) return known.upload;
  const stored = send(draft, file);
  setPhoto(purpose, {
    file,
    upload: stored,
    isUnsent: known?.isUnsent ?? false, // the button for sending it again stays during the upload
    isSameSession: captureApiAuthSession(),
  });
  return stored;
}

/** If the upload fails, the photo is kept to be sent again, unless a newer one was taken. */
async function send({ subject, entries: { purpose } }: PhotoDraft<object>, file: string): Promise<CodEvidence> {
  try {
    const { orderId, kind } = purpose;
    const stored = await lastingUpload((signal) => deliveryCodService.uploadEvidence(orderId, kind, file, signal));
    if (knownPhoto(purpose, file)) setPhoto(purpose, null);
    announce('Đã lưu ảnh');
    void takeCameraDraft(subject); // deletes the draft, unless a newer one has replaced it
    return stored;
  } catch (error) {
    const photo = knownPhoto(purpose, file);
    if (photo) setPhoto(purpose, { ...photo, upload: null, isUnsent: true });
    const text = deliveryFailureText(error, 'Chưa gửi được ảnh.');
    if (text === null) throw error;
    throw new DeliveryRefusal(text); // not an uncertain outcome: an upload moves no money
  }
}
