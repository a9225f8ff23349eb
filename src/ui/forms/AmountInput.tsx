import { type ComponentProps, useRef } from 'react';
import type { TextInputSelectionChangeEvent } from 'react-native';
import { digitsBehind, dottedDong, editedDong } from '@/core/text/typedNumbers';
import { KeyboardFormTextInput } from './KeyboardFormTextInput';
import { usePlacedSelection } from './usePlacedSelection';
import { useReplacingTap } from './useReplacingTap';

/** A text input for whole dong. They are written with dots; its value, and what it hands on, are the digits alone. */
export function AmountInput({
  value = '',
  onChangeText,
  placeholder = '0',
  onBlur,
  ...input
}: ComponentProps<typeof KeyboardFormTextInput>) {
  const shown = value === placeholder ? '' : dottedDong(value); // a figure typed beside a real "0" would be ten times as much
  const told = useRef<string>(undefined);
  const isCursorDue = useRef(false); // phones tell of the cursor in the typed text before its dots are drawn
  const behind = useRef(0); // digits behind the cursor: typing leaves them as they are
  const [selection, select] = usePlacedSelection();
  const { taps, beginAnew } = useReplacingTap(() => {
    told.current = undefined;
    behind.current = 0;
    select({ start: 0, end: shown.length });
  });

  const type = (text: string) => {
    beginAnew();
    const { digits, cursor } = editedDong(shown, text, behind.current, told.current);
    told.current = text;
    isCursorDue.current = true;
    behind.current = digitsBehind(cursor, dottedDong(digits));
    if (dottedDong(digits) !== text) select({ start: cursor, end: cursor });
    onChangeText?.(digits);
  };
  const followCursor = ({ nativeEvent: { selection } }: TextInputSelectionChangeEvent) => {
    const isOfTyped = isCursorDue.current && digitsBehind(selection.end, told.current ?? shown) === behind.current;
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
        beginAnew();
        onBlur?.(event);
      }}
    />
  );
}
