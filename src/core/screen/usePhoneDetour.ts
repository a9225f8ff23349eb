import { useEffect, useEffectEvent, useRef } from 'react';
import { useAuthStore } from '../session/authStore';
import { hasRiderContactPhone } from '../text/vietnamPhone';
import { useScreenInFront } from './useScreenInFront';

/**
 * Riders without a phone number must enter one on another screen before they can book. Call the returned function when
 * they leave for it. When they return with a number, `tell` says that nothing has been booked yet.
 */
export function usePhoneDetour(tell: () => void): () => void {
  const isAway = useRef(false);
  const isInFront = useScreenInFront();
  const onReturn = useEffectEvent(() => {
    if (isAway.current && hasRiderContactPhone(useAuthStore.getState().profile?.phone)) tell();
    isAway.current = false;
  });
  useEffect(() => {
    if (isInFront) onReturn();
  }, [isInFront]);

  return () => {
    isAway.current = true;
  };
}
