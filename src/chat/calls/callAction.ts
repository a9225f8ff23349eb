import { useVoiceCallStore } from './voiceCallStore';

let running: { callId: string | null; controller: AbortController; done: Promise<void> } | null = null;

export const isCallActionRunning = (): boolean => running !== null;

/**
 * Runs the action of a press about calls. Callers ignore a press while another one is running. Only ending a call
 * interrupts: it aborts the signal of the running action. With a `callId`, the end of that call aborts the action, too.
 */
export async function runCallAction(
  callId: string | null,
  task: (signal: AbortSignal) => Promise<void>,
): Promise<void> {
  running?.controller.abort();
  const controller = new AbortController();
  useVoiceCallStore.setState({ busy: true });
  const action = { callId, controller, done: task(controller.signal) };
  running = action;
  try {
    await action.done;
  } finally {
    if (running === action) {
      running = null;
      useVoiceCallStore.setState({ busy: false });
    }
  }
}

/** Aborts the running action if it belongs to this call: the call has ended. */
export function endActionOfCall(callId: string): void {
  if (running?.callId === callId) void cancelCallAction();
}

/** Aborts the running action, and resolves when it has cleaned up. */
export async function cancelCallAction(): Promise<void> {
  const action = running;
  if (!action) return;
  running = null;
  useVoiceCallStore.setState({ busy: false });
  action.controller.abort();
  await action.done;
}
