/*
 * Joins a voice room to a call lifecycle and hands back four controls for the sound of one call.
 * The lifecycle receives the steps for starting and stopping as callbacks, while room events go
 * straight to the caller's handlers. Muting and loudspeaker changes also pass through the
 * lifecycle, not directly to the room.
 */
import { waitForAudioModeChanges } from '@/core/audio/audioModeQueue';
import { createVoiceRoom, setLoudspeaker, startCallAudio, stopCallAudio } from '@/platform/voiceRoom';
import { createCallMediaLifecycle } from './callMediaLifecycle';
import type { VoiceCallJoin } from './voiceCall';

/** The sound of one call. */
export interface VoiceCallMedia {
  connect(): Promise<void>;
  close(): Promise<void>;
  mute(muted: boolean): Promise<void>;
  speaker(on: boolean): Promise<void>;
}

/** What the call's room reports. */
export interface VoiceCallMediaEvents {
  onDisconnected(): void;
  onPeerLeft(): void;
  onPeerReturned(): void;
  onReconnecting(): void;
  onReconnected(): void;
}

export function createVoiceCallMedia(
  { url, token }: Pick<VoiceCallJoin, 'url' | 'token'>,
  events: VoiceCallMediaEvents,
): VoiceCallMedia {
  const room = createVoiceRoom();
  // Each subscription returns its own stop function, kept here so that removeListeners can undo
  // all five.
  const stopListening = [
    room.on('disconnected', events.onDisconnected),
    room.on('peerLeft', events.onPeerLeft),
    room.on('peerJoined', events.onPeerReturned),
    room.on('reconnecting', events.onReconnecting),
    room.on('reconnected', events.onReconnected),
  ];

  const lifecycle = createCallMediaLifecycle({
    async startAudio() {
      // Audio mode changes already under way are waited for, so that they do not overlap with the
      // start of the call audio.
      await waitForAudioModeChanges();
      await startCallAudio();
    },
    stopAudio: stopCallAudio,
    connect: () => room.connect(url, token),
    enableMicrophone: () => room.setMicrophone(true),
    stopTracks: room.stopTracks,
    disconnect: room.disconnect,
    removeListeners() {
      for (const stop of stopListening) stop();
    },
  });
  // Stays when the other listeners are removed: the microphone may still be published while the call is ending.
  room.on('microphonePublished', () => {
    if (lifecycle.closed) room.stopTracks();
  });

  return {
    connect: lifecycle.connect,
    close: lifecycle.close,
    // The flag is inverted: mute(true) becomes setMicrophone(false).
    mute: (muted) => lifecycle.control(() => room.setMicrophone(!muted)),
    speaker: (on) => lifecycle.control(() => setLoudspeaker(on)),
  };
}
