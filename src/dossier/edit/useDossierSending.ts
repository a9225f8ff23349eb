import { useEffect, useEffectEvent, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { extractFormError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAppActive } from '@/core/screen/useAppActive';
import { useScreenInFront } from '@/core/screen/useScreenInFront';
import type { DossierSubmission, DriverOnboardingView } from '../fields/dossierRecords';
import {
  type OpenSubmission,
  readDossierAgain,
  type SendingForm,
  sendDossierChanges,
  settleDossierSubmission,
} from './dossierSending';

type SendingAction = 'save' | 'reload';

/** Null: there is nothing to tell. */
type Outcome = { saved: DriverOnboardingView } | { failed: unknown } | null;

interface SendingState {
  /** What runs, until the driver is there to hear how it went. */
  busy: SendingAction | null;
  outcome: Outcome;
  submission: DossierSubmission | null;
}

interface Options {
  /** The dossier as the screen has it. A newer one moves below the entries, or shows that a send was saved after all. */
  view: DriverOnboardingView;
  /** The form's words for a send that failed without a reason. */
  failure: string;
  /** The dossier holds what was entered, and the driver is at the form. */
  onSaved(view: DriverOnboardingView): void;
  onFailed(error: unknown, of: SendingAction): void;
}

/**
 * Sends what a form has entered into the dossier. What has begun runs to its end, also while the driver looks at another
 * app; they hear of it when they are back. `form` must be the same object for as long as the form is shown.
 */
export function useDossierSending(form: SendingForm, { view, failure, onSaved, onFailed }: Options) {
  const [sending] = useState(() => createSending(form, failure));
  const { busy, submission, outcome } = useStore(sending.store);
  const isInFront = useScreenInFront();
  const isAppActive = useAppActive();
  const canTell = isInFront && isAppActive;

  useEffect(() => sending.enter(), [sending]);
  useEffect(() => {
    if (!busy) sending.follow(view);
  }, [busy, sending, view]);

  const tell = useEffectEvent((told: NonNullable<Outcome>) => {
    const of = sending.finish();
    if ('saved' in told) onSaved(told.saved);
    else onFailed(told.failed, of);
  });
  useEffect(() => {
    if (canTell && outcome) tell(outcome);
  }, [canTell, outcome]);

  const { isSending, send, reload } = sending;
  return { busy, isSending, hasOpenSubmission: submission !== null, send, reload };
}

function createSending(form: SendingForm, failure: string) {
  const store = createStore<SendingState>(() => ({ busy: null, outcome: null, submission: null }));
  const open: OpenSubmission = {
    get: () => store.getState().submission,
    set: (submission) => store.setState({ submission }),
  };
  let isFormThere = false;
  let isSameSession = () => true;

  async function run(busy: SendingAction, task: () => Promise<Outcome>): Promise<void> {
    if (store.getState().busy) return;
    isSameSession = captureApiAuthSession();
    store.setState({ busy });
    const outcome = await task().catch((failed: unknown) => ({ failed }));
    store.setState(outcome ? { outcome } : { busy: null });
    if (!isFormThere) tellElsewhere();
  }

  /** For a driver who is on another page by now. What was saved shows there by itself. */
  function tellElsewhere(): void {
    const { outcome } = store.getState();
    const text = outcome && 'failed' in outcome ? extractFormError(outcome.failed, failure) : null;
    if (text) void showQueuedAlert('', text, { isCurrent: isSameSession });
  }

  return {
    store,
    isSending: () => store.getState().busy !== null,

    enter() {
      isFormThere = true;
      return () => {
        isFormThere = false;
        tellElsewhere();
      };
    },

    /** The proof of an e-mail address goes with its change. */
    send: (emailVerificationProof?: string) =>
      run('save', async () => {
        const saved = await sendDossierChanges(form, open, emailVerificationProof);
        return saved && { saved };
      }),

    /** After a failed reading. The entries stay. */
    reload: () =>
      run('reload', async () => {
        const view = await readDossierAgain(form, open);
        if (settleDossierSubmission(form, open, view)) return { saved: view };
        if (form.base() !== view) form.moveOnto(view);
        return null;
      }),

    /** A newer dossier has come by itself. */
    follow(view: DriverOnboardingView): void {
      const { applicationId, revision } = form.base();
      if (view.applicationId !== applicationId || view.revision <= revision) return;
      if (settleDossierSubmission(form, open, view)) store.setState({ busy: 'save', outcome: { saved: view } });
      else if (form.base() !== view) form.moveOnto(view);
    },

    /** The outcome has been told. */
    finish(): SendingAction {
      const of = store.getState().busy ?? 'save';
      store.setState({ busy: null, outcome: null });
      return of;
    },
  };
}
