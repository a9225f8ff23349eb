import type { TextInputProps } from 'react-native';
import { plainDigits } from '@/core/text/plainDigits';
import { visibleText } from '@/core/text/visibleText';

const NUMBER_PADS: (string | undefined)[] = ['number-pad', 'phone-pad', 'decimal-pad', 'numeric'];

/**
 * The `onChangeText` of a text input. It gets only what the user can see. With a number pad it gets digits from 0 to 9,
 * whatever the keyboard writes.
 */
export function takeTyped({ keyboardType, inputMode, onChangeText }: TextInputProps) {
  if (!onChangeText) return undefined;
  const hasNumberPad = NUMBER_PADS.includes(keyboardType) || NUMBER_PADS.includes(inputMode);
  return (text: string) => onChangeText(hasNumberPad ? plainDigits(visibleText(text)) : visibleText(text));
}
