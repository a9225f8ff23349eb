import { useEffect, useState } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { useLastingAction } from '@/core/screen/useLastingAction';
import { useLatest } from '@/platform/useLatest';
import type { DossierSubmission, DriverOnboardingView } from '../fields/dossierRecords';
import { hidesNewValue, isEntryClosed } from '../rules/changedElsewhere';
import type { DossierEntry, FormRules } from '../rules/formRules';
import type { FormMessages } from './dossierFormMessages';
import { type OpenSubmission, type SendingForm, sendDossierChanges, settleDossierSubmission } from './dossierSending';

interface Options {
  /**
   * The screen's current dossier. If it is newer, the form is based on it, or it shows that a send was saved after all.
   */
  view: DriverOnboardingView;
  /** The error text for a send that failed without a reason. */
  failure: string;
  /** The registration section, if the form sends a whole one. */
  section?: string;
  /** Called with a newer dossier that the form has read. */
  onReloaded(view: DriverOnboardingView): void;
  /** Called once the dossier contains the entries, and the driver is at the form. */
  onSubmitted(view: DriverOnboardingView): void;
}

/** Sends the entries of a dossier form. Until then the form follows the changes of the dossier. */
export function useDossierSending<Form extends DossierEntry>(
  store: StoreApi<Form>,
  rules: FormRules<Form>,
  messages: FormMessages,
  options: Options,
) {
  const { view, failure, section, onSubmitted } = options;
  const latest = useLatest(options);
  const [form] = useState((): SendingForm => {
    const shown = () => rules.shown(store.getState());
    return {
      section,
      base: () => store.getState().view ?? latest.current.view,
      newest: () => latest.current.view,
      onRead: (read) => latest.current.onReloaded(read),
      changedKeys: () => rules.changedKeys(shown()),
      changes: () => rules.changes(shown()),
      noteUploaded(file, path) {
        const noted = rules.noteUploaded?.(store.getState(), file, path);
        if (noted) store.setState(noted, true);
      },
      moveOnto(read) {
        const before = store.getState();
        const after = rules.moveOnto(before, read);
        store.setState(after, true);
        const hasClosedEntry = isEntryClosed(rules, before, after);
        if (hasClosedEntry) messages.showClosedEntry();
        return hasClosedEntry;
      },
    };
  });
  const { busy, run, isRunning } = useLastingAction({
    failure,
    onDone(saved: DriverOnboardingView) {
      if (form.base() !== saved) form.moveOnto(saved);
      messages.clear();
      onSubmitted(saved);
    },
    onFailed: (error) => messages.showFailure(error, failure),
  });
  const [submission] = useState(() => createStore<{ open: DossierSubmission | null }>(() => ({ open: null })));
  const hasOpenSubmission = useStore(submission, ({ open }) => open !== null);

  const [sending] = useState(() => {
    const open: OpenSubmission = {
      get: () => submission.getState().open,
      set: (sent) => submission.setState({ open: sent }),
    };
    return {
      /** A changed e-mail address needs its proof. */
      send: (emailVerificationProof?: string) =>
        run('save', () => sendDossierChanges(form, open, emailVerificationProof)),
      /** Takes a newer dossier. Returns true if it shows that the last send was saved, and nothing else was entered. */
      follow(newer: DriverOnboardingView): boolean {
        const isDone = settleDossierSubmission(form, open, newer);
        if (!isDone && form.base() !== newer && !hidesNewValue(form.base(), newer, form.changedKeys()))
          form.moveOnto(newer);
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
