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
  closeUnneededSocket,
  connection,
  endCall,
  hasEnded,
  isEndUnconfirmed,
  refreshCall,
  rereadCall,
  retryPolicy,
  sendEnd,
  setCallBinding,
  settleUnconfirmedEnds,
  stopUnusedCallService,
  waitForCallBinding,
} from './currentCall';
import { forgetPhonePrompt, isPhonePromptOpen, promptPhoneCall } from './phonePrompt';
import { callIsFinished, readVoiceCall, type VoiceCall } from './voiceCall';
import { isVoiceCallStartFailure } from './voiceCallRetryPolicy';
import { voiceCallService } from './voiceCallService';
import { currentCall, NO_CALL, useVoiceCallStore } from './voiceCallStore';

const apply = useVoiceCallStore.setState;

/** What users can do with calls. None of these fails: errors are shown in an alert. */
export const voiceCallManager = {
  /** Calls the other party of the ride. If such calls keep failing, offers the phone's dialler instead. */
  async startForRide(rideId: string, peerPhone: string | null): Promise<void> {
    if (currentCall() || isCallActionRunning() || isPhonePromptOpen()) return;
    apply({ error: null });
    const callId = randomUUID();
    const phone = peerPhone?.trim();
    await runCallAction(callId, async (signal) => {
      await waitForCallBinding(signal);
      try {
        // Without a phone number, another call in the app is the only way.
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
        if (!signal.aborted) await rereadCall(); // Perhaps only the answer was lost.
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
  startCallService(); // Started before the server answers: the caller may leave the app right after the press.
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
    await rereadCall(); // The call may ring although no answer came, or both parties have called at once.
    if (!currentCall()) {
      retryPolicy.finish(callId, isVoiceCallStartFailure(error));
      throw error;
    }
  }
  if (currentCall()?.id !== callId) retryPolicy.finish(callId, false);
}

/** Null if another call has begun in the meantime. */
async function requestCall(rideId: string, callId: string, signal: AbortSignal): Promise<VoiceCall | null> {
  await settleUnconfirmedEnds();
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

/** Connects calls to the socket of a session. Returns the function that disconnects them. */
export function bindVoiceCalls(socket: Socket): () => void {
  setCallBinding(socket);
  forgetPhonePrompt();
  const refresh = () => void refreshCall();
  socket.on('call:updated', onCallUpdated);
  socket.on('connect', refresh);
  const stopListening = [
    useVoiceCallStore.subscribe(closeUnneededSocket),
    onAppState((state) => state === 'active' && refresh()),
    // In a short outage the socket stays open, but requests are lost.
    onConnected((connected) => connected && refresh()),
  ];
  refresh();

  return () => {
    socket.off('call:updated', onCallUpdated);
    socket.off('connect', refresh);
    for (const stop of stopListening) stop();
    void endRunningCall();
    void cancelCallAction(); // The next session must not wait for the end of this call.
    setCallBinding(null);
    forgetPhonePrompt();
    apply(NO_CALL);
  };
}

function onCallUpdated(payload: unknown): void {
  const call = readVoiceCall(payload);
  const current = currentCall();
  if (!call) return;
  // During a call the server lets nobody else call. So a record of another running call means that the end of ours was
  // missed. And if the call has ended here, the server has missed that.
  const isEndMissed = isEndUnconfirmed(call.id) || (current !== null && current.id !== call.id);
  if (isEndMissed && !callIsFinished(call)) void rereadCall();
  else applyCall(call);
}

/** To be called before a session ends, while its requests still work. Ends a running call, or one being placed. */
export async function endRunningCall(): Promise<void> {
  await Promise.all([cancelCallAction(), endCall(true)]);
}
