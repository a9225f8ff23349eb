import { type MicrophoneUser, registerMicrophoneUser } from '@/core/audio/microphoneUsers';
import type { AppHooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { logWarning } from '@/platform/log';
import { isIncomingCall } from './voiceCall';
import { currentCall, needsSocket, useVoiceCallStore } from './voiceCallStore';

const manager = () => import('./voiceCallManager');

/** What the app asks of calls. Only their store is loaded with it, the rest with the session's socket. */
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

/** From the moment a call is placed or taken, nothing else records, and sounds leave the phone's audio as it is. */
export const registerCallMicrophone = () => registerMicrophoneUser(runningCall);
