/*
 * Offers to book a ride again and leaves the work to `useRebook`. The button only mirrors the
 * hook's `state`, which is the one guard here against a second press. The hook needs nothing but
 * the id of the old ride.
 */
import { ActivityIndicator, StyleSheet, Text } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { SmallActionPressable } from '@/ui/controls/SmallActionPressable';
import { APP_UI } from '@/ui/theme/appTheme';
import { FONT_SIZE, FONT_WEIGHT, RADIUS } from '@/ui/theme/tokens';
import { useRebook } from './useRebook';

/**
 * Shared by the icon and the spinner, so the label does not move when one replaces the other.
 */
const ICON_SIZE = 16;

export function RebookButton({ rideId }: { rideId: string }) {
  const { state, rebook } = useRebook(rideId);
  // Each state but `idle` disables and dims the button, while only `loading` swaps the icon for
  // the spinner.
  const isBusy = state !== 'idle';
  return (
    <SmallActionPressable
      role="button"
      aria-label="Đặt chuyến mới từ vị trí hiện tại"
      aria-busy={isBusy}
      disabled={isBusy}
      hitSlop={6}
      onPress={() => void rebook()}
      style={[styles.button, isBusy && styles.busy]}
    >
      {state === 'loading' ? (
        <ActivityIndicator size={ICON_SIZE} color={APP_UI.white} />
      ) : (
        <AppIcon name="repeat" size={ICON_SIZE} color={APP_UI.white} />
      )}
      <Text style={styles.label}>Đặt lại</Text>
    </SmallActionPressable>
  );
}

const styles = StyleSheet.create({
  button: {
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 14,
    borderRadius: RADIUS.pill,
    backgroundColor: APP_UI.blue,
  },
  busy: { opacity: 0.6 },
  label: { fontSize: FONT_SIZE.small, lineHeight: 19, fontWeight: FONT_WEIGHT.medium, color: APP_UI.white },
});
