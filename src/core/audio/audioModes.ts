import type { AudioMode } from '@/platform/sound';

/** For sounds of the app; also what everybody else leaves behind. */
export const PLAYBACK_MODE: AudioMode = {
  allowsRecording: false,
  playsInSilentMode: true,
  staysActiveInBackground: false,
  ducksOthers: true,
  earpiece: false,
};

/** Goes on while the phone is locked or shows another app. */
export const RECORDING_MODE: AudioMode = { ...PLAYBACK_MODE, allowsRecording: true, staysActiveInBackground: true };
