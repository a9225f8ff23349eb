import {
  cancellation,
  isActionConnectionFailure,
  markActionConnectionFailure,
  markNeverSent,
  networkUnavailable,
} from './actionFailures';
import { isOffline, onConnectionChange, recoveryCount } from './connectionMonitor';

export const NETWORK_ACTION_WAIT_MS = 10_000;

/** One press of the user that needs the server: its requests share the time they may wait for the connection. */
export interface NetworkAction {
  readonly signal: AbortSignal;
  /**
   * On the clock of `performance.now()`. The time starts with the first request, or, if a failure comes before any
   * request, with the action.
   */
  readonly deadline: number;
  remainingWaitMs(): number;
  /** Waits until the phone is not offline; fails as "Network unavailable." at the deadline. */
  beforeRequest(signal?: AbortSignal): Promise<void>;
  /** Waits until the connection comes back after this failure. False at the deadline, or if called twice for one failure. */
  afterFailure(error: unknown, recoveryBaseline?: number, signal?: AbortSignal): Promise<boolean>;
  dispose(): void;
}

const actions = new WeakMap<AbortSignal, NetworkAction>();

export const networkActionFor = (signal: AbortSignal | null | undefined): NetworkAction | undefined =>
  signal ? actions.get(signal) : undefined;

/** Lets requests on `child` count for the action of `signal`; returns the function that undoes it. */
export function inheritNetworkAction(signal: AbortSignal | null | undefined, child: AbortSignal): () => void {
  const action = networkActionFor(signal);
  if (!action) return () => {};
  actions.set(child, action);
  return () => {
    if (actions.get(child) === action) actions.delete(child);
  };
}

/** Returns the action of this signal, or makes one. The caller that made it disposes of it when the user's action ends. */
export function createNetworkAction(signal: AbortSignal): NetworkAction {
  const existing = actions.get(signal);
  if (existing) return existing;

  const createdAt = performance.now();
  const cancelWaits = new Set<() => void>();
  const handledFailures = new WeakSet<Error>();
  let deadline: number | undefined;
  let disposed = false;

  const startClock = () => {
    deadline ??= performance.now() + NETWORK_ACTION_WAIT_MS;
    return deadline;
  };

  /** False if the deadline comes first. Fails as a cancellation if the action or the request is cancelled. */
  const waitForConnection = (requestSignal: AbortSignal, recoveredSince?: number): Promise<boolean> => {
    const isCancelled = () => disposed || signal.aborted || requestSignal.aborted;
    const isConnected = () => !isOffline() && (recoveredSince === undefined || recoveryCount() > recoveredSince);

    if (isCancelled()) return Promise.reject(cancellation());
    const waitUntil = startClock();
    // A first attempt may start even after the deadline.
    if (recoveredSince === undefined && isConnected()) return Promise.resolve(true);
    if (performance.now() >= waitUntil) return Promise.resolve(false);
    if (isConnected()) return Promise.resolve(true);

    return new Promise((resolve, reject) => {
      const end = (settle: () => void) => {
        clearTimeout(timer);
        stopListening();
        signal.removeEventListener('abort', cancel);
        requestSignal.removeEventListener('abort', cancel);
        cancelWaits.delete(cancel);
        settle();
      };
      const cancel = () => end(() => reject(cancellation()));
      const timer = setTimeout(() => end(() => resolve(false)), waitUntil - performance.now());
      const stopListening = onConnectionChange(() => {
        if (isConnected()) end(() => resolve(true));
      });
      signal.addEventListener('abort', cancel);
      requestSignal.addEventListener('abort', cancel);
      cancelWaits.add(cancel);
    });
  };

  const action: NetworkAction = {
    signal,
    get deadline() {
      return startClock();
    },
    remainingWaitMs: () => Math.max(0, startClock() - performance.now()),

    async beforeRequest(requestSignal = signal) {
      try {
        const connected = await waitForConnection(requestSignal);
        if (disposed || signal.aborted || requestSignal.aborted) throw cancellation();
        if (!connected) throw networkUnavailable();
      } catch (error) {
        markNeverSent(error);
        throw error;
      }
    },

    async afterFailure(error, recoveryBaseline = recoveryCount(), requestSignal = signal) {
      if (!isActionConnectionFailure(error) || handledFailures.has(error)) return false;
      handledFailures.add(error);
      deadline ??= createdAt + NETWORK_ACTION_WAIT_MS;
      return waitForConnection(requestSignal, recoveryBaseline);
    },

    dispose() {
      disposed = true;
      for (const cancel of [...cancelWaits]) cancel();
      if (actions.get(signal) === action) actions.delete(signal);
    },
  };
  actions.set(signal, action);
  return action;
}

/** Runs `task` inside the action of `signal`: it starts once the phone is not offline. */
export async function runNetworkAction<T>(signal: AbortSignal, task: () => Promise<T>): Promise<T> {
  const running = networkActionFor(signal);
  const action = running ?? createNetworkAction(signal);
  const isCancelled = () => action.signal.aborted || signal.aborted;
  try {
    await action.beforeRequest(signal).catch((error) => {
      markActionConnectionFailure(error); // without the mark the user would read nothing
      throw error;
    });
    const value = await task();
    if (isCancelled()) throw cancellation();
    return value;
  } catch (error) {
    await action.afterFailure(error, undefined, signal);
    throw error;
  } finally {
    if (!running) action.dispose();
  }
}
