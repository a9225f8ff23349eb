import type { Ref } from 'react';
import type { HostInstance } from 'react-native';

/** Phones take `aria-disabled` as it is. */
export const useAriaDisabled = (_isDisabled: boolean): Ref<HostInstance> | undefined => undefined;
