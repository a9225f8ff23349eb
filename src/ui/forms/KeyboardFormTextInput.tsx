import { type ComponentRef, useCallback, useContext, useEffect, useRef } from 'react';
import { type FocusEvent, TextInput, type TextInputProps } from 'react-native';
import { focusedInput } from './focusedInput';
import { RevealInputInForm } from './KeyboardForm';
import { takeTyped } from './takeTyped';

type TextInputInstance = ComponentRef<typeof TextInput>;

const FOCUS_PAUSE_MS = 140; // until the keyboard has come up

/** A focus handler that brings a text input of a `KeyboardForm` into view. Elsewhere it does nothing. */
export function useScrollInputOnFocus(): (event: FocusEvent) => void {
  const reveal = useContext(RevealInputInForm);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const mounted = useRef(false);

  useEffect(() => {
    mounted.current = true;
    return () => {
      mounted.current = false;
      clearTimeout(timer.current);
    };
  }, []);

  return useCallback(
    (event) => {
      const input = event.currentTarget as unknown as TextInputInstance;
      if (!reveal || !input) return;
      const isWanted = () => mounted.current && focusedInput() === input;
      clearTimeout(timer.current);
      timer.current = setTimeout(() => {
        if (isWanted()) reveal(input, isWanted);
      }, FOCUS_PAUSE_MS);
    },
    [reveal],
  );
}

/** A text input that scrolls itself into view when it gains the focus. */
export function KeyboardFormTextInput({ onFocus, ...input }: TextInputProps & { ref?: React.Ref<TextInputInstance> }) {
  const scrollIntoView = useScrollInputOnFocus();
  return (
    <TextInput
      {...input}
      onChangeText={takeTyped(input)}
      onFocus={(event) => {
        scrollIntoView(event);
        onFocus?.(event);
      }}
    />
  );
}
