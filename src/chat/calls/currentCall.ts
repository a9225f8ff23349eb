import type { Socket } from 'socket.io-client';
import { answerStatus } from '@/core/api/apiErrors';
import { useAuthStore } from '@/core/session/authStore';
import { appState } from '@/platform/appState';
import { startCallService, stopCallService } from '@/platform/callService';
import { resolveWithin } from '@/platform/resolveWithin';
import { useTripContactUnreadStore } from '../conversations/tripContactUnreadStore';
import { endActionOfCall, isCallActionRunning, runCallAction } from './callAction';
import { createCallConnection } from './callConnection';
import { explainCallFailure } from './callFailure';
import { createCallTimers } from './callTimers';
import { callIsFinished, isIncomingCall, isOutdatedCall, type VoiceCall } from './voiceCall';
import { createVoiceCallRetryPolicy } from './voiceCallRetryPolicy';
import { voiceCallService } from './voiceCallService';
import { currentCall, needsSocket, useVoiceCallStore, type VoiceCallStore } from './voiceCallStore';

// The one call that this phone can have: it follows the server's records, and what ended here never comes back.

const REMEMBERED_ENDS = 30;
const LOOK_UP_MS = 3_000;
const BINDING_LIMIT_MS = 10_000;

/** The session whose calls these are. Compare it after each `await`: another one is another sign-in. */
let binding: { socket: Socket } | null = null;
export const callBinding = () => binding;
export function setCallBinding(socket: Socket | null): void {
  binding = socket && { socket };
  retryPolicy.clear();
  if (binding) for (const goOn of waitingForBinding.splice(0)) goOn();
}

const waitingForBinding: (() => void)[] = [];

/** The first screen takes presses before calls belong to the session. Resolves when they do, or nobody waits any more. */
export async function callsAreBound(signal: AbortSignal): Promise<void> {
  if (binding || !useAuthStore.getState().token) return;
  const bound = new Promise<void>((resolve) => {
    waitingForBinding.push(resolve);
    signal.addEventListener('abort', () => resolve());
  });
  await resolveWithin(bound, BINDING_LIMIT_MS, undefined);
}

export const retryPolicy = createVoiceCallRetryPolicy();
const endedIds = new Set<string>();
export const hasEnded = (callId: string): boolean => endedIds.has(callId);
function rememberEnd(callId: string): void {
  endedIds.add(callId);
  if (endedIds.size > REMEMBERED_ENDS) endedIds.delete([...endedIds][0]);
}

/** The ends that the server has not confirmed, with their `failed`. Kept until it has, or the call is over. */
const openEnds = new Map<string, boolean>();
export const isEndOpen = (callId: string): boolean => openEnds.has(callId);

const timers = createCallTimers({ onOverdue: endOverdueCall, onCutOff: () => void endCall(true) });

export const connection = createCallConnection({
  onJoined: applyCall,
  onInterrupted: timers.interrupt,
  onResumed: timers.resume,
  onLost(error) {
    void endCall(true, Boolean(error));
    if (error) explainCallFailure('Không kết nối được cuộc gọi', error, 'Không kết nối được cuộc gọi.');
  },
});

/** Placed or taken on this side. */
const isOwnCall = (call: VoiceCall): boolean => !isIncomingCall(call, useAuthStore.getState().role);

/** For the end of a press that started the service: it may have led to no call. */
export function stopUnusedCallService(): void {
  const call = currentCall();
  const isUsed = isCallActionRunning() || (call !== null && isOwnCall(call));
  if (!isUsed) stopCallService();
}

/** Takes a record of the server, unless a newer one is known or another call runs here. */
export function applyCall(call: VoiceCall): void {
  if (callIsFinished(call)) openEnds.delete(call.id);
  const current = currentCall();
  if (endedIds.has(call.id) || (current && current.id !== call.id)) return;
  if (current && !callIsFinished(call) && isOutdatedCall(call, current)) return;

  retryPolicy.observe(call);
  if (callIsFinished(call)) {
    releaseCall(call);
    return;
  }
  useVoiceCallStore.getState().apply({ call });
  timers.expect(call);
  if (isOwnCall(call)) startCallService(); // again: by now the microphone may be allowed
  if (call.status !== 'RINGING') connection.start(call.id);
}

/** Ends the running call, on this phone at once and then on the server. `isKnown`: the user need not be told. */
export async function endCall(failed = false, isKnown = !failed): Promise<void> {
  const call = currentCall();
  if (!call) return;
  const isDeclined = !failed && isIncomingCall(call, useAuthStore.getState().role);
  if (isDeclined) useTripContactUnreadStore.getState().decline(call.id);
  retryPolicy.finish(call.id, failed);
  releaseCall(call, isKnown);
  await runCallAction(null, () => sendEnd(call.id, failed).catch(() => void rereadCall()));
}

/**
 * Left running on the server, the call would keep both parties from the next one: an end that was lost is sent again by
 * each reading that still finds the call.
 */
export async function sendEnd(callId: string, failed = false): Promise<void> {
  rememberEnd(callId);
  openEnds.set(callId, failed);
  try {
    await voiceCallService.end(callId, failed);
  } catch (error) {
    if (answerStatus(error) !== 401) throw error;
    endedIds.delete(callId); // the session is over, not the call: the account may go on with it on another phone
  }
  openEnds.delete(callId);
}

/** A phase has run out. If only the news of the next one was lost, the server knows the call better. */
async function endOverdueCall(): Promise<void> {
  const overdue = currentCall();
  if (!overdue) return;
  retryPolicy.finish(overdue.id, true); // taken back if the two were connected
  await resolveWithin(rereadCall(), LOOK_UP_MS, null);
  const call = currentCall();
  if (call?.id === overdue.id && call.updatedAt === overdue.updatedAt) await endCall(true);
}

/** The call is over on this phone. */
function releaseCall(call: VoiceCall, isKnown = false): void {
  const { id } = call;
  retryPolicy.finish(id, false);
  endActionOfCall(id);
  rememberEnd(id);
  if (currentCall()?.id !== id) return;

  timers.stop();
  connection.close();
  stopCallService();
  const rangUnheard = appState() !== 'active' && isIncomingCall(call, useAuthStore.getState().role);
  const quietlyEndedId = isKnown || rangUnheard ? null : id;
  useVoiceCallStore.getState().apply({ call: null, muted: false, speaker: false, error: null, quietlyEndedId });
}

/** In the background a driver's socket is open for calls alone, and closes with the last of them. */
export function closeUnneededSocket(now: VoiceCallStore, before: VoiceCallStore): void {
  const isOver = needsSocket(before) && !needsSocket(now);
  if (isOver && appState() === 'background' && useAuthStore.getState().role === 'driver') binding?.socket.disconnect();
}

let reading: { for: object; done: Promise<void> } | null = null;

/** For the next call: the server refuses it as long as it has missed the end of the one before. */
export async function endsAreSent(): Promise<void> {
  await reading?.done;
  if (openEnds.size > 0) await refreshCall();
}

/** Reads from the server which call runs. Never fails: the next connection or return to the app reads again. */
export function refreshCall(): Promise<void> {
  if (!binding) return Promise.resolve();
  if (reading?.for === binding) return reading.done;
  const started = { for: binding, done: Promise.resolve() };
  reading = started;
  started.done = readRunningCall(binding)
    .catch(() => {})
    .finally(() => {
      if (reading === started) reading = null;
    });
  return started.done;
}

/** The same for whoever asks what became of a request: a reading under way may be older than that. */
export async function rereadCall(): Promise<void> {
  await reading?.done;
  await refreshCall();
}

async function readRunningCall(readFor: typeof binding): Promise<void> {
  const enabled = await voiceCallService.enabled();
  if (binding !== readFor) return;
  useVoiceCallStore.getState().apply({ enabled });

  const known = currentCall();
  const running = await voiceCallService.active();
  if (binding !== readFor) return;
  // An account has one call: if it is another one or none, the end of ours was missed.
  if (known && known.id === currentCall()?.id && known.id !== running?.id) releaseCall(known);
  if (!running) return openEnds.clear();
  if (hasEnded(running.id)) await sendEnd(running.id, openEnds.get(running.id));
  else applyCall(running);
}
