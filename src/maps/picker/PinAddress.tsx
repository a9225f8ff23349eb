/*
 * Shows the address of the pin in a chip whose least height does not depend on the text. The text
 * and the sign beside it follow from `pin` alone, and `onEdit` is called on a press, even while
 * the address is still being fetched.
 */
import { ActivityIndicator, Pressable, StyleSheet, Text } from 'react-native';
import { DESTINATION_PIN_COLOR, PICKUP_PIN_COLOR } from '@/rides/display/LocationPin';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { COLORS } from '@/ui/theme/tokens';
import type { PickerPin } from './pickerModel';

/**
 * Sets both the cut-off of the text and the height reserved for it, so the two cannot drift apart.
 */
const ADDRESS_LINES = 3;
const CHIP_PADDING = 10;
/**
 * Padding and border count twice, for top and bottom: a border of 1 would give 2 * (10 + 1) = 22.
 */
const CHIP_EDGES = 2 * (CHIP_PADDING + APP_SURFACE.softCard.borderWidth);

/** The address at the pin. A press leads back to the search. */
export function PinAddress({ pin, onEdit }: { pin: PickerPin; onEdit: () => void }) {
  const { fontScale } = useResponsiveLayout();
  // An address already present wins over `isSettling`, so it stays readable beside the spinner. An
  // empty address counts as missing.
  const address = pin.address || (pin.isSettling ? 'Đang lấy địa chỉ…' : 'Chưa có địa chỉ');
  // Always as tall as a long address: if the sheet's height changed with the text, the map would move under the pin.
  const minHeight = CHIP_EDGES + ADDRESS_LINES * APP_TEXT.body.lineHeight * fontScale;
  return (
    <Pressable role="button" aria-label={`${address}. Sửa`} onPress={onEdit} style={[styles.chip, { minHeight }]}>
      <AppIcon name="location" color={pin.field === 'pickup' ? PICKUP_PIN_COLOR : DESTINATION_PIN_COLOR} size={22} />
      <AnnouncedText numberOfLines={ADDRESS_LINES} style={[styles.address, !pin.address && styles.unnamed]}>
        {address}
      </AnnouncedText>
      {pin.isSettling ? (
        <ActivityIndicator size="small" color={COLORS.primary} style={styles.beside} />
      ) : (
        <Text style={[styles.edit, styles.beside]}>Sửa</Text>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  chip: {
    ...APP_SURFACE.softCard,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: CHIP_PADDING,
  },
  address: { ...APP_TEXT.body, flex: 1 },
  unnamed: { color: COLORS.muted },
  edit: { ...APP_TEXT.body, fontWeight: '500', color: COLORS.primary },
  beside: { minWidth: 32 },
});
