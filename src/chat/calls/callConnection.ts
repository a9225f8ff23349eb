import { pauseMicrophoneUsers } from '@/core/audio/microphoneUsers';
import { ensureMicrophonePermission } from '@/core/permissions/microphone';
import { canPresentPermissionPrompt } from '@/core/permissions/promptCooldown';
import { CallRefusal } from './callFailure';
import type { CallInterruption } from './callTimers';
import type { VoiceCall } from './voiceCall';
import { createVoiceCallMedia, type VoiceCallMedia } from './voiceCallMedia';
import { voiceCallService } from './voiceCallService';

interface CallConnectionReports {
  onJoined(call: VoiceCall): void;
  onInterrupted(reason: CallInterruption): void;
  onResumed(reason: CallInterruption): void;
  /** The call cannot go on. `error` is set if the user should be told the reason. */
  onLost(error?: unknown): void;
}

/** Shown if the microphone is not allowed, but the user was asked a moment ago and is not asked again. */
const NO_MICROPHONE = 'Bật quyền microphone trong Cài đặt để gọi.';

/**
 * The sound of the calls, one after the other: each starts only when the one before it has released the phone's audio.
 */
export function createCallConnection(reports: CallConnectionReports) {
  let started: { callId: string; controller: AbortController } | null = null;
  let media: VoiceCallMedia | null = null;
  let lastStep: Promise<unknown> = Promise.resolve(); // Never rejects.

  /** The signal is aborted when the call ends on this phone. */
  async function connect(callId: string, signal: AbortSignal) {
    if (signal.aborted) return;
    await pauseMicrophoneUsers();
    const mayAsk = await canPresentPermissionPrompt('microphone');
    const allowed = await ensureMicrophonePermission({ signal, shouldContinue: () => !signal.aborted });
    if (signal.aborted) return;
    if (!allowed) return reports.onLost(mayAsk ? undefined : new CallRefusal(NO_MICROPHONE, 403));

    const join = await voiceCallService.join(callId, signal);
    reports.onJoined(join.call);
    if (signal.aborted) return; // The call has ended while it was being joined.
    media = createVoiceCallMedia(join, {
      onDisconnected: () => reports.onLost(),
      onPeerLeft: () => reports.onInterrupted('peerLeft'),
      onPeerReturned: () => reports.onResumed('peerLeft'),
      onReconnecting: () => reports.onInterrupted('reconnecting'),
      onReconnected: () => reports.onResumed('reconnecting'),
    });
    await media.connect();
  }

  return {
    /** Null until the app enters the call's room. */
    media: () => media,

    start(callId: string) {
      if (started?.callId === callId) return;
      const controller = new AbortController();
      const { signal } = controller;
      started = { callId, controller };
      lastStep = lastStep
        .then(() => connect(callId, signal))
        .catch((error) => {
          if (!signal.aborted) reports.onLost(error);
        });
    },

    close() {
      started?.controller.abort();
      started = null;
      lastStep = Promise.all([lastStep, media?.close()]);
      media = null;
    },
  };
}
