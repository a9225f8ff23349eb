import { useEffect, useState } from 'react';
import { Keyboard, type TextInputProps } from 'react-native';

/**
 * The keyboard's height above the navigation bar; 0 if it is closed. The app draws edge to edge, so Android does not
 * shrink the window. Instead, the app's root uses this height as bottom padding.
 */
export function useKeyboardHeight(): number {
  const [height, setHeight] = useState(() => Keyboard.metrics()?.height ?? 0);

  useEffect(() => {
    const shown = Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) => setHeight(endCoordinates.height));
    const hidden = Keyboard.addListener('keyboardDidHide', () => setHeight(0));
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, []);

  return height;
}

/** For an entry of several lines: the keyboard's key sends the text, and the keyboard stays open. */
export const sendByKey = (send: () => void): TextInputProps => ({
  returnKeyType: 'send',
  submitBehavior: 'submit',
  onSubmitEditing: send,
});
