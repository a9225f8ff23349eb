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

/** The phone has one audio mode. Only the app's queue of audio modes calls this. */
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

/** False while a change would put a call of another app on the loudspeaker, as older phones do. */
export function mayChangeAudioMode(): boolean {
  const calls = requireOptionalNativeModule<{ mayChangeAudioMode(): boolean }>('CallService');
  return calls?.mayChangeAudioMode() ?? true;
}

/** Rejects when the sound cannot be loaded. */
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
    // A phone without a motor stays still.
  }
}
