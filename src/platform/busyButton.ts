import type { PressableProps } from 'react-native';

/** What makes a button refuse presses while it is busy: also the one whose finger goes up when it no longer is. */
export const useBusyButton = (isBusy: boolean): PressableProps | undefined => (isBusy ? REFUSING : undefined);

const REFUSING: PressableProps = { disabled: true, onPress: undefined, onPressIn: undefined };
