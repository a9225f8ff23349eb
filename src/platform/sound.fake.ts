import type { AudioMode, Sound } from './sound';
import { record } from './testDevice';

export async function setAudioMode(mode: AudioMode): Promise<void> {
  record('audioModes', mode);
}

export async function loadSound(asset: number, _volume: number): Promise<Sound> {
  return { playFromStart: async () => record('playedSounds', asset) };
}

export function vibrate(ms: number): void {
  record('vibrations', ms);
}
