import { type RefObject, useRef } from 'react';
import type { HostInstance, TextInputProps } from 'react-native';

export function useKeyboardHeight(): number {
  return 0;
}

export function serveKeyboard(): void {}

export const sendByKey = (send: () => void): TextInputProps => ({ onSubmitEditing: send });

export const useKeysOver = (): RefObject<HostInstance | null> => useRef<HostInstance>(null);
