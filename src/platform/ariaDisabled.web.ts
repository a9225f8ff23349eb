import { type Ref, useLayoutEffect, useRef } from 'react';
import type { HostInstance } from 'react-native';

/** In browsers the property `aria-disabled` also makes a button `disabled`, and such a one loses the focus. This only marks it. */
export function useAriaDisabled(isDisabled: boolean): Ref<HostInstance> {
  const button = useRef<HostInstance>(null);
  useLayoutEffect(() => {
    const element = button.current as unknown as HTMLElement | null;
    if (!isDisabled || !element) return;
    element.ariaDisabled = 'true';
    return () => {
      element.ariaDisabled = null;
    };
  }, [isDisabled]);
  return button;
}
