import { useEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { useLastingAction } from '@/core/screen/useLastingAction';
import type { DossierSubmission, DriverOnboardingView } from '../fields/dossierRecords';
import {
  type OpenSubmission,
  readDossierAgain,
  type SendingForm,
  sendDossierChanges,
  settleDossierSubmission,
  wouldReplaceUnseen,
} from './dossierSending';

interface Options {
  /** The dossier as the screen has it. A newer one moves below the entries, or shows that a send was saved after all. */
  view: DriverOnboardingView;
  /** The form's words for a send that failed without a reason. */
  failure: string;
  /** The dossier holds what was entered, and the driver is at the form. */
  onSaved(view: DriverOnboardingView): void;
  onFailed(error: unknown, of: 'save' | 'reload'): void;
}

/** Sends what a form has entered into the dossier. `form` must be the same object for as long as the form is shown. */
export function useDossierSending(form: SendingForm, { view, failure, onSaved, onFailed }: Options) {
  const { busy, run, isRunning } = useLastingAction({ failure, onDone: onSaved, onFailed });
  const [submission] = useState(() => createStore<{ open: DossierSubmission | null }>(() => ({ open: null })));
  const hasOpenSubmission = useStore(submission, ({ open }) => open !== null);

  const [sending] = useState(() => {
    const open: OpenSubmission = {
      get: () => submission.getState().open,
      set: (sent) => submission.setState({ open: sent }),
    };
    /** True: the last send was saved, and the form is done. */
    const follow = (newer: DriverOnboardingView) => {
      const isDone = settleDossierSubmission(form, open, newer);
      if (!isDone && form.base() !== newer && !wouldReplaceUnseen(form, newer)) form.moveOnto(newer);
      return isDone;
    };
    return {
      /** The proof of an e-mail address goes with its change. */
      send: (emailVerificationProof?: string) =>
        run('save', () => sendDossierChanges(form, open, emailVerificationProof)),
      /** After a failed reading. The entries stay. */
      reload: () =>
        run('reload', async () => {
          const read = await readDossierAgain(form, open);
          return follow(read) ? read : null;
        }),
      follow,
    };
  });

  useEffect(() => {
    const { applicationId, revision } = form.base();
    const isNewer = view.applicationId === applicationId && view.revision > revision;
    if (!busy && isNewer && sending.follow(view)) void run('save', async () => view);
  }, [busy, form, run, sending, view]);

  return { busy, isSending: isRunning, hasOpenSubmission, send: sending.send, reload: sending.reload };
}
