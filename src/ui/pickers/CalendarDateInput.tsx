/*
 * Holds a date field whose visible text may differ for a while from the text its form knows. Typed
 * text is cleaned, formatted and given a cursor position, then kept as a draft together with what
 * was reported for it. The draft is shown as long as the form still holds that reported text; a
 * value set from elsewhere wins at once. The calendar goes around the draft and reports its day
 * directly to the form.
 */
import { type ComponentRef, type Ref, useState } from 'react';
import { type BlurEvent, Keyboard, Pressable, StyleSheet, TextInput, type TextInputProps, View } from 'react-native';
import { plainDigits } from '@/core/text/plainDigits';
import { visibleText } from '@/core/text/visibleText';
import { AppIcon } from '../controls/AppIcon';
import { usePlacedSelection } from '../forms/usePlacedSelection';
import { APP_SURFACE, APP_UI, NO_FOCUS_RING } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { CalendarDatePicker } from './CalendarDatePicker';
import { dateCursor, editedDateText, wholeDateText } from './calendarDates';

/**
 * The length limit is left out because the field sets its own, which leaves room for pasted text
 * longer than a date.
 */
interface CalendarDateInputProps extends Omit<TextInputProps, 'maxLength'> {
  label: string;
  /** ISO dates. */
  minimumDate?: string;
  maximumDate?: string;
  inputRef?: Ref<ComponentRef<typeof TextInput>>;
}

/**
 * A date typed or pasted as DD/MM/YYYY, or picked from a calendar. The form validates the text. A whole date is
 * reported with its leading zeros at once, because a form can be sent while its date is being corrected. The field
 * itself shows them only when it loses the focus.
 */
export function CalendarDateInput({
  label,
  value = '',
  onChangeText,
  editable = true,
  readOnly = false,
  minimumDate,
  maximumDate,
  inputRef,
  style,
  onBlur,
  ...input
}: CalendarDateInputProps) {
  const [open, setOpen] = useState(false);
  // The draft: the text as the user sees it, and the text that the form received for it.
  const [typed, setTyped] = useState<{ text: string; reported: string }>();
  const [selection, select] = usePlacedSelection();
  // If "1/2/2024" was reported as "01/02/2024", the field goes on showing the former while the
  // form holds the latter. The empty default of the value matters: without a draft the left side
  // is undefined and must not equal it.
  const shown = typed?.reported === value ? typed.text : value;
  // A field without a change handler counts as inactive, too.
  const active = editable && !readOnly && onChangeText !== undefined;
  // Closes the calendar during rendering if the field becomes inactive. The condition is false on
  // the next pass, so this cannot loop.
  if (open && !active) setOpen(false);

  const type = (text: string) => {
    if (!active) return;
    const edited = editedDateText(shown, text);
    const cursor = dateCursor(shown, text, edited);
    // The cursor is placed by hand just when formatting has changed the text.
    if (edited !== text) select({ start: cursor, end: cursor });
    // DD/MM/YYYY has 2 + 2 + 4 = 8 digits. A ninth is refused: the draft stays as it was and the
    // form gets its present value again.
    if (edited.replace(/\D/g, '').length > 8) return onChangeText(value);
    const reported = wholeDateText(edited) ?? edited;
    setTyped({ text: edited, reported });
    onChangeText(reported);
  };

  // Without the draft, the field falls back to the form's value and so shows the leading zeros.
  const leave = (event: BlurEvent) => {
    setTyped(undefined);
    onBlur?.(event);
  };

  return (
    <View style={styles.field}>
      <TextInput
        aria-label={label}
        placeholder="DD/MM/YYYY"
        placeholderTextColor={COLORS.placeholder}
        keyboardType="number-pad"
        {...input}
        ref={inputRef}
        value={shown}
        editable={active}
        maxLength={32}
        onChangeText={(text) => type(plainDigits(visibleText(text)))}
        selection={selection}
        onBlur={leave}
        style={[styles.frame, style, styles.text, !active && styles.readOnly]}
      />
      <Pressable
        role="button"
        aria-label={`Chọn ${label.toLowerCase()}`}
        aria-disabled={!active}
        aria-expanded={open}
        disabled={!active}
        hitSlop={{ top: 4, bottom: 4 }}
        onPress={() => {
          Keyboard.dismiss();
          setOpen(true);
        }}
        style={({ pressed }) => [styles.button, pressed && styles.pressed, !active && styles.inactive]}
      >
        <AppIcon name="calendar-outline" size={20} color={COLORS.muted} />
      </Pressable>
      {open && (
        <CalendarDatePicker
          key={`${value} ${minimumDate} ${maximumDate}`}
          label={label}
          value={value}
          minimumDate={minimumDate}
          maximumDate={maximumDate}
          onCancel={() => setOpen(false)}
          onConfirm={(date) => {
            // The check also assures the compiler that the optional handler is there.
            setOpen(false);
            if (active) onChangeText(date);
          }}
        />
      )}
    </View>
  );
}

/**
 * The button takes 44 plus its distance of 4 from the edge, which is the right padding of 48 that
 * keeps text from running under it. Its hit area of 4 + 44 + 4 fills the field's minimum height of
 * 52.
 */
const styles = StyleSheet.create({
  field: { width: '100%', flexShrink: 1, minWidth: 0, justifyContent: 'center' },
  frame: { ...APP_SURFACE.input, minHeight: 52, fontSize: 15, ...NO_FOCUS_RING },
  text: { flex: 0, color: APP_UI.ink, paddingLeft: 14, paddingRight: 48 },
  readOnly: { borderColor: COLORS.borderSubtle, backgroundColor: COLORS.surfaceAlt, color: COLORS.muted },
  button: {
    position: 'absolute',
    right: 4,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.65 },
  inactive: { opacity: 0.4 },
});
