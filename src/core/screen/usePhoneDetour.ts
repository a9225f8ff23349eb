import { useEffect, useEffectEvent, useRef } from 'react';
import { useAuthStore } from '../session/authStore';
import { hasRiderContactPhone } from '../text/vietnamPhone';
import { useScreenInFront } from './useScreenInFront';

/**
 * Who books without a phone number is led away to enter it, and nothing is booked by that. Call the answer when they go;
 * `tell` is called once they are back with a number.
 */
export function usePhoneDetour(tell: () => void): () => void {
  const isAway = useRef(false);
  const isInFront = useScreenInFront();
  const welcomeBack = useEffectEvent(() => {
    if (isAway.current && hasRiderContactPhone(useAuthStore.getState().profile?.phone)) tell();
    isAway.current = false;
  });
  useEffect(() => {
    if (isInFront) welcomeBack();
  }, [isInFront]);

  return () => {
    isAway.current = true;
  };
}
