/*
 * Decides whether a new notification may be heard, then plays the sound or falls back to
 * vibration. The user's own setting is checked before the operator's switch, so a muted app sends
 * no request. The audio mode must be set before the sound is loaded, and both are kept for later
 * calls.
 */
import { configureAudioMode } from '@/core/audio/audioModeQueue';
import { PLAYBACK_MODE } from '@/core/audio/audioModes';
import { isMicrophoneBusy } from '@/core/audio/microphoneUsers';
import type { UserRole } from '@/core/config/appVariant';
import { resolveWithin } from '@/platform/resolveWithin';
import { loadSound, mayChangeAudioMode, type Sound, setAudioMode, vibrate } from '@/platform/sound';
import { useNotificationPrefsStore } from '../preferences/notificationPrefsStore';
import { isNotificationSoundAllowed } from './soundConfig';

const VOLUME = 0.9;
const VIBRATION_MS = 80;
const LOADING_LIMIT_MS = 3_000;

let isModeSet = false;
let sound: Promise<Sound> | null = null;

/**
 * Plays the sound of a new notification; if the phone cannot play it, it vibrates. Does nothing while the microphone is
 * in use, or once `isWanted` answers false.
 */
export async function playNotifySound(role: UserRole, isWanted: () => boolean = () => true): Promise<void> {
  // A function and not a value, because the answer can change during each wait below.
  const mayPlay = () => isWanted() && !isMicrophoneBusy();
  if (!mayPlay() || !useNotificationPrefsStore.getState().soundEnabled) return;
  if (!(await isNotificationSoundAllowed(role)) || !mayPlay()) return;
  const maySetMode = () => mayPlay() && mayChangeAudioMode();
  try {
    // Once true, this stays true; a false result is tried again at the next notification.
    isModeSet ||= await configureAudioMode(setAudioMode, PLAYBACK_MODE, maySetMode);
    if (!isModeSet) throw new Error('The phone is used for a call or a recording.');
    sound ??= loadSound(require('../../../assets/sounds/notify.wav'), VOLUME);
    const loaded = await resolveWithin(sound, LOADING_LIMIT_MS, null);
    if (!loaded) throw new Error('The sound was not loaded.');
    if (mayPlay()) await loaded.playFromStart();
  } catch {
    // A kept promise that was rejected would make every later call fail, so the next one loads
    // anew.
    sound = null;
    if (mayPlay()) vibrate(VIBRATION_MS);
  }
}
