import type { ProfileReviewView, RiderReviewChange } from '@/account/review/riderReviewModel';
import {
  RiderReviewConflictError,
  riderIdentityService,
  riderReviewService,
} from '@/account/review/riderReviewService';
import { answerStatus, wasRefused } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { wasNeverSent } from '@/core/network/actionFailures';
import { lastingRequest, lastingUpload, waitUntilAwake } from '@/core/network/lastingRequest';
import { randomUUID } from '@/platform/crypto';
import { canSendDocuments, type DocumentsDraft, documentChanges } from './documentsDraft';

/**
 * The last submission of a form. If the same changes are sent again, they keep its id, so that they count only once.
 */
export interface DocumentsSubmission {
  id: string;
  changes: readonly RiderReviewChange[];
  /** It is not known yet whether it was saved. */
  isOpen: boolean;
}

export interface SendingDocuments {
  draft(): DocumentsDraft;
  /** Bases the entries on a newer review. */
  moveOnto(view: ProfileReviewView): void;
  noteUploaded(file: string, reference: string): void;
  submission(): DocumentsSubmission | null;
  setSubmission(submission: DocumentsSubmission): void;
}

/**
 * Sends the changes of a form, and answers the review that has them. An earlier submission without an answer is settled
 * first; null if it never arrived and there is nothing else to send. Fails with `RiderReviewConflictError` if the
 * review has changed: the rider must look at it before anything more is sent.
 */
export async function submitDocuments(form: SendingDocuments): Promise<ProfileReviewView | null> {
  const saved = await settle(form);
  if (saved) return saved;
  if (!canSendDocuments(form.draft())) return null;

  const changes = await uploadPhotos(form);
  const earlier = form.submission();
  const id = earlier && isSame(earlier.changes, changes) ? earlier.id : randomUUID();
  const isSameSession = captureApiAuthSession();
  form.setSubmission({ id, changes, isOpen: true });
  const { base } = form.draft();
  const submit = () =>
    lastingRequest((signal) => riderReviewService.submitBatch(base, changes, id, signal, isSameSession));
  try {
    return await submit().catch((error) => {
      if (answerStatus(error) !== 409) throw error;
      return submit(); // 409 can mean that an operator decided another field just now: send once more
    });
  } catch (error) {
    if (isRefusal(error) || wasNeverSent(error)) {
      form.setSubmission({ id, changes, isOpen: false });
      if (answerStatus(error) === 409) await readAgain(form);
      throw error;
    }
    await waitUntilAwake(error);
    const recorded = await receiptOf(id).catch(() => null);
    if (!recorded) throw error;
    return recorded;
  }
}

/**
 * Settles an earlier submission without an answer: answers the review that has it. Null if there was none, or if it
 * never arrived.
 */
async function settle(form: SendingDocuments): Promise<ProfileReviewView | null> {
  const earlier = form.submission();
  if (!earlier?.isOpen) return null;
  const view = await receiptOf(earlier.id);
  form.setSubmission({ ...earlier, isOpen: false });
  if (view && !isSame(earlier.changes, documentChanges(form.draft()))) throw new RiderReviewConflictError(view);
  return view;
}

/** Uploads the photos one after the other. Photos that are already on the server are not sent again. */
async function uploadPhotos(form: SendingDocuments): Promise<RiderReviewChange[]> {
  const { files, values } = form.draft();
  for (const file of Object.values(files).filter((taken) => Object.values(values).includes(taken))) {
    form.noteUploaded(file, await lastingUpload((signal) => riderIdentityService.uploadImage(file, signal)));
  }
  return documentChanges(form.draft());
}

const receiptOf = (id: string) => lastingRequest((signal) => riderReviewService.receipt(id, signal));

async function readAgain(form: SendingDocuments): Promise<void> {
  const view = await lastingRequest((signal) => riderReviewService.get(signal)).catch(() => null);
  if (view) form.moveOnto(view);
}

export const isSame = (one: readonly RiderReviewChange[], other: readonly RiderReviewChange[]): boolean =>
  JSON.stringify(one) === JSON.stringify(other);

/** Whether the server has refused the changes for good. */
const isRefusal = (error: unknown): boolean =>
  error instanceof RiderReviewConflictError || (wasRefused(error) && answerStatus(error) !== 429);
