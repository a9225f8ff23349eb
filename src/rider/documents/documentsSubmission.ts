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

/** The last send of a form. The same changes keep its id: however often they are sent, they count once. */
export interface DocumentsSubmission {
  id: string;
  changes: readonly RiderReviewChange[];
  /** Nobody knows yet whether it was saved. */
  isOpen: boolean;
}

export interface SendingDocuments {
  draft(): DocumentsDraft;
  /** Lets the entries rest on a newer review. */
  moveOnto(view: ProfileReviewView): void;
  noteUploaded(file: string, reference: string): void;
  submission(): DocumentsSubmission | null;
  setSubmission(submission: DocumentsSubmission): void;
}

/**
 * Sends what a form holds, and answers the review that has it; null when there was only an earlier send to settle, and it
 * never came. Fails with `RiderReviewConflictError` when the review has moved on: the rider looks at it before anything more
 * is sent.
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

/** What became of an earlier send whose answer was lost; null: there was none, or it never came. */
async function settle(form: SendingDocuments): Promise<ProfileReviewView | null> {
  const earlier = form.submission();
  if (!earlier?.isOpen) return null;
  const view = await receiptOf(earlier.id);
  form.setSubmission({ ...earlier, isOpen: false });
  if (view && !isSame(earlier.changes, documentChanges(form.draft()))) throw new RiderReviewConflictError(view);
  return view;
}

/** One after the other; one that is on the server already is not sent again. */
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

/** The server has decided, and will not save the changes. */
const isRefusal = (error: unknown): boolean =>
  error instanceof RiderReviewConflictError || (wasRefused(error) && answerStatus(error) !== 429);
