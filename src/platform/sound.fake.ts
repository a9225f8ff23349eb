/*
 * Records audio modes, sounds and vibrations for tests instead of producing them. A sound is
 * recorded when it is played, not when it is loaded.
 */
import type { AudioMode, Sound } from './sound';
import { record, testSetting } from './testDevice';

export async function setAudioMode(mode: AudioMode): Promise<void> {
  record('audioModes', mode);
}

export const mayChangeAudioMode = () => !testSetting('callOfOtherApp');

export async function loadSound(asset: number, _volume: number): Promise<Sound> {
  return { playFromStart: async () => record('playedSounds', asset) };
}

export function vibrate(ms: number): void {
  record('vibrations', ms);
}
