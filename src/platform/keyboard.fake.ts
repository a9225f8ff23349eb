/*
 * Keeps the keyboard closed, and sends text through the submit event alone.
 */
import type { TextInputProps } from 'react-native';

export function useKeyboardHeight(): number {
  return 0;
}

export const sendByKey = (send: () => void): TextInputProps => ({ onSubmitEditing: send });
