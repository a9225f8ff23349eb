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
 * Runs the actions of a form, one at a time. An action ends when the screen loses the focus, when the app leaves the
 * foreground, and when `subject` (what the form is for) changes. Of a refused or ended action nothing is heard.
 *
 * Two kinds are special: "notice" only shows a popup and is not `loading`; "status" reads in the background and never
 * waits for the connection. Neither does "notice".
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
    /** Gives the function that ends it. */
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

    /** The task's result, or null when the action was refused or has ended meanwhile. Fails as the task does. */
    async run<Value>(
      kind: string,
      task: (signal: AbortSignal, isCurrent: Visit['isCurrent']) => Promise<Value>,
    ): Promise<{ value: Value } | null> {
      if (current || !isMounted || !navigation.isFocused() || appState() !== 'active') return null;
      const action = startVisit(() => navigation.isFocused()); // in any session: the action may be the sign-in itself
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

    /** A step in which the user acts, perhaps in another app: it goes on while this app is in the background. */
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
