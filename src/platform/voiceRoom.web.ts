import type { CoreRoom } from 'livekit-client/core';
import { appInfo } from './appInfo';
import { createLiveRoom, type VoiceRoom } from './liveRoom';
import { createSilentRoom } from './silentRoom';
import { record } from './testDevice';

export type { VoiceRoom, VoiceRoomEvent } from './liveRoom';

/** The local service has no media server. To use one of your own, add `?set.mediaServer=1` to the page's address. */
export function createVoiceRoom(): VoiceRoom {
  const { environment, mediaServer } = appInfo.settings;
  if (environment === 'local' && !mediaServer) return createSilentRoom();
  return createLiveRoom(() => import('livekit-client/core'), playVoices);
}

function playVoices(room: CoreRoom, { RoomEvent }: typeof import('livekit-client/core')) {
  room.on(RoomEvent.TrackSubscribed, (track) => document.body.append(track.attach()));
  room.on(RoomEvent.TrackUnsubscribed, (track) => {
    for (const element of track.detach()) element.remove();
  });
}

export async function startCallAudio(): Promise<void> {
  record('callAudio', 'started');
}

export async function stopCallAudio(): Promise<void> {
  record('callAudio', 'stopped');
}

/** Browsers have only one output, so the button changes nothing. */
export async function setLoudspeaker(on: boolean): Promise<void> {
  record('callAudio', on ? 'loudspeaker' : 'earpiece');
}
