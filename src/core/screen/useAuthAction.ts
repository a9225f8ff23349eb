import { useEffect, useMemo, useState } from 'react';
import { appState, onAppState } from '@/platform/appState';
import { cancellation, isActionConnectionFailure } from '../network/actionFailures';
import { createNetworkAction } from '../network/networkAction';
import { waitForPermissionActionReturn } from '../permissions/permissionAction';
import { type OwnVisit, type ScreenNavigation, startVisit, type Visit } from './visit';

/** What the screen shows of its runner. */
interface RunnerState {
  /** The kind of the running action. */
  busy: string | null;
  /** A step of the action waits for the user. */
  waiting: boolean;
}

const IDLE: RunnerState = { busy: null, waiting: false };

/**
 * Runs the actions of a form, one at a time. An action is cancelled when the screen loses the focus, when the app
 * leaves the foreground, and when `subject` (what the form is for) changes. The result of a cancelled action is
 * dropped.
 *
 * Two kinds of action never wait for the connection: "notice" only shows a popup, and is not `loading`; "status" reads
 * in the background.
 */
export function useAuthAction(subject: string, navigation: ScreenNavigation) {
  const [{ busy, waiting }, show] = useState(IDLE);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another subject begins with a runner of its own
  const runner = useMemo(() => createActionRunner(navigation, show), [subject, navigation]);
  useEffect(() => runner.start(), [runner]);

  const { run, cancel, isRunning, waitForUser } = runner;
  return { busy, loading: busy !== null && busy !== 'notice' && !waiting, run, cancel, isRunning, waitForUser };
}

function createActionRunner(navigation: ScreenNavigation, show: (state: RunnerState) => void) {
  let isMounted = false;
  let current: OwnVisit | null = null;
  let waitingSignal: AbortSignal | null = null;
  let shown = IDLE;

  const update = (state: RunnerState) => {
    shown = state;
    if (isMounted) show(state);
  };

  const cancel = () => {
    waitingSignal = null;
    current?.end();
    current = null;
    update(IDLE);
  };

  return {
    /** Returns the function that stops the runner. */
    start() {
      isMounted = true;
      update(IDLE);
      const stopWatchingFocus = navigation.addListener('blur', cancel);
      const stopWatchingApp = onAppState((state) => {
        const isWithUser = waitingSignal !== null && waitingSignal === current?.signal;
        if (state !== 'active' && !isWithUser) cancel();
      });
      return () => {
        isMounted = false;
        cancel();
        stopWatchingFocus();
        stopWatchingApp();
      };
    },

    cancel,
    isRunning: () => current !== null,

    /** The task's result; null if another action was running, or if this one was cancelled. Fails if the task fails. */
    async run<Value>(
      kind: string,
      task: (signal: AbortSignal, isCurrent: Visit['isCurrent']) => Promise<Value>,
    ): Promise<{ value: Value } | null> {
      if (current || !isMounted || !navigation.isFocused() || appState() !== 'active') return null;
      const action = startVisit(() => navigation.isFocused()); // bound to no account: it may be the sign-in
      current = action;
      update({ busy: kind, waiting: false });

      const waitsForConnection = kind !== 'notice' && kind !== 'status';
      const network = waitsForConnection ? createNetworkAction(action.signal) : null;
      try {
        const value = await task(action.signal, action.isCurrent);
        return action.isCurrent() ? { value } : null;
      } catch (error) {
        if (!action.isCurrent()) return null;
        if (network && isActionConnectionFailure(error)) await network.afterFailure(error).catch(() => {});
        if (!action.isCurrent()) return null;
        throw error;
      } finally {
        network?.dispose();
        if (current === action) {
          current = null;
          update(IDLE);
        }
      }
    },

    /** For a step in which the user acts, perhaps in another app. The action goes on while this app is in the background. */
    async waitForUser<Value>(signal: AbortSignal, step: () => Promise<Value>): Promise<Value> {
      const failIfCancelled = () => {
        if (signal.aborted || signal !== current?.signal) throw cancellation();
      };
      failIfCancelled();
      waitingSignal = signal;
      update({ ...shown, waiting: true });
      try {
        const value = await step();
        failIfCancelled();
        if (appState() !== 'active' && !(await waitForPermissionActionReturn(signal).promise)) {
          if (signal === current?.signal) cancel();
        }
        failIfCancelled();
        return value;
      } finally {
        if (waitingSignal === signal) {
          waitingSignal = null;
          update({ ...shown, waiting: false });
        }
      }
    },
  };
}
