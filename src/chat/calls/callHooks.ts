import { type MicrophoneUser, registerMicrophoneUser } from '@/core/audio/microphoneUsers';
import type { AppHooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { logWarning } from '@/platform/log';
import { isIncomingCall } from './voiceCall';
import { currentCall, needsSocket, useVoiceCallStore } from './voiceCallStore';

const manager = () => import('./voiceCallManager');

/**
 * What other features can ask of calls. The app starts with the calls' store only; the rest is loaded with the socket.
 */
export const callHooks = {
  bindCalls(socket) {
    let release: (() => void) | null = null;
    let released = false;
    manager().then(
      ({ bindVoiceCalls }) => {
        if (!released) release = bindVoiceCalls(socket);
      },
      (error) => logWarning('calls', 'Không tải được mã cuộc gọi', error),
    );
    return () => {
      released = true;
      release?.();
    };
  },
  isCallRunning: () => needsSocket(useVoiceCallStore.getState()),
  endCalls: async () => (await manager()).endRunningCall(),
} satisfies Partial<AppHooks>;

const runningCall: MicrophoneUser = {
  isBusy() {
    const call = currentCall();
    return call !== null && !isIncomingCall(call, useAuthStore.getState().role);
  },
  pauseForCall() {},
};

/**
 * During a call that this side has placed or accepted, nothing else records, and sounds do not change the phone's audio
 * mode.
 */
export const registerCallMicrophone = () => registerMicrophoneUser(runningCall);
