import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { PROFILE_UPDATE_UNCONFIRMED, REVIEW_CHANGED_ELSEWHERE } from '@/account/review/profileUpdate';
import type { ProfileReviewField, ProfileReviewView, RiderDocumentSection } from '@/account/review/riderReviewModel';
import { riderDocumentPending } from '@/account/review/riderReviewRules';
import { RiderReviewConflictError } from '@/account/review/riderReviewService';
import { extractApiError, extractFieldErrors } from '@/core/api/apiErrors';
import { useDossierPhoto } from '@/dossier/edit/useDossierPhoto';
import { showAlert } from '@/platform/alert';
import {
  changedDocumentKeys,
  type DocumentsDraft,
  documentChanges,
  documentEntries,
  documentErrors,
  documentFields,
  documentsDraft,
  enterDocument,
  enterPhoto,
  isNewDocument,
  refusedDocumentKeys,
  resumeDocuments,
} from './documentsDraft';
import { useDocumentMessages } from './useDocumentMessages';
import { type DocumentsState, useDocumentsSending } from './useDocumentsSending';

interface Options {
  /** The review as the screen has it. */
  view: ProfileReviewView;
  section: RiderDocumentSection;
  /** A notification is about these fields: the first comes into view. */
  focusKeys?: readonly string[];
  /** Gives a newer review to the screen. */
  onRead: (view: ProfileReviewView) => void;
  /** Called once the review has the entries. */
  onSubmitted: () => void;
}

const isPendingIn = (view: ProfileReviewView, { base, section }: DocumentsDraft) =>
  riderDocumentPending(view, section) || riderDocumentPending(base, section);

const newest = (one: ProfileReviewView, other: ProfileReviewView) => (one.revision > other.revision ? one : other);

/** One section of the rider's documents: shown as it is on record, edited, and sent as a whole. */
export function useDocumentsForm({ view, section, focusKeys = [], onRead, onSubmitted }: Options) {
  const [store] = useState(() =>
    createStore<DocumentsState>(() => {
      const draft = documentsDraft(view, section);
      return { draft, isEditing: isNewDocument(draft) && !isPendingIn(view, draft), submission: null };
    }),
  );
  const { isEditing, draft } = useStore(store);
  const messages = useDocumentMessages(isEditing ? [] : focusKeys);
  const change = (next: DocumentsDraft) => {
    const { values } = store.getState().draft;
    messages.clear(Object.keys(next.values).filter((key) => next.values[key] !== values[key]));
    store.setState({ draft: next });
  };

  const photo = useDossierPhoto({
    subject: `rider-documents:${section}`,
    fields: documentFields(draft),
    entries: () => documentEntries(store.getState().draft),
    resume: (entries, isUnchanged) =>
      store.setState({
        isEditing: !isPendingIn(view, draft),
        draft: resumeDocuments(store.getState().draft, entries, isUnchanged),
      }),
    put: ({ fieldKey }, file) => change(enterPhoto(store.getState().draft, fieldKey, file)),
  });

  /** Shows what is on record. The entries are kept until the rider can edit again. */
  const endEditing = () => {
    messages.clear();
    store.setState({ isEditing: false });
  };

  const fail = (error: unknown) => {
    if (error instanceof RiderReviewConflictError) {
      sending.moveOnto(error.view);
      if (riderDocumentPending(error.view, section)) endEditing();
      showAlert('Chưa gửi được hồ sơ', error.message);
      return;
    }
    const fieldErrors = extractFieldErrors(error);
    if (Object.keys(fieldErrors).length) messages.show(fieldErrors, store.getState().draft);
    else if (sending.isOpen) showAlert('Chưa xác nhận kết quả gửi', PROFILE_UPDATE_UNCONFIRMED);
    else showAlert('Chưa gửi được hồ sơ', extractApiError(error, 'Vui lòng thử lại.'));
  };

  const sending = useDocumentsSending(store, {
    view,
    onRead,
    onSaved(saved) {
      onRead(saved);
      store.setState({ isEditing: false, draft: documentsDraft(saved, section), submission: null });
      onSubmitted();
    },
    onFailed: fail,
    onOvertaken() {
      endEditing();
      messages.say(REVIEW_CHANGED_ELSEWHERE);
    },
  });

  const isPending = isPendingIn(view, draft);
  const isBusy = sending.isSending || photo.place !== null;
  const fields = documentFields(draft);
  const changedKeys = changedDocumentKeys(draft);
  const isLocked = (key: string) => !isEditing || isPending || !fields.find((field) => field.key === key)?.editable;

  return {
    section,
    isEditing,
    draft,
    fields,
    isNew: isNewDocument(draft),
    isRefused: refusedDocumentKeys(draft).length > 0,
    isPending,
    hasChanges: isEditing && changedKeys.length > 0,
    hasOpenSubmission: sending.isOpen,
    canSend: sending.isOpen || documentChanges(draft).length > 0,
    isSending: sending.isSending,
    /** The form takes no entries for now. */
    isBusy,
    isLocked,
    ...messages,
    /** The error at a field: what the form or the server has found, or why the value on record was refused. */
    errorOf: ({ key, reason }: ProfileReviewField): string | undefined =>
      messages.errors[key] || (isEditing && changedKeys.includes(key) ? undefined : reason || undefined),

    edit() {
      messages.clear();
      store.setState({ isEditing: true, draft: { ...draft, base: newest(draft.base, view) } });
    },

    /** Forgets what was entered, and shows what is on record. */
    drop() {
      messages.clear();
      store.setState({ isEditing: false, draft: documentsDraft(newest(draft.base, view), section) });
    },

    enter(key: string, value: string | null) {
      if (!isBusy && !isLocked(key)) change(enterDocument(store.getState().draft, key, value));
    },

    /** The field whose photo is being taken. */
    photoKey: photo.place?.fieldKey,
    async takePhoto(key: string) {
      if (isBusy || isLocked(key)) return;
      try {
        await photo.take({ fieldKey: key, index: 0 });
      } catch (error) {
        showAlert('Chưa thêm được ảnh', extractApiError(error, 'Chưa thêm được ảnh. Vui lòng thử lại.'));
      }
    },

    async save() {
      const errors = documentErrors(draft);
      const isValid = Object.keys(errors).length === 0;
      if (!isValid) messages.show(errors, draft);
      // An earlier submission must be settled even if the entries are not valid.
      if (isValid || sending.isOpen) await sending.send();
    },
  };
}

export type DocumentsFormState = ReturnType<typeof useDocumentsForm>;
