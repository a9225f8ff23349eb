import type { TextInputProps } from 'react-native';
import { editedDigits } from '@/core/text/typedNumbers';

/**
 * For a field that takes a bank account, an identity number or a tax code. Its content is selected when it gains the
 * focus, so that a pasted number replaces it. A second tap sets the cursor.
 */
export const numberInput = (value: string, most: number, onChange: (digits: string) => void) =>
  ({
    value,
    keyboardType: 'number-pad',
    selectTextOnFocus: true,
    onChangeText: (text) => onChange(editedDigits(value, text, most)),
  }) satisfies TextInputProps;
