/*
 * Draws the notice held in the ride notice store as a toast. The store's show puts a notice there,
 * this component redraws from it, and the toast gets the store's hide as its way to take the
 * notice down.
 */
import { useEffect } from 'react';
import { StyleSheet } from 'react-native';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { HeaderToast } from '@/ui/controls/HeaderToast';
import { COLORS, FONT_SIZE, FONT_WEIGHT } from '@/ui/theme/tokens';
import { useRideNoticeStore } from '../live/rideNoticeStore';

/** Shows notices about rides above all screens. After a sign-out they are forgotten. */
export function RideNoticeHost() {
  const notice = useRideNoticeStore((state) => state.notice);
  const hide = useRideNoticeStore((state) => state.hide);
  const reset = useRideNoticeStore((state) => state.reset);
  // The effect does nothing on mount. It hands reset to React as the cleanup, so the store is
  // emptied when the host unmounts.
  useEffect(() => reset, [reset]);

  // Without a notice these defaults stand in, and the toast gets visible as false.
  const { ticket = 0, variant = 'info', duration, showIcon = true, message } = notice ?? {};
  return (
    <HeaderToast visible={notice !== null} ticket={ticket} variant={variant} duration={duration} onHide={hide}>
      {showIcon && variant === 'success' && <AppIcon name="checkmark-circle" color={COLORS.primaryPressed} />}
      {showIcon && variant === 'warning' && <AppIcon name="warning" color={COLORS.warningText} />}
      <AnnouncedText style={styles.message}>{message}</AnnouncedText>
    </HeaderToast>
  );
}

const styles = StyleSheet.create({
  message: {
    flex: 1,
    fontSize: FONT_SIZE.body,
    lineHeight: 19,
    fontWeight: FONT_WEIGHT.medium,
    color: COLORS.text,
  },
});
