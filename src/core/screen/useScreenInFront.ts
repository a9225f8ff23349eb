import { NavigationContext } from '@react-navigation/native';
import { useCallback, useContext, useSyncExternalStore } from 'react';

/** Whether the screen that contains the component is in front. Always true for a component outside the screens. */
export function useScreenInFront(): boolean {
  const screen = useContext(NavigationContext);

  const subscribe = useCallback(
    (listener: () => void) => {
      const stopFocus = screen?.addListener('focus', listener);
      const stopBlur = screen?.addListener('blur', listener);
      return () => {
        stopFocus?.();
        stopBlur?.();
      };
    },
    [screen],
  );
  return useSyncExternalStore(subscribe, () => screen?.isFocused() ?? true);
}
