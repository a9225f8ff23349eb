/*
 * Shows the short remarks of the booking sheet: what keeps the rider from booking, with buttons to
 * retry or drop a voucher, and a separate note about a raised price. The conditions are
 * independent of each other, so remarks about the price and the voucher can appear together.
 * Everything is derived from the props at each render; nothing is stored here. `Remark` and
 * `RemarkAction` give the two kinds of trouble the same look.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { SmallActionPressable } from '@/ui/controls/SmallActionPressable';
import { ACCOUNT_TYPOGRAPHY, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { AppliedVouchers } from '../vouchers/useAppliedVouchers';
import type { BookingAction } from './useBookingAction';
import type { BookingCatalog } from './useBookingCatalog';
import type { BookingEstimates } from './useBookingEstimates';

interface BookingHindrancesProps {
  /**
   * `busy` disables buttons at render time. The voucher buttons also ask `isBlocked()` at the
   * press, because the state may have changed since that render; if it returns true, the press
   * does nothing.
   */
  action: BookingAction;
  /**
   * A catalog that is ready but has no vehicles brings no remark here, since asking the rider to
   * choose would make no sense.
   */
  catalog: BookingCatalog;
  estimates: BookingEstimates;
  /**
   * An error text wins over the waiting text. While the check is slow, retrying is disabled, but
   * the voucher can still be removed. Without a quote, neither is shown.
   */
  vouchers: AppliedVouchers;
}

/** Says why the rider cannot book now, and offers what they can do about it. */
export const BookingHindrances = ({ action, catalog, estimates, vouchers }: BookingHindrancesProps) => (
  <View style={styles.remarks}>
    {!catalog.ready && <Preparing />}
    {catalog.ready && catalog.vehicles.length > 0 && !catalog.selected && (
      <AnnouncedText style={styles.missing}>Chọn loại xe để đặt chuyến.</AnnouncedText>
    )}
    {estimates.trouble && (
      <Remark
        text={
          estimates.trouble === 'failed'
            ? 'Chưa lấy được giá.'
            : 'Giá tạm tính. Chưa xác định được tuyến đường để đặt chuyến.'
        }
        disabled={action.busy || !estimates.mayRetry}
        onRetry={estimates.retryEstimates}
      />
    )}
    {(vouchers.error || vouchers.isSlow) && estimates.hasQuote && (
      <Remark
        text={vouchers.error ?? 'Đang kiểm tra mã giảm giá…'}
        retryLabel="Thử lại kiểm tra mã giảm giá"
        disabled={action.busy || vouchers.isSlow}
        onRetry={() => action.isBlocked() || vouchers.checkAgain()}
      >
        <RemarkAction
          title="Bỏ mã"
          label="Bỏ mã giảm giá"
          disabled={action.busy}
          onPress={() => action.isBlocked() || useBookingStore.getState().clearVoucher()}
        />
      </Remark>
    )}
  </View>
);

/**
 * A multiplier of 1 shows nothing, while 1.2 shows the note. It tells the rider about the price
 * and does not hinder booking.
 */
export const SurgeRemark = ({ estimates: { selected } }: Pick<BookingHindrancesProps, 'estimates'>) =>
  selected !== null &&
  selected.surgeMultiplier > 1 && <Text style={styles.surge}>Giá đã cập nhật theo giờ cao điểm</Text>;

/**
 * `accessible` joins icon and text into one element, so a screen reader reads the label once.
 */
const Preparing = () => (
  <View accessible aria-label="Đang chuẩn bị lựa chọn xe" style={styles.remark}>
    <AppIcon name="car" size={18} />
    <Text style={styles.preparing}>Đang chuẩn bị lựa chọn xe…</Text>
  </View>
);

interface RemarkProps {
  text: string;
  /**
   * Only the spoken label; the visible title stays "Thử lại". The voucher remark sets its own, so
   * that two retry buttons on the screen can be told apart by ear.
   */
  retryLabel?: string;
  disabled: boolean;
  onRetry(): void;
  /** Another button beside "Thử lại". */
  children?: ReactNode;
}

const Remark = ({ text, retryLabel = 'Thử lại', disabled, onRetry, children }: RemarkProps) => (
  <View style={[styles.remark, styles.wrapping]}>
    <AnnouncedText style={styles.remarkText}>{text}</AnnouncedText>
    <View style={styles.actions}>
      {children}
      <RemarkAction title="Thử lại" label={retryLabel} disabled={disabled} onPress={onRetry} />
    </View>
  </View>
);

interface RemarkActionProps {
  title: string;
  label: string;
  disabled: boolean;
  onPress(): void;
}

const RemarkAction = ({ title, label, disabled, onPress }: RemarkActionProps) => (
  <SmallActionPressable role="button" aria-label={label} disabled={disabled} onPress={onPress} style={styles.target}>
    <Text style={[styles.action, disabled && styles.faded]}>{title}</Text>
  </SmallActionPressable>
);

/**
 * The right margin of -6 in `actions` cancels the side padding of 6 in `target`, so the button
 * text lines up with the edge while the touch area stays larger. The remark text claims a width of
 * 160 before it grows: in a row of 300 with actions of 150, both do not fit, and the actions wrap
 * to the next line, where the automatic left margin keeps them on the right.
 */
const styles = StyleSheet.create({
  remarks: { paddingHorizontal: SPACING.lg },
  remark: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingTop: SPACING.xs },
  wrapping: { flexWrap: 'wrap' }, // with large text, the actions go below the text
  remarkText: { ...ACCOUNT_TYPOGRAPHY.caption, flexGrow: 1, flexShrink: 1, flexBasis: 160, color: COLORS.warningText },
  actions: { flexDirection: 'row', gap: SPACING.xs, marginLeft: 'auto', marginRight: -6 },
  target: { paddingVertical: SPACING.sm, paddingHorizontal: 6 },
  missing: { ...ACCOUNT_TYPOGRAPHY.caption, paddingTop: SPACING.xs, color: COLORS.warningText },
  preparing: { ...ACCOUNT_TYPOGRAPHY.caption, color: APP_UI.muted },
  action: { ...ACCOUNT_TYPOGRAPHY.action, color: APP_UI.link },
  faded: { opacity: 0.5 },
  surge: {
    ...ACCOUNT_TYPOGRAPHY.caption,
    paddingTop: SPACING.xs,
    paddingHorizontal: SPACING.lg,
    color: APP_UI.amber,
  },
});
