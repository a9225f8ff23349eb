import type { TextInputProps } from 'react-native';
import { plainDigits } from '@/core/text/plainDigits';
import { visibleText } from '@/core/text/visibleText';

const NUMBER_PADS: (string | undefined)[] = ['number-pad', 'phone-pad', 'decimal-pad', 'numeric'];

/**
 * The `onChangeText` of a text input, without invisible characters. With a number pad, the digits of every keyboard
 * become 0 to 9.
 */
export function takeTyped({ keyboardType, inputMode, onChangeText }: TextInputProps) {
  if (!onChangeText) return undefined;
  const hasNumberPad = NUMBER_PADS.includes(keyboardType) || NUMBER_PADS.includes(inputMode);
  return (text: string) => onChangeText(hasNumberPad ? plainDigits(visibleText(text)) : visibleText(text));
}
