import type { ModalProps } from 'react-native';

export const nativeDriver: boolean = true;

/** How a modal leaves, where that is not the way it came. */
export const modalExit: ModalProps['animationType'] | undefined = undefined;
