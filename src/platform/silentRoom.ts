import { createRoomListeners, type VoiceRoom } from './liveRoom';
import { onTestEvent } from './testDevice';

/** A call without a media server: nothing is heard, and tests send what the other side does. */
export function createSilentRoom(): VoiceRoom {
  const { emit, of } = createRoomListeners();
  let stop = () => {};
  return {
    ...of,
    async connect() {
      stop = onTestEvent('callRoom', emit);
    },
    async setMicrophone(on) {
      if (on) emit('microphonePublished');
    },
    stopTracks() {},
    async disconnect() {
      stop();
      emit('disconnected');
    },
  };
}
