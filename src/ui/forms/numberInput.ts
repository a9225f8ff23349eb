import type { TextInputProps } from 'react-native';
import { editedDigits } from '@/core/text/typedNumbers';

/**
 * How a field takes a bank account, an identity number or a tax code. It selects its content when it is entered, so that a
 * pasted number replaces the one there; a second tap sets the cursor.
 */
export const numberInput = (value: string, most: number, onChange: (digits: string) => void) =>
  ({
    value,
    keyboardType: 'number-pad',
    selectTextOnFocus: true,
    onChangeText: (text) => onChange(editedDigits(value, text, most)),
  }) satisfies TextInputProps;
