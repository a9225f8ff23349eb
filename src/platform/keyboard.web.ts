import type { TextInputProps } from 'react-native';

/** Browsers make room for the keyboard by themselves. */
export function useKeyboardHeight(): number {
  return 0;
}

/** Enter sends the text; Shift and Enter begin a new line. */
export const sendByKey = (send: () => void): TextInputProps => ({
  onKeyPress(event) {
    const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
    if (key !== 'Enter' || shiftKey || isComposing) return;
    event.preventDefault();
    send();
  },
});
