import { useEffect } from 'react';
import { hooks } from '@/core/hooks';
import { useAppActive } from '@/core/screen/useAppActive';
import { useAuthStore } from '@/core/session/authStore';
import { vibrate } from '@/platform/sound';
import { isIncomingCall } from './voiceCall';
import { useVoiceCallStore } from './voiceCallStore';

const RING_EVERY_MS = 2_500;
const VIBRATION_MS = 800;

/** Vibrates and rings for an incoming call until it is answered or ended, or the user leaves the app. */
export function useRinging(): void {
  const role = useAuthStore((state) => state.role);
  const awaitsAnswer = useVoiceCallStore(({ call, busy }) => call !== null && !busy && isIncomingCall(call, role));
  const active = useAppActive();

  useEffect(() => {
    if (!awaitsAnswer || !active || !role) return;
    let isRinging = true;
    const ring = () => {
      vibrate(VIBRATION_MS);
      hooks.playNotifySound(role, () => isRinging).catch(() => {}); // Without the sound, the vibration goes on.
    };
    ring();
    const timer = setInterval(ring, RING_EVERY_MS);
    return () => {
      isRinging = false;
      clearInterval(timer);
    };
  }, [awaitsAnswer, active, role]);
}
