import type { ModalProps } from 'react-native';

export const nativeDriver: boolean = true;

/** Set if a modal must close with another animation than it opens with. */
export const modalExit: ModalProps['animationType'] | undefined = undefined;
