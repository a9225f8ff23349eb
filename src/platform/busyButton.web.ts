import { type Ref, useLayoutEffect, useRef } from 'react';
import type { HostInstance, PressableProps } from 'react-native';

/** Browsers take the focus from a button that is `disabled`. A busy one is only marked so, and does nothing. */
export function useBusyButton(isBusy: boolean): PressableProps & { ref: Ref<HostInstance> } {
  const ref = useRef<HostInstance>(null);
  useLayoutEffect(() => {
    const element = ref.current as unknown as HTMLElement | null;
    if (!isBusy || !element) return;
    element.ariaDisabled = 'true';
    return () => {
      element.ariaDisabled = null;
    };
  }, [isBusy]);
  return isBusy ? { ref, disabled: undefined, onPress: undefined, onPressIn: undefined } : { ref };
}
