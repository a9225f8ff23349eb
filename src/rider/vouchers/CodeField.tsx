/*
 * Draws the text field and button with which a rider adds a code by hand. It keeps no state of its
 * own: text, progress and actions come from the `selection` that the voucher list also uses, so a
 * typed code and a ticked one end up in the same choice.
 */
import { StyleSheet, TextInput, View } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { CODE_TYPING } from '@/ui/forms/codeTyping';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { APP_SURFACE, APP_TEXT, NO_FOCUS_RING } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { VoucherSelection } from './useVoucherSelection';

/** For codes that are not in the rider's list. */
export function CodeField({ selection }: { selection: VoucherSelection }) {
  // `busy` locks both field and button, while `checking` only puts the loading sign on the button.
  // The keyboard's done key and the button share `addTypedCode`, and the text goes there
  // unchecked, even if it is empty.
  const { codeText, typeCode, addTypedCode, busy, checking } = selection;
  const input = useEntryInputFocus(!busy);
  return (
    <View style={styles.row}>
      <View style={styles.field}>
        <AppIcon name="pricetag-outline" size={20} color={COLORS.muted} />
        <TextInput
          ref={input}
          aria-label="Nhập mã giảm giá"
          placeholder="Nhập mã giảm giá"
          placeholderTextColor={COLORS.placeholder}
          value={codeText}
          editable={!busy}
          {...CODE_TYPING}
          enterKeyHint="done"
          onChangeText={typeCode}
          onSubmitEditing={addTypedCode}
          style={styles.input}
        />
      </View>
      <Button modern title="Thêm" loading={checking} disabled={busy} onPress={addTypedCode} />
    </View>
  );
}

/**
 * `paddingBottom` has to follow the spread to replace any padding from the screen style.
 * `minWidth: 0` lets the input shrink beside the icon.
 */
const styles = StyleSheet.create({
  row: {
    ...SCREEN_CONTENT_STYLE,
    flexDirection: 'row',
    alignItems: 'stretch',
    gap: SPACING.sm,
    paddingTop: SPACING.md,
    paddingBottom: 0,
  },
  field: {
    ...APP_SURFACE.input,
    flex: 1,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingLeft: SPACING.md,
  },
  input: { ...APP_TEXT.body, flex: 1, minWidth: 0, alignSelf: 'stretch', paddingRight: SPACING.sm, ...NO_FOCUS_RING },
});
