import { useEffect, useState } from 'react';
import { type StoreApi, useStore } from 'zustand';
import type { ProfileReviewView } from '@/account/review/riderReviewModel';
import { riderDocumentPending } from '@/account/review/riderReviewRules';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { useLatest } from '@/platform/useLatest';
import {
  changedDocumentKeys,
  type DocumentsDraft,
  documentChanges,
  documentFields,
  noteUploaded,
} from './documentsDraft';
import { type DocumentsSubmission, isSame, type SendingDocuments, submitDocuments } from './documentsSubmission';

export interface DocumentsState {
  /** Otherwise the form only shows what is on record. */
  isEditing: boolean;
  draft: DocumentsDraft;
  submission: DocumentsSubmission | null;
}

interface Options {
  /** The review as the screen has it. A newer one moves below the entries, or shows that a send was saved after all. */
  view: ProfileReviewView;
  /** The form has read a newer review by itself. */
  onRead(view: ProfileReviewView): void;
  /** The review holds what was entered, and the rider is at the form. */
  onSaved(view: ProfileReviewView): void;
  onFailed(error: unknown): void;
  /** While the rider was editing, the section has gone under review elsewhere: it takes no changes now. */
  onOvertaken(): void;
}

/** Sends a section of the rider's documents. What has begun runs to its end, also while another app is in front. */
export function useDocumentsSending(store: StoreApi<DocumentsState>, options: Options) {
  const { view, onSaved, onFailed } = options;
  const latest = useLatest(options);
  const [sender] = useState<SendingDocuments>(() => {
    const change = (draft: DocumentsDraft) => store.setState({ draft });
    const draft = () => store.getState().draft;
    return {
      draft,
      moveOnto(base) {
        change({ ...draft(), base });
        latest.current.onRead(base);
      },
      noteUploaded: (file, reference) => change(noteUploaded(draft(), file, reference)),
      submission: () => store.getState().submission,
      setSubmission: (submission) => store.setState({ submission }),
    };
  });
  const { busy, run } = useLastingAction<'submit', ProfileReviewView>({
    failure: 'Chưa gửi được hồ sơ.',
    onDone: onSaved,
    onFailed,
  });
  const isOpen = useStore(store, ({ submission }) => submission?.isOpen ?? false);

  useEffect(() => {
    if (busy) return;
    const isSaved = followReview(store, view);
    const { isEditing, draft } = store.getState();
    if (isSaved) void run('submit', async () => view);
    else if (isEditing && riderDocumentPending(view, draft.section)) latest.current.onOvertaken();
  }, [busy, latest, run, store, view]);

  return {
    isSending: busy !== null,
    /** Nobody knows yet whether the last send was saved. */
    isOpen,
    send: () => run('submit', () => submitDocuments(sender)),
    moveOnto: sender.moveOnto,
  };
}

/** Answers whether the newer review holds the last send, and nothing has been entered since. */
function followReview(store: StoreApi<DocumentsState>, view: ProfileReviewView): boolean {
  const { draft, submission, isEditing } = store.getState();
  const { base, section } = draft;
  if (view === base || view.revision < base.revision) return false;

  const isPending = riderDocumentPending(view, section);
  if (submission?.isOpen) {
    const hasArrived = documentFields({ base: view, section }).some(({ requestId }) => requestId === submission.id);
    if (!hasArrived && !isPending) return false;
    if (hasArrived) store.setState({ submission: { ...submission, isOpen: false } });
    if (hasArrived && isSame(submission.changes, documentChanges(draft))) return true;
  }
  // Changes rest on the review that the rider has seen, until they cannot be sent any more.
  const isKept = isEditing && changedDocumentKeys(draft).length > 0 && !isPending;
  if (!isKept) store.setState({ draft: { ...draft, base: view } });
  return false;
}
