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
  /** If false, the form only shows what is on record. */
  isEditing: boolean;
  draft: DocumentsDraft;
  submission: DocumentsSubmission | null;
}

interface Options {
  /**
   * The review of the screen. When a newer one comes, the entries are based on it, or it shows that a submission
   * without an answer was saved.
   */
  view: ProfileReviewView;
  /** The form has read a newer review by itself. */
  onRead(view: ProfileReviewView): void;
  /** Called once the review has the entries and the rider is at the form. */
  onSaved(view: ProfileReviewView): void;
  onFailed(error: unknown): void;
  /** Called if the section has gone under review elsewhere while the rider was editing it: it cannot be changed now. */
  onOvertaken(): void;
}

/**
 * Sends a section of the rider's documents. A send that has begun runs to its end, even while another app is in front.
 */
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
    /** It is not known yet whether the last submission was saved. */
    isOpen,
    send: () => run('submit', () => submitDocuments(sender)),
    moveOnto: sender.moveOnto,
  };
}

/** Takes a newer review. Answers whether it has the last submission, with nothing entered since. */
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
  // Changes stay based on the review that the rider has seen, unless they can no longer be sent.
  const isKept = isEditing && changedDocumentKeys(draft).length > 0 && !isPending;
  if (!isKept) store.setState({ draft: { ...draft, base: view } });
  return false;
}
