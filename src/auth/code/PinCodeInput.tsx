import { type ComponentRef, type Ref, useImperativeHandle, useRef, useState } from 'react';
import {
  type StyleProp,
  StyleSheet,
  Text,
  TextInput,
  type TextInputSelectionChangeEvent,
  View,
  type ViewStyle,
} from 'react-native';
import { plainDigits } from '@/core/text/plainDigits';
import { digitsOf } from '@/core/text/typedNumbers';
import { FieldLabel } from '@/ui/forms/FormRow';
import { useScrollInputOnFocus } from '@/ui/forms/KeyboardFormTextInput';
import { usePlacedSelection } from '@/ui/forms/usePlacedSelection';
import { APP_SURFACE, APP_UI, NO_FOCUS_RING } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { CodeCaret } from './CodeCaret';
import { useCodeInputFocus } from './useCodeInputFocus';

export interface CodeInputHandle {
  focus(): void;
}

interface PinCodeInputProps {
  ref?: Ref<CodeInputHandle>;
  label?: string;
  showLabel?: boolean;
  required?: boolean;
  value: string;
  /** Receives digits only, at most six. */
  onChangeText: (digits: string) => void;
  /** For a PIN: dots in place of the digits. */
  secure?: boolean;
  autoFocus?: boolean;
  disabled?: boolean;
  refocusOnClear?: boolean;
  containerStyle?: StyleProp<ViewStyle>;
}

const LENGTH = 6;
const WHOLE_CODE = /(?<![0-9])([0-9] ?){6}(?![0-9])/;
const CELLS = [0, 1, 2, 3, 4, 5];

export const sixDigits = (text: string) => digitsOf(text).slice(0, LENGTH);

/** Six cells for a one-time code or a PIN, drawn over one text field that the system can fill in. */
export function PinCodeInput({
  ref,
  label,
  showLabel = true,
  required = false,
  value,
  onChangeText,
  secure = false,
  autoFocus = false,
  disabled = false,
  refocusOnClear = true,
  containerStyle,
}: PinCodeInputProps) {
  const input = useRef<ComponentRef<typeof TextInput>>(null);
  const [isFocused, setFocused] = useState(false);
  const [selection, select] = usePlacedSelection();
  const scrollIntoView = useScrollInputOnFocus();
  const digits = sixDigits(value);
  const { focus, focusOnShow } = useCodeInputFocus(input, { digits, disabled, autoFocus, refocusOnClear });
  useImperativeHandle(ref, () => ({ focus }));

  /**
   * The cursor is always after the last digit. A complete code that is pasted there, alone or with its message,
   * replaces the digits before it.
   */
  const type = (text: string) => onChangeText(sixDigits(WHOLE_CODE.exec(text.slice(digits.length))?.[0] ?? text));

  /**
   * The hidden text is narrower than the cells, so a tap on a cell may put the cursor between two digits. This moves it
   * back to the end.
   */
  const keepCursorAtEnd = ({ nativeEvent }: TextInputSelectionChangeEvent) => {
    const { start, end } = nativeEvent.selection;
    if (start === end && end < digits.length) select({ start: LENGTH, end: LENGTH });
  };

  const activeCell = isFocused && !disabled ? Math.min(digits.length, LENGTH - 1) : -1;

  return (
    <View style={[styles.field, containerStyle]}>
      {label && showLabel && <FieldLabel label={label} required={required} />}
      <View style={[styles.row, disabled && styles.disabled]}>
        {CELLS.map((cell) => {
          const digit = digits[cell];
          return (
            <View
              key={cell}
              aria-hidden
              style={[styles.cell, digit && styles.filled, cell === activeCell && styles.active]}
            >
              {digit && <Text style={styles.digit}>{secure ? '•' : digit}</Text>}
              {!digit && cell === activeCell && <CodeCaret />}
            </View>
          );
        })}
        <TextInput
          ref={input}
          aria-label={label ?? 'Mã 6 số'}
          value={digits}
          selection={selection}
          onSelectionChange={keepCursorAtEnd}
          onChangeText={(text) => type(plainDigits(text))}
          editable={!disabled}
          autoFocus={focusOnShow}
          keyboardType="number-pad"
          autoComplete={secure ? 'current-password' : 'one-time-code'}
          importantForAutofill="yes"
          secureTextEntry={secure}
          autoCorrect={false}
          caretHidden
          onFocus={(event) => {
            setFocused(true);
            scrollIntoView(event);
          }}
          onBlur={() => setFocused(false)}
          style={styles.input}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  field: { marginBottom: SPACING.lg },
  row: { flexDirection: 'row', gap: 8 },
  disabled: { opacity: 0.5 },
  cell: {
    flex: 1,
    height: 52,
    borderRadius: RADIUS.button,
    borderWidth: 1,
    borderColor: 'transparent',
    backgroundColor: COLORS.surface,
    alignItems: 'center',
    justifyContent: 'center',
  },
  filled: { backgroundColor: APP_UI.white, borderColor: APP_SURFACE.input.borderColor },
  active: { backgroundColor: APP_UI.white, borderColor: APP_UI.link },
  digit: { fontSize: 22, fontWeight: FONT_WEIGHT.semibold, color: COLORS.textStrong },
  // Over all cells, so that a touch anywhere reaches it. Not fully transparent, because Android would not fill in the
  // code then.
  input: {
    ...StyleSheet.absoluteFill,
    ...NO_FOCUS_RING,
    opacity: 0.02,
    padding: 0,
    borderWidth: 0,
    color: 'transparent',
    backgroundColor: 'transparent',
  },
});
