import { useEffect, useState } from 'react';
import { Keyboard, type KeyboardMetrics, useWindowDimensions } from 'react-native';
import { IS_IPAD } from '../theme/screenLayout';

/** Whether forms make room for the keyboard. They always do, except for the floating or split keyboard of an iPad. */
export const useKeyboardAvoidance: () => boolean = IS_IPAD ? useDockedKeyboard : () => true;

function useDockedKeyboard(): boolean {
  const { width, height } = useWindowDimensions();
  const [docked, setDocked] = useState(() => isDocked(Keyboard.metrics(), width, height));

  useEffect(() => {
    let shown = Keyboard.isVisible();
    const update = (frame: KeyboardMetrics | null | undefined) => setDocked(shown && isDocked(frame, width, height));
    update(Keyboard.metrics());

    const show = ({ endCoordinates }: { endCoordinates: KeyboardMetrics }) => {
      shown = true;
      update(endCoordinates);
    };
    const hide = () => {
      shown = false;
      update(undefined);
    };
    const subscriptions = [
      Keyboard.addListener('keyboardWillShow', show),
      Keyboard.addListener('keyboardDidShow', show),
      Keyboard.addListener('keyboardWillHide', hide),
      Keyboard.addListener('keyboardDidHide', hide),
      Keyboard.addListener('keyboardWillChangeFrame', ({ endCoordinates }) => update(endCoordinates)),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [width, height]);

  return docked;
}

/** Whether the keyboard is at the window's bottom edge and as wide as the window. */
function isDocked(frame: KeyboardMetrics | null | undefined, windowWidth: number, windowHeight: number): boolean {
  return (
    frame != null &&
    frame.height > 0 &&
    frame.screenY < windowHeight &&
    frame.screenY + frame.height >= windowHeight - 1 &&
    frame.screenX <= 1 &&
    frame.screenX + frame.width >= windowWidth - 1
  );
}
