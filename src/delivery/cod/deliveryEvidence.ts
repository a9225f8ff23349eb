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
interface EvidencePurpose {
  orderId: string;
  kind: CodEvidence['kind'];
  /** The step with money that it is to prove; none for a report about the order. */
  stepId?: string;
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
    if (uploads.has(file)) return resume(entries, () => upload(draft, file), true);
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
      if (kept?.file && !hasArrived(kept)) keepFile(draftOf({ purpose: kept.purpose, entries }), kept.file);
    },
  };
}

async function storeInterrupted(draft: PhotoDraft<object>): Promise<CodEvidence | null> {
  const shouldContinue = captureApiAuthSession();
  const photo = await interruptedPhoto(asEvidence, { shouldContinue });
  return photo && upload(draft, photo.uri);
}

interface UnsentPhoto {
  file: string;
  isSameSession(): boolean;
}

/** The photos that did not arrive, by what they are for. */
const unsentPhotos = createStore<Record<string, UnsentPhoto | null>>(() => ({}));

/** It may arrive while the phone's storage is read. */
const hasArrived = ({ purpose, file = '' }: KeptPhoto<object>) =>
  !uploads.has(file) && unsentPhotos.getState()[subjectOf(purpose)]?.file !== file;

const subjectOf = ({ orderId, stepId }: Pick<EvidencePurpose, 'orderId' | 'stepId'>) => stepId ?? orderId;

/** The file of a photo that was taken for this and did not arrive: what it shows may be over, so nobody has to take it again. */
export function useUnsentEvidence(purpose: Pick<EvidencePurpose, 'orderId' | 'stepId'>): string | null {
  const photo = useStore(unsentPhotos, (photos) => photos[subjectOf(purpose)]);
  return photo?.isSameSession() ? photo.file : null;
}

const remember = (purpose: EvidencePurpose, photo: UnsentPhoto | null) =>
  unsentPhotos.setState({ [subjectOf(purpose)]: photo });

function offerAgain(draft: PhotoDraft<object>, file: string) {
  keepFile(draft, file);
  remember(draft.entries.purpose, { file, isSameSession: captureApiAuthSession() });
}

/** Nobody waits for it: without the phone's storage the photo is kept as long as the app lives. */
const keepFile = (draft: PhotoDraft<object>, file: string) =>
  void keepCameraDraft({ ...draft, entries: { ...draft.entries, file } }).catch(() => {});

/** What is on its way, by the photo's file. */
const uploads = new Map<string, Promise<CodEvidence>>();

/** The file that was sent last and is on its way, by what it is for. */
const sentFiles = createStore<Record<string, string | null>>(() => ({}));

export const useIsEvidenceOnItsWay = (purpose: Pick<EvidencePurpose, 'orderId' | 'stepId'>): boolean =>
  useStore(sentFiles, (files) => Boolean(files[subjectOf(purpose)]));

/** Whoever left the order and is back waits for the photo that is on its way, in place of sending it twice. */
function upload(draft: PhotoDraft<object>, file: string): Promise<CodEvidence> {
  keepFile(draft, file);
  const begun = uploads.get(file);
  if (begun) return begun;
  const subject = subjectOf(draft.entries.purpose);
  const stored = send(draft, file).finally(() => {
    uploads.delete(file);
    if (sentFiles.getState()[subject] === file) sentFiles.setState({ [subject]: null });
  });
  uploads.set(file, stored);
  sentFiles.setState({ [subject]: file });
  return stored;
}

/** A photo that does not arrive is kept for the next try. */
async function send({ subject, entries: { purpose } }: PhotoDraft<object>, file: string): Promise<CodEvidence> {
  const isSameSession = captureApiAuthSession();
  try {
    const { orderId, kind } = purpose;
    const stored = await lastingUpload((signal) => deliveryCodService.uploadEvidence(orderId, kind, file, signal));
    remember(purpose, null);
    announce('Đã lưu ảnh');
    void takeCameraDraft(subject); // unless another camera was opened since
    return stored;
  } catch (error) {
    const text = deliveryFailureText(error, 'Chưa gửi được ảnh.');
    if (text === null) throw error;
    remember(purpose, { file, isSameSession });
    throw new DeliveryRefusal(text); // no money was on its way, so that nothing is uncertain
  }
}
