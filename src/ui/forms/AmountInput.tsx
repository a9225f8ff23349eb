import { useRef } from 'react';
import type { TextInputProps, TextInputSelectionChangeEvent } from 'react-native';
import { digitsBehind, dottedDong, editedDong } from '@/core/text/typedNumbers';
import { KeyboardFormTextInput } from './KeyboardFormTextInput';
import { usePlacedSelection } from './usePlacedSelection';

interface Props
  extends Pick<TextInputProps, 'aria-label' | 'placeholderTextColor' | 'editable' | 'style' | 'onFocus' | 'onBlur'> {
  /** Digits only. */
  amount: string;
  onChange: (digits: string) => void;
}

/**
 * Whole dong, written with dots. A tap selects the amount, so that what is typed next replaces it instead of making it a
 * thousand times as much; only a second tap sets the cursor.
 */
export function AmountInput({ amount, onChange, onBlur, ...input }: Props) {
  const shown = amount === '0' ? '' : dottedDong(amount); // a figure typed beside a real "0" would be ten times as much
  const told = useRef<string>(undefined);
  const isCursorDue = useRef(false); // phones tell of the cursor in the typed text before its dots are drawn
  const behind = useRef(0); // digits behind the cursor: typing leaves them as they are
  const isTapped = useRef(false);
  const [selection, select] = usePlacedSelection();

  const type = (text: string) => {
    isTapped.current = false;
    const { digits, cursor } = editedDong(shown, text, behind.current, told.current);
    told.current = text;
    isCursorDue.current = true;
    behind.current = digitsBehind(cursor, dottedDong(digits));
    if (dottedDong(digits) !== text) select({ start: cursor, end: cursor });
    onChange(digits);
  };
  const followCursor = ({ nativeEvent: { selection } }: TextInputSelectionChangeEvent) => {
    const isOfTyped = isCursorDue.current && digitsBehind(selection.end, told.current ?? shown) === behind.current;
    isCursorDue.current = false;
    if (!isOfTyped) behind.current = digitsBehind(selection.end, shown);
  };
  const selectAll = () => {
    if (isTapped.current) return;
    isTapped.current = true;
    told.current = undefined;
    behind.current = 0;
    select({ start: 0, end: shown.length });
  };

  return (
    <KeyboardFormTextInput
      {...input}
      value={shown}
      placeholder="0"
      inputMode="numeric"
      selectTextOnFocus
      selection={selection}
      onChangeText={type}
      onSelectionChange={followCursor}
      onPress={selectAll}
      {...{ onClick: selectAll }} // what a browser calls a press
      onBlur={(event) => {
        isTapped.current = false;
        onBlur?.(event);
      }}
    />
  );
}
