import { useVoiceCallStore } from './voiceCallStore';

let running: { controller: AbortController; done: Promise<void> } | null = null;

export const isCallActionRunning = (): boolean => running !== null;

/**
 * Carries out a press about calls. Presses wait for one another, only the end of a call cuts in: the signal then tells
 * the interrupted one to stop.
 */
export async function runCallAction(task: (signal: AbortSignal) => Promise<void>): Promise<void> {
  running?.controller.abort();
  const controller = new AbortController();
  useVoiceCallStore.getState().apply({ busy: true });
  const action = { controller, done: task(controller.signal) };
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

/** Resolves when the interrupted press has tidied up. */
export async function cancelCallAction(): Promise<void> {
  const action = running;
  if (!action) return;
  running = null;
  useVoiceCallStore.getState().apply({ busy: false });
  action.controller.abort();
  await action.done;
}
