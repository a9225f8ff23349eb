import { useIsFocused } from '@react-navigation/native';
import { type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { AppIcon } from '@/ui/controls/AppIcon';
import { SmallActionPressable } from '@/ui/controls/SmallActionPressable';
import type { ChosenInView, ListRef } from '@/ui/controls/useChosenInView';
import { ACCOUNT_TYPOGRAPHY, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { FareInfoModal } from '../bookingControls/FareInfoModal';
import type { AppliedVouchers } from '../vouchers/useAppliedVouchers';
import { useVehicleVoucherPreviews } from '../vouchers/useVehicleVoucherPreviews';
import { BookingVehicleRow } from './BookingVehicleRow';
import { ROW_GAP } from './sheetHeights';
import type { BookingAction } from './useBookingAction';
import type { BookingCatalog } from './useBookingCatalog';
import type { BookingEstimates } from './useBookingEstimates';
import { useNearbyDriverAvailability } from './useNearbyDriverAvailability';

interface BookingVehicleListProps {
  action: BookingAction;
  catalog: BookingCatalog;
  estimates: BookingEstimates;
  vouchers: AppliedVouchers;
  /** None: the sheet scrolls as a whole. */
  maxHeight: number | null;
  /** What scrolls otherwise. */
  list: ListRef;
  inView: ChosenInView;
}

/** All vehicles with their prices, and below them what is to be said about the prices. */
export function BookingVehicleList(props: BookingVehicleListProps) {
  const { action, catalog, estimates, vouchers, maxHeight, list, inView } = props;
  const [explained, setExplained] = useState<VehicleCatalogItem | null>(null);
  const rows = <VehicleRows {...props} onExplainPrice={setExplained} />;

  return (
    <>
      {maxHeight === null ? (
        rows
      ) : (
        <ScrollView ref={list} {...inView.scroller} style={[styles.scroller, { maxHeight }]}>
          {rows}
        </ScrollView>
      )}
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
        {estimates.selected && estimates.selected.surgeMultiplier > 1 && (
          <Text style={styles.surge}>Giá đã cập nhật theo giờ cao điểm</Text>
        )}
      </View>
      <FareInfoModal vehicle={explained} onClose={() => setExplained(null)} />
    </>
  );
}

const Preparing = () => (
  <View accessible aria-label="Đang chuẩn bị lựa chọn xe" style={styles.remark}>
    <AppIcon name="car" size={18} />
    <Text style={styles.preparing}>Đang chuẩn bị lựa chọn xe…</Text>
  </View>
);

interface VehicleRowsProps extends Omit<BookingVehicleListProps, 'maxHeight' | 'list'> {
  onExplainPrice(vehicle: VehicleCatalogItem): void;
}

function VehicleRows({ action, catalog, estimates, vouchers, inView, onExplainPrice }: VehicleRowsProps) {
  const driverCounts = useDriverCounts(catalog);
  const discountOf = useVehicleVoucherPreviews(estimates, vouchers);
  const estimatingByVehicle = useRideStore((state) => state.estimatingByVehicle);
  const { ready, vehicles, selected } = catalog;

  if (ready && vehicles.length === 0) {
    return (
      <Text style={styles.suspended}>
        Dịch vụ đang tạm ngưng. Danh sách phương tiện sẽ tự cập nhật khi được mở lại.
      </Text>
    );
  }
  return (
    <View role="radiogroup" style={styles.rows}>
      {vehicles.map((vehicle) => (
        <BookingVehicleRow
          key={vehicle.key}
          ref={vehicle === selected ? inView.chosenRow : undefined}
          vehicle={vehicle}
          selected={vehicle === selected}
          disabled={action.busy}
          estimate={estimates.byVehicle[vehicle.key]}
          discount={discountOf(vehicle.key)}
          isPricing={!ready || estimatingByVehicle[vehicle.key]}
          driverCount={driverCounts[vehicle.key]}
          onChoose={() => action.isBlocked() || useBookingStore.getState().settleVehicle(vehicle.key)}
          onExplainPrice={() => onExplainPrice(vehicle)}
        />
      ))}
    </View>
  );
}

/** How many drivers are near the pickup. It says nothing about a ride for later. */
function useDriverCounts({ ready, vehicles }: BookingCatalog) {
  const isFocused = useIsFocused();
  const isBooking = useRideStore((state) => state.booking);
  const isForNow = useBookingStore((draft) => draft.scheduledAt === null);
  const pickup = useBookingStore((draft) => draft.pickup);
  const preferredFuelType = useBookingStore((draft) => draft.preferredFuelType);
  return useNearbyDriverAvailability({
    enabled: isFocused && ready && !isBooking && isForNow,
    pickup,
    vehicleTypes: vehicles.map(({ key }) => key),
    preferredFuelType,
  });
}

interface RemarkProps {
  text: string;
  retryLabel?: string;
  disabled: boolean;
  onRetry(): void;
  /** Another way on. */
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

const styles = StyleSheet.create({
  scroller: { flexGrow: 0, flexShrink: 1 },
  rows: { gap: ROW_GAP, paddingHorizontal: SPACING.lg, paddingTop: 4, paddingBottom: 4 },
  suspended: { ...ACCOUNT_TYPOGRAPHY.body, padding: SPACING.xl, textAlign: 'center', color: APP_UI.muted },
  remarks: { paddingHorizontal: SPACING.lg },
  remark: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingTop: SPACING.xs },
  wrapping: { flexWrap: 'wrap' }, // large letters: the actions go below the text
  remarkText: { ...ACCOUNT_TYPOGRAPHY.caption, flexGrow: 1, flexShrink: 1, flexBasis: 160, color: COLORS.warningText },
  actions: { flexDirection: 'row', gap: SPACING.xs, marginLeft: 'auto', marginRight: -6 },
  target: { paddingVertical: SPACING.sm, paddingHorizontal: 6 },
  missing: { ...ACCOUNT_TYPOGRAPHY.caption, paddingTop: SPACING.xs, color: COLORS.warningText },
  preparing: { ...ACCOUNT_TYPOGRAPHY.caption, color: APP_UI.muted },
  action: { ...ACCOUNT_TYPOGRAPHY.action, color: APP_UI.link },
  faded: { opacity: 0.5 },
  surge: { ...ACCOUNT_TYPOGRAPHY.caption, paddingTop: SPACING.xs, color: APP_UI.amber },
});
