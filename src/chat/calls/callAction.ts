import { useVoiceCallStore } from './voiceCallStore';

let running: { callId: string | null; controller: AbortController; done: Promise<void> } | null = null;

export const isCallActionRunning = (): boolean => running !== null;

/**
 * Carries out a press about calls. Presses wait for one another, only the end of a call cuts in: the signal then tells
 * the interrupted one to stop. With a `callId` the press also ends with that call.
 */
export async function runCallAction(
  callId: string | null,
  task: (signal: AbortSignal) => Promise<void>,
): Promise<void> {
  running?.controller.abort();
  const controller = new AbortController();
  useVoiceCallStore.getState().apply({ busy: true });
  const action = { callId, controller, done: task(controller.signal) };
  running = action;
  try {
    await action.done;
  } finally {
    if (running === action) {
      running = null;
      useVoiceCallStore.getState().apply({ busy: false });
    }
  }
}

/** The call is over: nobody waits for what was pressed about it. */
export function endActionOfCall(callId: string): void {
  if (running?.callId === callId) void cancelCallAction();
}

/** Resolves when the interrupted press has tidied up. */
export async function cancelCallAction(): Promise<void> {
  const action = running;
  if (!action) return;
  running = null;
  useVoiceCallStore.getState().apply({ busy: false });
  action.controller.abort();
  await action.done;
}
