import type { TextInputProps } from 'react-native';
import { plainDigits } from '@/core/text/plainDigits';

const NUMBER_PADS: (string | undefined)[] = ['number-pad', 'phone-pad', 'decimal-pad', 'numeric'];

/** The `onChangeText` of a text input. With a number pad it gets digits from 0 to 9, whatever the keyboard writes. */
export function takeTyped({ keyboardType, inputMode, onChangeText }: TextInputProps) {
  const hasNumberPad = NUMBER_PADS.includes(keyboardType) || NUMBER_PADS.includes(inputMode);
  return hasNumberPad && onChangeText ? (text: string) => onChangeText(plainDigits(text)) : onChangeText;
}
