import { useEffect, useEffectEvent, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { extractFormError } from '../api/apiErrors';
import { captureApiAuthSession } from '../api/apiToken';
import { showQueuedAlert } from '../popups/queuedAlert';
import { useAppActive } from './useAppActive';
import { useScreenInFront } from './useScreenInFront';

/** Null: there is nothing to tell. */
type Outcome<Value> = { value: Value } | { failed: unknown } | null;

interface ActionState<Kind, Value> {
  /** What runs, until its user is there to hear how it went. */
  busy: Kind | null;
  outcome: Outcome<Value>;
}

/** The text for a failure without a reason, or what finds the words for each. */
type FailureWords = string | ((error: unknown) => string | null);

interface Listener<Kind, Value> {
  /** The user is at the form again, and in the app. */
  onDone(value: Value, of: Kind): void;
  onFailed(error: unknown, of: Kind): void;
}

interface Options<Kind, Value> extends Listener<Kind, Value> {
  failure: FailureWords;
}

/**
 * Runs what a form sends, one thing at a time and always to its end: the user may look at another app meanwhile. They hear
 * of the outcome when they are back, or, where the form is closed by then, of a failure wherever they are.
 */
export function useLastingAction<Kind extends string, Value>({ failure, ...listener }: Options<Kind, Value>) {
  const [action] = useState(() => createLastingAction<Kind, Value>(failure));
  return useSharedLastingAction(action, listener);
}

export type LastingAction<Kind, Value> = ReturnType<typeof createLastingAction<Kind, Value>>;

/** The same for an action made beforehand: whoever opens the form anew finds it still busy, and hears of the outcome. */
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

/** `failure` is for whoever has closed the form. */
export function createLastingAction<Kind, Value>(failure: FailureWords) {
  const wordsFor = typeof failure === 'string' ? (error: unknown) => extractFormError(error, failure) : failure;
  const store = createStore<ActionState<Kind, Value>>(() => ({ busy: null, outcome: null }));
  let openForms = 0;
  let newestRun = 0;
  let isSameSession = () => true;

  /** The outcome has been told. */
  function finish(): Kind | null {
    const { busy } = store.getState();
    store.setState({ busy: null, outcome: null });
    return busy;
  }

  function tellElsewhere(): void {
    const { outcome } = store.getState();
    if (!outcome) return;
    finish();
    const text = 'failed' in outcome ? wordsFor(outcome.failed) : null;
    if (text) void showQueuedAlert('', text, { isCurrent: isSameSession });
  }

  return {
    store,
    isRunning: () => store.getState().busy !== null,

    /** The form is shown, until the answered function is called. */
    enter() {
      openForms += 1;
      return () => {
        openForms -= 1;
        if (openForms === 0) tellElsewhere();
      };
    },

    /** A task that answers null has nothing to tell. */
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
      if (openForms === 0) tellElsewhere();
    },

    finish,

    /** The next account neither waits for what still runs nor hears of it. */
    forget() {
      newestRun += 1;
      finish();
    },
  };
}
