import { isOffline, onConnectionChange, recoveryCount } from './connectionMonitor';
import { inheritNetworkAction, type NetworkAction, networkActionFor } from './networkAction';

/** One attempt of one request under a network action. */
export interface NetworkRequestBinding {
  readonly action: NetworkAction;
  /** The signal to send with. */
  readonly signal: AbortSignal;
  /** The signal the caller gave. */
  readonly parentSignal: AbortSignal;
  /** The recovery count when the attempt began. */
  readonly recovery: number;
  /** Whether the attempt was given up because the phone stayed offline until the action's deadline. */
  expired(): boolean;
  dispose(): void;
}

/**
 * Binds an attempt to the action of its signal. If the phone stays offline until the action's deadline, the attempt is
 * given up, but only if the request may be repeated (`replayable`).
 */
export function bindNetworkRequest(parentSignal: AbortSignal, replayable = true): NetworkRequestBinding | undefined {
  const action = networkActionFor(parentSignal);
  if (!action) return undefined;

  const { deadline } = action;
  const request = new AbortController();
  const forgetSignal = inheritNetworkAction(parentSignal, request.signal);
  let timer: ReturnType<typeof setTimeout> | undefined;
  let gaveUp = false;

  const giveUp = () => {
    gaveUp = true;
    request.abort();
  };

  const check = () => {
    const overdue = timer !== undefined && performance.now() >= deadline; // timers do not run in the background
    clearTimeout(timer);
    timer = undefined;
    if (action.signal.aborted || parentSignal.aborted) request.abort();
    else if (!replayable) return;
    else if (overdue) giveUp();
    else if (isOffline()) {
      const leftMs = deadline - performance.now();
      if (leftMs > 0) timer = setTimeout(giveUp, leftMs);
      else giveUp();
    }
  };

  const stopListening = onConnectionChange(check);
  action.signal.addEventListener('abort', check);
  parentSignal.addEventListener('abort', check);
  check();

  return {
    action,
    signal: request.signal,
    parentSignal,
    recovery: recoveryCount(),
    expired: () => gaveUp && !action.signal.aborted && !parentSignal.aborted,
    dispose() {
      clearTimeout(timer);
      timer = undefined;
      stopListening();
      action.signal.removeEventListener('abort', check);
      parentSignal.removeEventListener('abort', check);
      forgetSignal();
    },
  };
}
