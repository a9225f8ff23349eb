import { useEffect, useState } from 'react';
import { Keyboard, type TextInputProps } from 'react-native';

/**
 * Height above the navigation bar; 0 without a keyboard. The app draws edge to edge, so Android does not shrink the
 * window: the app root gives its content this bottom padding.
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

/** For an entry of several lines whose key sends what was written, and leaves the keyboard open. */
export const sendByKey = (send: () => void): TextInputProps => ({
  returnKeyType: 'send',
  submitBehavior: 'submit',
  onSubmitEditing: send,
});
