import { createRoomListeners, type VoiceRoom } from './liveRoom';
import { onConnected } from './network';
import { onTestEvent } from './testDevice';
import type { Unsubscribe } from './types';

/**
 * A call without a media server: nothing is heard. Like a real room it tells of a lost connection, and tests send what
 * the other side does.
 */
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
