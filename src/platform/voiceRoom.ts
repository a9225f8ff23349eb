import { createLiveRoom, type VoiceRoom } from './liveRoom';

export type { VoiceRoom, VoiceRoomEvent } from './liveRoom';

export function createVoiceRoom(): VoiceRoom {
  return createLiveRoom(async () => {
    await callSupport();
    return import('livekit-client/core');
  });
}

const OUTPUTS_AT_THE_EAR = ['bluetooth', 'headset', 'earpiece'] as const; // Best first.

/** Call this before `connect`, but after all queued changes of the audio mode. */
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

/**
 * When the loudspeaker is switched off, the sound goes to the headset if there is one. Selecting an output that the
 * phone does not have would change nothing.
 */
export async function setLoudspeaker(on: boolean): Promise<void> {
  const { AudioSession } = await callSupport();
  const outputs = on ? [] : await AudioSession.getAudioOutputs().catch(() => []);
  const atTheEar = OUTPUTS_AT_THE_EAR.find((output) => outputs.includes(output)) ?? 'earpiece';
  await AudioSession.selectAudioOutput(on ? 'speaker' : atTheEar);
}

let support: Promise<typeof import('@livekit/react-native')> | undefined;

/** The package throws on import if its native part is missing, so it is loaded with the first call. */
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
