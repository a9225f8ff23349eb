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
/** What a photo proves may be over by the time the user is back. */
const DRAFT_LIFETIME_MS = 24 * 3_600_000;

/** What a photo is taken for. */
interface EvidenceSubject {
  orderId: string;
  /** The step with money that it is to prove; none for a report about the order. */
  stepId?: string;
}

interface EvidencePurpose extends EvidenceSubject {
  kind: CodEvidence['kind'];
}

/** A photo from the camera as it is sent: small enough for a poor connection, and without the place where it was taken. */
const asEvidence = (photo: Photo): Promise<Photo> =>
  shrinkPhoto(photo, { ...resizeWithin(LONG_EDGE, photo), quality: JPEG_QUALITY });

/** A photo until it has arrived, and what was entered beside it. */
interface KeptPhoto<Entries> {
  purpose: EvidencePurpose;
  entries: Entries;
  /** None while the camera is open. Empty: the phone has emptied its cache. */
  file?: string;
}

type PhotoDraft<Entries> = CameraDraft<KeptPhoto<Entries>>;

/** Stores the photo that was taken while the phone had ended the app, or that an earlier visit still sends. Null: there is none. */
type StorePhoto = () => Promise<CodEvidence | null>;

/**
 * The photos of a form about an order. Some phones end the app while the camera is open, each time, and any phone may do so
 * before a photo has arrived: back at the form, `resume` gets the entries. A photo that was about to be sent is offered by
 * `useUnsentEvidence` then, and one that the camera has just taken waits for `storePhoto`.
 */
export function useDeliveryEvidence<Entries extends object>(
  form: string,
  resume: (entries: Entries, storePhoto: StorePhoto | null, isOnItsWay: boolean) => void,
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
    /** Takes a photo, unless one is `taken` already, and stores it with the order. Null: there is none to store. */
    async store(purpose: EvidencePurpose, entries: Entries, shouldContinue: () => boolean, taken: string | null) {
      if (!shouldContinue()) return null;
      const draft = draftOf({ purpose, entries });
      const file = taken ?? (await launchCamera(asEvidence, { purpose: 'delivery', shouldContinue, draft }))?.uri;
      return file && shouldContinue() ? upload(draft, file) : null;
    },
    /** The entries have arrived. */
    forgetEntries: () => void takeCameraDraft(subject),
    /** The next visit gets these with the photo that has not arrived yet. Without one it begins anew. */
    async leaveEntries(entries: Entries) {
      const kept = await takeCameraDraft<KeptPhoto<Entries>>(subject);
      if (!kept?.file || !knownPhoto(kept.purpose, kept.file)) return; // it has arrived meanwhile
      keepFile(draftOf({ purpose: kept.purpose, entries }), kept.file);
    },
  };
}

async function storeInterrupted(draft: PhotoDraft<object>): Promise<CodEvidence | null> {
  const shouldContinue = captureApiAuthSession();
  const photo = await interruptedPhoto(asEvidence, { shouldContinue });
  return photo && upload(draft, photo.uri);
}

/** A photo that has not arrived yet. */
interface KnownPhoto {
  file: string;
  /** Null: it is not on its way. */
  upload: Promise<CodEvidence> | null;
  /** It has failed to arrive, and is offered to be sent again. */
  isUnsent: boolean;
  isSameSession(): boolean;
}

/** The photo that was taken last for each step with money, and for the reports of each order, until it has arrived. */
const photos = createStore<Record<string, KnownPhoto | null>>(() => ({}));

const keyOf = ({ orderId, stepId }: EvidenceSubject) => stepId ?? orderId;

function knownPhoto(subject: EvidenceSubject, file: string): KnownPhoto | null {
  const photo = photos.getState()[keyOf(subject)];
  return photo?.file === file ? photo : null;
}

const setPhoto = (subject: EvidenceSubject, photo: KnownPhoto | null) => photos.setState({ [keyOf(subject)]: photo });

/** The file of a photo that did not arrive: what it shows may be over, so nobody has to take it again. */
export function useUnsentEvidence(subject: EvidenceSubject): string | null {
  const photo = useStore(photos, (known) => known[keyOf(subject)]);
  return photo?.isUnsent && photo.isSameSession() ? photo.file : null;
}

export const useIsEvidenceOnItsWay = (subject: EvidenceSubject): boolean =>
  useStore(photos, (known) => Boolean(known[keyOf(subject)]?.upload));

function offerAgain(draft: PhotoDraft<object>, file: string) {
  keepFile(draft, file);
  setPhoto(draft.entries.purpose, { file, upload: null, isUnsent: true, isSameSession: captureApiAuthSession() });
}

/** Nobody waits for it: without the phone's storage the photo is kept as long as the app lives. */
const keepFile = (draft: PhotoDraft<object>, file: string) =>
  void keepCameraDraft({ ...draft, entries: { ...draft.entries, file } }).catch(() => {});

/** Whoever left the order and is back waits for the photo that is on its way, in place of sending it twice. */
function upload(draft: PhotoDraft<object>, file: string): Promise<CodEvidence> {
  keepFile(draft, file);
  const { purpose } = draft.entries;
  const known = knownPhoto(purpose, file);
  if (known?.upload) return known.upload;
  const stored = send(draft, file);
  setPhoto(purpose, {
    file,
    upload: stored,
    isUnsent: known?.isUnsent ?? false, // its button stays while it is sent again
    isSameSession: captureApiAuthSession(),
  });
  return stored;
}

/** A photo that does not arrive is kept for the next try, unless another one was taken since. */
async function send({ subject, entries: { purpose } }: PhotoDraft<object>, file: string): Promise<CodEvidence> {
  try {
    const { orderId, kind } = purpose;
    const stored = await lastingUpload((signal) => deliveryCodService.uploadEvidence(orderId, kind, file, signal));
    if (knownPhoto(purpose, file)) setPhoto(purpose, null);
    announce('Đã lưu ảnh');
    void takeCameraDraft(subject); // unless another camera was opened since
    return stored;
  } catch (error) {
    const photo = knownPhoto(purpose, file);
    if (photo) setPhoto(purpose, { ...photo, upload: null, isUnsent: true });
    const text = deliveryFailureText(error, 'Chưa gửi được ảnh.');
    if (text === null) throw error;
    throw new DeliveryRefusal(text); // no money was on its way, so that nothing is uncertain
  }
}
