import { type ComponentProps, useRef } from 'react';
import type { TextInputSelectionChangeEvent } from 'react-native';
import { digitsBehind, dottedDong, editedDong } from '@/core/text/typedNumbers';
import { KeyboardFormTextInput } from './KeyboardFormTextInput';
import { usePlacedSelection } from './usePlacedSelection';
import { useReplacingTap } from './useReplacingTap';

/** A text input for whole dong. It shows the amount with dots; `value` and `onChangeText` have the digits alone. */
export function AmountInput({
  value = '',
  onChangeText,
  placeholder = '0',
  onBlur,
  ...input
}: ComponentProps<typeof KeyboardFormTextInput>) {
  // a digit typed beside a real "0" would give ten times the amount
  const shown = value === placeholder ? '' : dottedDong(value);
  const reported = useRef<string>(undefined); // the last text that came from the field
  const isCursorDue = useRef(false); // phones report the cursor in the typed text before its dots are drawn
  const behind = useRef(0); // digits behind the cursor, which typing does not change
  const [selection, select] = usePlacedSelection();
  const { taps, selectAllAgain } = useReplacingTap(() => {
    reported.current = undefined;
    behind.current = 0;
    select({ start: 0, end: shown.length });
  });

  const type = (text: string) => {
    selectAllAgain();
    const { digits, cursor } = editedDong(shown, text, behind.current, reported.current);
    reported.current = text;
    isCursorDue.current = true;
    behind.current = digitsBehind(cursor, dottedDong(digits));
    if (dottedDong(digits) !== text) select({ start: cursor, end: cursor });
    onChangeText?.(digits);
  };
  const followCursor = ({ nativeEvent: { selection } }: TextInputSelectionChangeEvent) => {
    const isOfTyped = isCursorDue.current && digitsBehind(selection.end, reported.current ?? shown) === behind.current;
    isCursorDue.current = false;
    if (!isOfTyped) behind.current = digitsBehind(selection.end, shown);
  };

  return (
    <KeyboardFormTextInput
      {...input}
      value={shown}
      placeholder={placeholder}
      inputMode="numeric"
      selectTextOnFocus
      selection={selection}
      onChangeText={type}
      onSelectionChange={followCursor}
      {...taps}
      onBlur={(event) => {
        selectAllAgain();
        onBlur?.(event);
      }}
    />
  );
}
