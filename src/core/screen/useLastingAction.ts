import { useEffect, useEffectEvent, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { extractFormError } from '../api/apiErrors';
import { captureApiAuthSession } from '../api/apiToken';
import { showQueuedAlert } from '../popups/queuedAlert';
import { useAppActive } from './useAppActive';
import { useScreenInFront } from './useScreenInFront';

/** Null if there is nothing to tell the user. */
type Outcome<Value> = { value: Value } | { failed: unknown } | null;

interface ActionState<Kind, Value> {
  /** The running action. It stays here until the user has been told its outcome. */
  busy: Kind | null;
  outcome: Outcome<Value>;
}

/** The text for a failure that has none of its own, or a function that gives the text for every failure. */
type FailureText = string | ((error: unknown) => string | null);

interface Listener<Kind, Value> {
  /** Both are called once the form is in front and the app is active. */
  onDone(value: Value, of: Kind): void;
  onFailed(error: unknown, of: Kind): void;
}

interface Options<Kind, Value> extends Listener<Kind, Value> {
  failure: FailureText;
}

/**
 * Runs what a form sends, one action at a time. An action goes on when the user leaves the form or the app, and they
 * are told the outcome when they return to the form. If the form is closed by then, an alert tells of a failure on any
 * screen.
 */
export function useLastingAction<Kind extends string, Value>({ failure, ...listener }: Options<Kind, Value>) {
  const [action] = useState(() => createLastingAction<Kind, Value>(failure));
  return useSharedLastingAction(action, listener);
}

export type LastingAction<Kind, Value> = ReturnType<typeof createLastingAction<Kind, Value>>;

/** The same for an action that outlives its form: if the user opens the form again, it is still busy. */
export function useSharedLastingAction<Kind extends string, Value>(
  action: LastingAction<Kind, Value>,
  { onDone, onFailed }: Listener<Kind, Value>,
) {
  const { busy, outcome } = useStore(action.store);
  const isInFront = useScreenInFront();
  const isAppActive = useAppActive();
  const canTell = isInFront && isAppActive;

  useEffect(() => action.enter(), [action]);

  const tell = useEffectEvent((told: NonNullable<Outcome<Value>>) => {
    const of = action.finish();
    if (!of) return;
    if ('value' in told) onDone(told.value, of);
    else onFailed(told.failed, of);
  });
  useEffect(() => {
    if (canTell && outcome) tell(outcome);
  }, [canTell, outcome]);

  const { run, isRunning } = action;
  return { busy, run, isRunning };
}

/** `failure` gives the text of the alert that appears if the form is closed. */
export function createLastingAction<Kind, Value>(failure: FailureText) {
  const failureText = typeof failure === 'string' ? (error: unknown) => extractFormError(error, failure) : failure;
  const store = createStore<ActionState<Kind, Value>>(() => ({ busy: null, outcome: null }));
  let openForms = 0;
  let newestRun = 0;
  let isSameSession = () => true;

  /** Ends the action, because the user is told its outcome. */
  function finish(): Kind | null {
    const { busy } = store.getState();
    store.setState({ busy: null, outcome: null });
    return busy;
  }

  function tellInAlert(): void {
    const { outcome } = store.getState();
    if (!outcome) return;
    finish();
    const text = 'failed' in outcome ? failureText(outcome.failed) : null;
    if (text) void showQueuedAlert('', text, { isCurrent: isSameSession });
  }

  return {
    store,
    isRunning: () => store.getState().busy !== null,

    /** Call this when the form opens, and the returned function when it closes. */
    enter() {
      openForms += 1;
      return () => {
        openForms -= 1;
        if (openForms === 0) tellInAlert();
      };
    },

    /** If the task returns null, the user is told nothing. */
    async run(busy: Kind, task: () => Promise<Value | null>): Promise<void> {
      if (store.getState().busy) return;
      isSameSession = captureApiAuthSession();
      store.setState({ busy });
      newestRun += 1;
      const run = newestRun;
      const outcome: Outcome<Value> = await task().then(
        (value) => (value === null ? null : { value }),
        (failed: unknown) => ({ failed }),
      );
      if (run !== newestRun) return;
      store.setState(outcome ? { outcome } : { busy: null });
      if (openForms === 0) tellInAlert();
    },

    finish,

    /** For a change of the account: the next user neither waits for the running action nor is told its outcome. */
    forget() {
      newestRun += 1;
      finish();
    },
  };
}
