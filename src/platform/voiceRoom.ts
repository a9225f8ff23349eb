import { createLiveRoom, type VoiceRoom } from './liveRoom';

export type { VoiceRoom, VoiceRoomEvent } from './liveRoom';

export function createVoiceRoom(): VoiceRoom {
  return createLiveRoom(async () => {
    await callSupport();
    return import('livekit-client/core');
  });
}

const OUTPUTS_AT_THE_EAR = ['bluetooth', 'headset', 'earpiece'] as const; // the best first

/** Before `connect`, and after every change of the audio mode that is still queued. */
export async function startCallAudio(): Promise<void> {
  const { AudioSession } = await callSupport();
  await AudioSession.configureAudio({
    android: {
      preferredOutputList: [...OUTPUTS_AT_THE_EAR, 'speaker'],
      audioTypeOptions: { audioMode: 'inCommunication' },
    },
  });
  await AudioSession.startAudioSession();
}

export async function stopCallAudio(): Promise<void> {
  const { AudioSession } = await callSupport();
  await AudioSession.stopAudioSession();
}

/** Off, the sound goes back to the headset, if there is one. An output that the phone lacks would change nothing. */
export async function setLoudspeaker(on: boolean): Promise<void> {
  const { AudioSession } = await callSupport();
  const outputs = on ? [] : await AudioSession.getAudioOutputs().catch(() => []);
  const atTheEar = OUTPUTS_AT_THE_EAR.find((output) => outputs.includes(output)) ?? 'earpiece';
  await AudioSession.selectAudioOutput(on ? 'speaker' : atTheEar);
}

let support: Promise<typeof import('@livekit/react-native')> | undefined;

/** Throws at import where its native half is missing: loaded with the first call, and again after a failure. */
function callSupport() {
  support ??= import('@livekit/react-native').then(
    (livekit) => {
      livekit.registerGlobals();
      return livekit;
    },
    (error) => {
      support = undefined;
      throw error;
    },
  );
  return support;
}
