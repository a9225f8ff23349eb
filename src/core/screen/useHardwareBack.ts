import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { onHardwareBack } from '@/platform/hardwareBack';
import { useLatest } from '@/platform/useLatest';

/** While `enabled` and the screen is in front, the phone's back button calls `onBack` instead of leaving the screen. */
export function useHardwareBack(enabled: boolean, onBack: () => void): void {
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
