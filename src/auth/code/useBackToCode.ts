import { useEffect } from 'react';
import { onHardwareBack } from '@/platform/hardwareBack';
import { useLatest } from '@/platform/useLatest';
import type { AuthNavigation } from '../authNavigation';

/** From the PIN that follows a code, every way back leads to the code. */
export function useBackToCode(navigation: AuthNavigation, isOnPinStep: boolean, returnToCode: () => void) {
  const latestReturn = useLatest(returnToCode);

  useEffect(() => {
    navigation.setOptions({ gestureEnabled: !isOnPinStep });
    if (!isOnPinStep) return;
    return onHardwareBack(() => {
      if (!navigation.isFocused()) return false;
      latestReturn.current();
      return true;
    });
  }, [navigation, isOnPinStep, latestReturn]);
}
