import type { TextInputProps } from 'react-native';

export function useKeyboardHeight(): number {
  return 0;
}

export function serveKeyboard(): void {}

export const sendByKey = (send: () => void): TextInputProps => ({ onSubmitEditing: send });
