import { createRoomListeners, type VoiceRoom } from './liveRoom';
import { onConnected } from './network';
import { onTestEvent } from './testDevice';
import type { Unsubscribe } from './types';

/** A call without a media server and without sound. It reports a lost connection, too. Tests play the other side. */
export function createSilentRoom(): VoiceRoom {
  const { emit, of } = createRoomListeners();
  let stop: Unsubscribe[] = [];
  let reconnecting = false;

  const followConnection = (connected: boolean | null) => {
    if (reconnecting === (connected === false)) return;
    reconnecting = !reconnecting;
    emit(reconnecting ? 'reconnecting' : 'reconnected');
  };

  return {
    ...of,
    async connect() {
      stop = [onTestEvent('callRoom', emit), onConnected(followConnection)];
    },
    async setMicrophone(on) {
      if (on) emit('microphonePublished');
    },
    stopTracks() {},
    async disconnect() {
      for (const end of stop) end();
      emit('disconnected');
    },
  };
}
