import { requireOptionalNativeModule } from 'expo';
import type { AudioPlayer } from 'expo-audio';
import { Vibration } from 'react-native';

export interface AudioMode {
  allowsRecording: boolean;
  playsInSilentMode: boolean;
  staysActiveInBackground: boolean;
  ducksOthers: boolean;
  earpiece: boolean;
}

export interface Sound {
  playFromStart(): Promise<void>;
}

/** The phone has only one audio mode, so only the app's queue of audio modes may call this. */
export async function setAudioMode(mode: AudioMode): Promise<void> {
  const { setAudioModeAsync } = await import('expo-audio');
  await setAudioModeAsync({
    allowsRecording: mode.allowsRecording,
    playsInSilentMode: mode.playsInSilentMode,
    shouldPlayInBackground: mode.staysActiveInBackground,
    allowsBackgroundRecording: mode.staysActiveInBackground,
    interruptionMode: mode.ducksOthers ? 'duckOthers' : 'mixWithOthers',
    shouldRouteThroughEarpiece: mode.earpiece,
  });
}

/** False on older phones while another app has a call: a change would put that call on the loudspeaker. */
export function mayChangeAudioMode(): boolean {
  const calls = requireOptionalNativeModule<{ mayChangeAudioMode(): boolean }>('CallService');
  return calls?.mayChangeAudioMode() ?? true;
}

/** Rejects if the sound cannot be loaded. */
export async function loadSound(asset: number, volume: number): Promise<Sound> {
  const { createAudioPlayer } = await import('expo-audio');
  const player = createAudioPlayer(asset);
  player.volume = volume;
  try {
    await untilLoaded(player);
  } catch (error) {
    player.release();
    throw error;
  }
  return {
    async playFromStart() {
      await player.seekTo(0);
      player.play();
    },
  };
}

function untilLoaded(player: AudioPlayer): Promise<void> {
  return new Promise((resolve, reject) => {
    const subscription = player.addListener('playbackStatusUpdate', ({ isLoaded, error }) => {
      if (!isLoaded && !error) return;
      subscription.remove();
      if (error) reject(new Error(error));
      else resolve();
    });
    if (player.isLoaded) resolve();
  });
}

export function vibrate(ms: number): void {
  try {
    Vibration.vibrate(ms);
  } catch {
    // The phone cannot vibrate.
  }
}
