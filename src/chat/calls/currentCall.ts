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
import { currentCall, needsSocket, useVoiceCallStore, type VoiceCallState } from './voiceCallStore';

// The one call that this phone can have. It follows the server's records, but a call that ended here never comes back.

const REMEMBERED_ENDS = 30;
const LOOK_UP_MS = 3_000;
const BINDING_LIMIT_MS = 10_000;

/** The session that the calls belong to. Compare it after each `await`: another object means another sign-in. */
let binding: { socket: Socket } | null = null;
export const callBinding = () => binding;
export function setCallBinding(socket: Socket | null): void {
  binding = socket && { socket };
  retryPolicy.clear();
  if (binding) for (const goOn of waitingForBinding.splice(0)) goOn();
}

const waitingForBinding: (() => void)[] = [];

/** Users can press "call" before the calls are bound to the session. Resolves once they are, or after a limit. */
export async function waitForCallBinding(signal: AbortSignal): Promise<void> {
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

/** Calls that ended here although the server has not confirmed it, each with its `failed`. */
const unconfirmedEnds = new Map<string, boolean>();
export const isEndUnconfirmed = (callId: string): boolean => unconfirmedEnds.has(callId);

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

/** Whether this side has placed or accepted the call. */
const isOwnCall = (call: VoiceCall): boolean => !isIncomingCall(call, useAuthStore.getState().role);

/** To be called after each press that started the call service: the press may have led to no call. */
export function stopUnusedCallService(): void {
  const call = currentCall();
  const isUsed = isCallActionRunning() || (call !== null && isOwnCall(call));
  if (!isUsed) stopCallService();
}

/** Takes over a record from the server, unless a newer one is known or another call is running here. */
export function applyCall(call: VoiceCall): void {
  if (callIsFinished(call)) unconfirmedEnds.delete(call.id);
  const current = currentCall();
  if (endedIds.has(call.id) || (current && current.id !== call.id)) return;
  if (current && !callIsFinished(call) && isOutdatedCall(call, current)) return;

  retryPolicy.observe(call);
  if (callIsFinished(call)) {
    releaseCall(call);
    return;
  }
  useVoiceCallStore.setState({ call });
  timers.expect(call);
  if (isOwnCall(call)) startCallService(); // Started again, because the microphone may have been allowed since.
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
 * Tells the server that a call has ended. Until the server knows, neither party can have another call. So if the
 * request is lost, each later read that still finds the call sends it again.
 */
export async function sendEnd(callId: string, failed = false): Promise<void> {
  rememberEnd(callId);
  unconfirmedEnds.set(callId, failed);
  try {
    await voiceCallService.end(callId, failed);
  } catch (error) {
    if (answerStatus(error) !== 401) throw error;
    // 401 means that the session is over, not the call: the account may go on with it on another phone.
    endedIds.delete(callId);
  }
  unconfirmedEnds.delete(callId);
}

/** The present phase has lasted too long. Perhaps only the event for the next one was lost, so ask the server first. */
async function endOverdueCall(): Promise<void> {
  const overdue = currentCall();
  if (!overdue) return;
  retryPolicy.finish(overdue.id, true); // Undone if the two parties turn out to be connected.
  await resolveWithin(rereadCall(), LOOK_UP_MS, null);
  const call = currentCall();
  if (call?.id === overdue.id && call.updatedAt === overdue.updatedAt) await endCall(true);
}

/** Ends the call on this phone. */
function releaseCall(call: VoiceCall, isKnown = false): void {
  const { id } = call;
  retryPolicy.finish(id, false);
  endActionOfCall(id);
  rememberEnd(id);
  if (currentCall()?.id !== id) return;

  timers.stop();
  connection.close();
  stopCallService();
  const rangInBackground = appState() !== 'active' && isIncomingCall(call, useAuthStore.getState().role);
  const quietlyEndedId = isKnown || rangInBackground ? null : id;
  useVoiceCallStore.setState({ call: null, muted: false, speaker: false, error: null, quietlyEndedId });
}

/** In the background a driver's socket stays open only for calls, so it is closed when the last one is over. */
export function closeUnneededSocket(now: VoiceCallState, before: VoiceCallState): void {
  const isOver = needsSocket(before) && !needsSocket(now);
  if (isOver && appState() === 'background' && useAuthStore.getState().role === 'driver') binding?.socket.disconnect();
}

let reading: { for: object; done: Promise<void> } | null = null;

/** To be called before a new call is placed: the server refuses it until it knows the end of the former one. */
export async function settleUnconfirmedEnds(): Promise<void> {
  await reading?.done;
  if (unconfirmedEnds.size > 0) await refreshCall();
}

/** Reads from the server which call is running. Never fails: the next connection or return to the app reads again. */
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

/**
 * Finds out what became of a request. A read that is already running may be older than the request, so another follows.
 */
export async function rereadCall(): Promise<void> {
  await reading?.done;
  await refreshCall();
}

async function readRunningCall(readFor: typeof binding): Promise<void> {
  const enabled = await voiceCallService.enabled();
  if (binding !== readFor) return;
  useVoiceCallStore.setState({ enabled });

  const known = currentCall();
  const running = await voiceCallService.active();
  if (binding !== readFor) return;
  // An account has only one call. If the server names another one or none, the event for the end of ours was missed.
  if (known && known.id === currentCall()?.id && known.id !== running?.id) releaseCall(known);
  if (!running) return unconfirmedEnds.clear();
  if (hasEnded(running.id)) await sendEnd(running.id, unconfirmedEnds.get(running.id));
  else applyCall(running);
}
