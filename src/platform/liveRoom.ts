import type { CoreRoom } from 'livekit-client/core';
import type { Unsubscribe } from './types';

export type VoiceRoomEvent =
  'disconnected' | 'peerJoined' | 'peerLeft' | 'reconnecting' | 'reconnected' | 'microphonePublished';

export interface VoiceRoom {
  connect(url: string, token: string): Promise<void>;
  setMicrophone(on: boolean): Promise<void>;
  /** Stops local and remote tracks at once. */
  stopTracks(): void;
  /** May never end, so callers need a time limit. */
  disconnect(): Promise<void>;
  on(event: VoiceRoomEvent, listener: () => void): Unsubscribe;
  removeListeners(): void;
}

type Client = typeof import('livekit-client/core');

/** A room of the media server. Its client is large, so it is loaded with the first call. */
export function createLiveRoom(
  loadClient: () => Promise<Client>,
  onRoom?: (room: CoreRoom, client: Client) => void,
): VoiceRoom {
  const listeners = createRoomListeners();
  let room: CoreRoom | null = null;
  let entered = false;
  let left = false;
  // If the room cannot be entered, `connect` fails. The client then also reports a disconnection, which is left out.
  const report = (event: VoiceRoomEvent) => {
    if (entered || event !== 'disconnected') listeners.emit(event);
  };

  return {
    ...listeners.of,

    async connect(url, token) {
      const client = await loadClient();
      if (left) return; // The call has ended while the client was loading.
      room = openRoom(client, report);
      onRoom?.(room, client);
      await room.connect(url, token, { websocketTimeout: 10_000, peerConnectionTimeout: 15_000 });
      entered = true;
    },

    async setMicrophone(on) {
      if (!room) throw new Error('The voice room is not connected.');
      await room.localParticipant.setMicrophoneEnabled(on);
    },

    stopTracks() {
      if (!room) return;
      for (const participant of [room.localParticipant, ...room.remoteParticipants.values()]) {
        for (const publication of participant.trackPublications.values()) publication.track?.stop();
      }
    },

    async disconnect() {
      left = true;
      await room?.disconnect(true);
    },
  };
}

function openRoom({ createRoom, RoomEvent, AudioPresets }: Client, emit: (event: VoiceRoomEvent) => void): CoreRoom {
  return createRoom({
    audioCaptureDefaults: { echoCancellation: true, noiseSuppression: true, autoGainControl: true, channelCount: 1 },
    publishDefaults: { audioPreset: AudioPresets.speech, dtx: true, red: false },
  })
    .on(RoomEvent.Disconnected, () => emit('disconnected'))
    .on(RoomEvent.ParticipantConnected, () => emit('peerJoined'))
    .on(RoomEvent.ParticipantDisconnected, () => emit('peerLeft'))
    .on(RoomEvent.Reconnecting, () => emit('reconnecting'))
    .on(RoomEvent.Reconnected, () => emit('reconnected'))
    .on(RoomEvent.LocalTrackPublished, () => emit('microphonePublished'));
}

/** Keeps the listeners, because they are added before `connect` creates the room. */
export function createRoomListeners() {
  const listeners = new Set<{ event: VoiceRoomEvent; listener: () => void }>();
  return {
    emit(event: VoiceRoomEvent) {
      for (const entry of [...listeners]) if (entry.event === event) entry.listener();
    },
    of: {
      on(event: VoiceRoomEvent, listener: () => void): Unsubscribe {
        const entry = { event, listener };
        listeners.add(entry);
        return () => listeners.delete(entry);
      },
      removeListeners: () => listeners.clear(),
    },
  };
}
