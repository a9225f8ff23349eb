/*
 * Plays sounds with an `Audio` element and vibrates where the browser can, while audio modes are
 * only recorded. `loadSound` waits until the browser expects to play to the end without a pause,
 * so a broken file fails there and not at the first play.
 */
import { bundledFile } from './files.web';
import type { AudioMode, Sound } from './sound';
import { record } from './testDevice';

export async function setAudioMode(mode: AudioMode): Promise<void> {
  record('audioModes', mode);
}

export const mayChangeAudioMode = () => true;

export async function loadSound(asset: number, volume: number): Promise<Sound> {
  const player = new Audio(await bundledFile(asset));
  player.volume = volume;
  await new Promise((resolve, reject) => {
    player.oncanplaythrough = resolve;
    player.onerror = () => reject(new Error('The sound was not loaded.'));
  });
  return {
    async playFromStart() {
      // A call during playback starts the sound over.
      player.currentTime = 0;
      await player.play(); // Browsers refuse this until the user has pressed something.
    },
  };
}

export function vibrate(ms: number): void {
  record('vibrations', ms);
  navigator.vibrate?.(ms);
}
