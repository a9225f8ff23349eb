import { useEffect } from 'react';
import { onHardwareBack } from '@/platform/hardwareBack';
import { useLatest } from '@/platform/useLatest';
import type { AuthNavigation } from './authNavigation';

/** While `isOnLaterStep`, the phone's own ways back do what the screen's back button does instead of leaving it. */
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

/** Tells when the user turns back from the screen, not when it makes way for another one. */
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
