import type { Socket } from 'socket.io-client';
import { hooks } from '@/core/hooks';
import { actionWriteMayHaveCommitted } from '@/core/network/actionFailures';
import { runNetworkAction } from '@/core/network/networkAction';
import { useAuthStore } from '@/core/session/authStore';
import { onAppState } from '@/platform/appState';
import { startCallService } from '@/platform/callService';
import { randomUUID } from '@/platform/crypto';
import { onConnected } from '@/platform/network';
import { cancelCallAction, isCallActionRunning, runCallAction } from './callAction';
import { CallRefusal, callFailureText, explainCallFailure } from './callFailure';
import {
  applyCall,
  callBinding,
  callsAreBound,
  closeUnneededSocket,
  connection,
  endCall,
  endsAreSent,
  hasEnded,
  isEndOpen,
  refreshCall,
  rereadCall,
  retryPolicy,
  sendEnd,
  setCallBinding,
  stopUnusedCallService,
} from './currentCall';
import { forgetPhonePrompt, isPhonePromptOpen, promptPhoneCall } from './phonePrompt';
import { callIsFinished, readVoiceCall, type VoiceCall } from './voiceCall';
import { isVoiceCallStartFailure } from './voiceCallRetryPolicy';
import { voiceCallService } from './voiceCallService';
import { currentCall, NO_CALL, useVoiceCallStore } from './voiceCallStore';

const { apply } = useVoiceCallStore.getState();

/** What users do about calls. Nothing here fails: whoever pressed reads why in an alert. */
export const voiceCallManager = {
  /** Calls the other party of the ride, or offers the phone's dialler when such calls keep failing. */
  async startForRide(rideId: string, peerPhone: string | null): Promise<void> {
    if (currentCall() || isCallActionRunning() || isPhonePromptOpen()) return;
    apply({ error: null });
    const callId = randomUUID();
    const phone = peerPhone?.trim();
    await runCallAction(callId, async (signal) => {
      await callsAreBound(signal);
      try {
        // Without a number another call in the app is all there is.
        if (phone && retryPolicy.shouldOfferPhone(rideId, phone)) await promptPhoneCall(rideId, phone, signal);
        else await placeCall(rideId, callId, peerPhone, signal);
      } catch (error) {
        if (!signal.aborted) explainCallFailure('Không gọi được', error, 'Thử lại sau.');
      }
    });
    stopUnusedCallService();
  },

  async accept(): Promise<void> {
    const call = currentCall();
    if (!call || isCallActionRunning()) return;
    apply({ error: null });
    startCallService();
    await runCallAction(call.id, async (signal) => {
      try {
        applyCall(await runNetworkAction(signal, () => voiceCallService.accept(call.id, signal)));
      } catch (error) {
        if (!signal.aborted) await rereadCall(); // the answer alone may have been lost
        const now = currentCall();
        if (signal.aborted || now?.id !== call.id) return;
        if (now.status === 'RINGING') return apply({ error: callFailureText(error, 'Không nhận được cuộc gọi.') });
      }
      if (call.conversationId) hooks.conversationRead(call.conversationId);
    });
    stopUnusedCallService();
  },

  end: (): Promise<void> => endCall(),
  mute: (): Promise<void> => toggle('muted', 'mute', 'Không đổi được trạng thái mic.'),
  speaker: (): Promise<void> => toggle('speaker', 'speaker', 'Không đổi được đầu ra âm thanh.'),
};

async function placeCall(rideId: string, callId: string, peerPhone: string | null, signal: AbortSignal): Promise<void> {
  startCallService(); // before the server answers: the caller may leave the app right after the press
  retryPolicy.begin(callId, rideId, peerPhone);
  try {
    const call = await runNetworkAction(signal, () => requestCall(rideId, callId, signal));
    if (call) applyCall(call);
  } catch (error) {
    if (signal.aborted) {
      const mayRing = actionWriteMayHaveCommitted(signal) && !hasEnded(callId);
      if (mayRing) await sendEnd(callId, true).catch(() => {});
      return;
    }
    await rereadCall(); // it may ring without an answer, or both have called at once
    if (!currentCall()) {
      retryPolicy.finish(callId, isVoiceCallStartFailure(error));
      throw error;
    }
  }
  if (currentCall()?.id !== callId) retryPolicy.finish(callId, false);
}

/** Null when somebody else's call came first. */
async function requestCall(rideId: string, callId: string, signal: AbortSignal): Promise<VoiceCall | null> {
  await endsAreSent();
  const enabled = await voiceCallService.enabled();
  if (signal.aborted) return null;
  apply({ enabled });
  if (currentCall()) return null;
  if (!useAuthStore.getState().token) throw new CallRefusal('Vui lòng đăng nhập để gọi điện.', 401);
  if (!enabled || !callBinding()) throw new CallRefusal('Gọi qua app chưa sẵn sàng. Vui lòng thử lại.', 503);
  return voiceCallService.start(rideId, callId, signal);
}

async function toggle(flag: 'muted' | 'speaker', control: 'mute' | 'speaker', failure: string): Promise<void> {
  const media = connection.media();
  const call = currentCall();
  if (!media || !call || isCallActionRunning()) return;
  const wanted = !useVoiceCallStore.getState()[flag];
  apply({ error: null });
  await runCallAction(call.id, async () => {
    const change = await media[control](wanted).then(
      () => ({ [flag]: wanted }),
      () => ({ error: failure }),
    );
    if (connection.media() === media) apply(change);
  });
}

/** Lets the calls of a session ring on this phone; answers "release". */
export function bindVoiceCalls(socket: Socket): () => void {
  setCallBinding(socket);
  forgetPhonePrompt();
  const refresh = () => void refreshCall();
  socket.on('call:updated', onCallUpdated);
  socket.on('connect', refresh);
  const stopListening = [
    useVoiceCallStore.subscribe(closeUnneededSocket),
    onAppState((state) => state === 'active' && refresh()),
    onConnected((connected) => connected && refresh()), // a short outage leaves the socket open, but loses requests
  ];
  refresh();

  return () => {
    socket.off('call:updated', onCallUpdated);
    socket.off('connect', refresh);
    for (const stop of stopListening) stop();
    void endRunningCall();
    void cancelCallAction(); // the next session does not wait for that end
    setCallBinding(null);
    forgetPhonePrompt();
    apply(NO_CALL);
  };
}

function onCallUpdated(payload: unknown): void {
  const call = readVoiceCall(payload);
  const current = currentCall();
  if (!call) return;
  // Nobody is called during a call: if another one runs, the end of ours was missed. Or the server has missed an end.
  const isEndMissed = isEndOpen(call.id) || (current !== null && current.id !== call.id);
  if (isEndMissed && !callIsFinished(call)) void rereadCall();
  else applyCall(call);
}

/** For the end of a session, while it can still tell the server: no call runs any more, nor is one being placed. */
export async function endRunningCall(): Promise<void> {
  await Promise.all([cancelCallAction(), endCall(true)]);
}
