import { type ComponentRef, useContext, useEffect, useRef } from 'react';
import { View } from 'react-native';
import { RevealInputInForm } from '@/ui/forms/KeyboardForm';
import { ErrorText } from './ErrorText';

/** Why the user's last action has failed. Scrolls into view, because the button may be far below. */
export function ActionFailure({ text }: { text: string }) {
  const line = useRef<ComponentRef<typeof View>>(null);
  const reveal = useContext(RevealInputInForm);

  useEffect(() => {
    const shown = line.current;
    if (text && shown) reveal?.(shown, () => line.current === shown);
  }, [text, reveal]);

  if (!text) return null;
  return (
    <View ref={line} collapsable={false}>
      <ErrorText text={text} />
    </View>
  );
}
