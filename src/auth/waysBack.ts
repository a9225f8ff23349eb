import { useEffect } from 'react';
import { onHardwareBack } from '@/platform/hardwareBack';
import { useLatest } from '@/platform/useLatest';
import type { AuthNavigation } from './authNavigation';

/**
 * While `isOnLaterStep`, the phone's back button calls `back` instead of leaving the screen, and the back gesture is
 * off.
 */
export function useBackWithinScreen(navigation: AuthNavigation, isOnLaterStep: boolean, back: () => void): void {
  const latestBack = useLatest(back);

  useEffect(() => {
    navigation.setOptions({ gestureEnabled: !isOnLaterStep });
    if (!isOnLaterStep) return;
    return onHardwareBack(() => {
      if (!navigation.isFocused()) return false;
      latestBack.current();
      return true;
    });
  }, [navigation, isOnLaterStep, latestBack]);
}

/** Calls `onTurningBack` when the user goes back from the screen, but not when another screen replaces it. */
export function useTurningBack(navigation: AuthNavigation, onTurningBack: () => void): void {
  const latest = useLatest(onTurningBack);

  useEffect(
    () =>
      navigation.addListener('beforeRemove', ({ data }) => {
        if (['GO_BACK', 'POP', 'POP_TO_TOP'].includes(data.action.type)) latest.current();
      }),
    [navigation, latest],
  );
}
