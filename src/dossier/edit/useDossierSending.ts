import { useEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { useLatest } from '@/platform/useLatest';
import type { DossierSubmission, DriverOnboardingView } from '../fields/dossierRecords';
import {
  type FormEntries,
  type OpenSubmission,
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
  /** The form has read a newer one. */
  onReloaded(view: DriverOnboardingView): void;
  /** The dossier holds what was entered, and the driver is at the form. */
  onSaved(view: DriverOnboardingView): void;
  onFailed(error: unknown): void;
}

/** Sends what a form has entered into the dossier. `entries` count as they were given first. */
export function useDossierSending(entries: FormEntries, options: Options) {
  const { view, failure, onSaved, onFailed } = options;
  const latest = useLatest(options);
  const [form] = useState<SendingForm>(() => ({
    ...entries,
    newest: () => latest.current.view,
    onRead: (read) => latest.current.onReloaded(read),
  }));
  const { busy, run, isRunning } = useLastingAction({
    failure,
    onDone(saved: DriverOnboardingView) {
      if (form.base() !== saved) form.moveOnto(saved);
      onSaved(saved);
    },
    onFailed,
  });
  const [submission] = useState(() => createStore<{ open: DossierSubmission | null }>(() => ({ open: null })));
  const hasOpenSubmission = useStore(submission, ({ open }) => open !== null);

  const [sending] = useState(() => {
    const open: OpenSubmission = {
      get: () => submission.getState().open,
      set: (sent) => submission.setState({ open: sent }),
    };
    return {
      /** The proof of an e-mail address goes with its change. */
      send: (emailVerificationProof?: string) =>
        run('save', () => sendDossierChanges(form, open, emailVerificationProof)),
      /** True: the last send was saved, and the form is done. */
      follow(newer: DriverOnboardingView): boolean {
        const isDone = settleDossierSubmission(form, open, newer);
        if (!isDone && form.base() !== newer && !wouldReplaceUnseen(form, newer)) form.moveOnto(newer);
        return isDone;
      },
    };
  });

  useEffect(() => {
    const { applicationId, revision } = form.base();
    const isNewer = view.applicationId === applicationId && view.revision > revision;
    if (!busy && isNewer && sending.follow(view)) void run('save', async () => view);
  }, [busy, form, run, sending, view]);

  return { busy, isSending: isRunning, hasOpenSubmission, send: sending.send };
}
