/*
 * Shows the offered vehicles as one group of radio buttons and lets the rider choose one or read
 * about its price. The catalog decides which rows there are and which is selected; prices,
 * discounts and driver counts are looked up for each row by the vehicle's key. A choice goes to
 * the booking draft, not into local state, and comes back through the catalog as the selected
 * vehicle. The only local state is the vehicle whose price is being explained.
 */
import { useIsFocused } from '@react-navigation/native';
import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import type { ChosenInView, ListRef } from '@/ui/controls/useChosenInView';
import { ACCOUNT_TYPOGRAPHY, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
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
  /** Null if the whole sheet scrolls. */
  maxHeight: number | null;
  /** The scrolling list, if the sheet itself does not scroll. */
  list: ListRef;
  inView: ChosenInView;
}

/** All vehicles with their prices. */
export function BookingVehicleList(props: BookingVehicleListProps) {
  const { maxHeight, list, inView } = props;
  // Null keeps the explanation closed. It is held above the rows, so one modal serves them all and
  // stays outside the scroll view.
  const [explained, setExplained] = useState<VehicleCatalogItem | null>(null);
  // Built once for both layouts: either the sheet around it scrolls, or the list gets a scroll
  // view of its own with a limited height.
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
      <FareInfoModal vehicle={explained} onClose={() => setExplained(null)} />
    </>
  );
}

interface VehicleRowsProps extends Omit<BookingVehicleListProps, 'maxHeight' | 'list'> {
  onExplainPrice(vehicle: VehicleCatalogItem): void;
}

function VehicleRows({ action, catalog, estimates, vouchers, inView, onExplainPrice }: VehicleRowsProps) {
  const driverCounts = useDriverCounts(catalog);
  const discountOf = useVehicleVoucherPreviews(estimates, vouchers);
  const isPricing = useRideStore((state) => state.estimating);
  const { ready, vehicles, selected } = catalog;

  // Without the check of ready, a catalog that is still loading would be announced as a suspended
  // service.
  if (ready && vehicles.length === 0) {
    return (
      <Text style={styles.suspended}>
        Dịch vụ đang tạm ngưng. Danh sách phương tiện sẽ tự cập nhật khi được mở lại.
      </Text>
    );
  }
  // Rows are compared with the selected vehicle by identity, so it must be the same object as in
  // the list. Only that row gets the ref through which it can be kept in view. While the catalog
  // is not ready, rows without a price show that it is being fetched. A press asks isBlocked() at
  // that very moment, since busy is only as fresh as the last drawing, and settles the vehicle
  // only if the answer is false.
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
          isPricing={!ready || isPricing}
          driverCount={driverCounts[vehicle.key]}
          onChoose={() => action.isBlocked() || useBookingStore.getState().settleVehicle(vehicle.key)}
          onExplainPrice={() => onExplainPrice(vehicle)}
        />
      ))}
    </View>
  );
}

/** How many drivers are near the pickup. Not asked for a scheduled ride, about which the number says nothing. */
function useDriverCounts({ ready, vehicles }: BookingCatalog) {
  const isFocused = useIsFocused();
  const isBooking = useRideStore((state) => state.booking);
  const isForNow = useBookingStore((draft) => draft.scheduledAt === null);
  const pickup = useBookingStore((draft) => draft.pickup);
  const preferredFuelType = useBookingStore((draft) => draft.preferredFuelType);
  // Asked only while the screen is in front, the catalog is ready and no booking is under way, so
  // the counts do not cost requests when nobody can use them.
  return useNearbyDriverAvailability({
    enabled: isFocused && ready && !isBooking && isForNow,
    pickup,
    vehicleTypes: vehicles.map(({ key }) => key),
    preferredFuelType,
  });
}

const styles = StyleSheet.create({
  scroller: { flexGrow: 0, flexShrink: 1 },
  rows: { gap: ROW_GAP, paddingHorizontal: SPACING.lg, paddingTop: 4, paddingBottom: 4 },
  suspended: { ...ACCOUNT_TYPOGRAPHY.body, padding: SPACING.xl, textAlign: 'center', color: APP_UI.muted },
});
