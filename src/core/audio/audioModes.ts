import type { AudioMode } from '@/platform/sound';

/** For sounds of the app. After a recording, the phone returns to this mode. */
export const PLAYBACK_MODE: AudioMode = {
  allowsRecording: false,
  playsInSilentMode: true,
  staysActiveInBackground: false,
  ducksOthers: true,
  earpiece: false,
};

/** A recording in this mode goes on while the phone is locked or shows another app. */
export const RECORDING_MODE: AudioMode = { ...PLAYBACK_MODE, allowsRecording: true, staysActiveInBackground: true };
