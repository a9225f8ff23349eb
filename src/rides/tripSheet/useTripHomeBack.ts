import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { onHardwareBack } from '@/platform/hardwareBack';
import { useLatest } from '@/platform/useLatest';

/** While enabled, the phone's back button leads from the screen of a running ride to the home. */
export function useTripHomeBack(enabled: boolean, onBack: () => void): void {
  const latestOnBack = useLatest(onBack);
  useFocusEffect(
    useCallback(() => {
      if (!enabled) return;
      return onHardwareBack(() => {
        latestOnBack.current();
        return true;
      });
    }, [enabled, latestOnBack]),
  );
}
