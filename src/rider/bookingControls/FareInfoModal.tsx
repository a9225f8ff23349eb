/*
 * Shows the unit prices behind one vehicle's fare. The parent opens the sheet by passing a vehicle
 * and closes it by passing null. FareInfo mounts with the sheet's content, and its hook then
 * fetches the price table, from which FareRows takes the entries for the vehicle's type. If the
 * fetch fails, the message goes to the error popup and the sheet stays open without price rows.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { extractFormError } from '@/core/api/apiErrors';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { formatCurrency } from '@/core/text/format';
import { type FarePricingTable, getPublicFarePricing } from '@/rides/vehicles/farePricing';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { ControlSheet, SheetTitle } from './ControlSheet';

interface FareInfoModalProps {
  /** Null if the dialog is closed. */
  vehicle: VehicleCatalogItem | null;
  onClose(): void;
}

/** What a vehicle's price is made of. */
export function FareInfoModal({ vehicle, onClose }: FareInfoModalProps) {
  const [shown, setShown] = useState(vehicle); // kept until the dialog has closed
  // Setting state while rendering makes React render again at once, before the old vehicle appears
  // on the screen. The comparison ends the repetition: once both are the same, nothing is set.
  // Null is passed over, so title and rows keep their vehicle while the sheet fades out.
  if (vehicle && vehicle !== shown) setShown(vehicle);
  return (
    <ControlSheet visible={vehicle !== null} label="Chi tiết giá" onClose={onClose}>
      <SheetTitle title="Chi tiết giá" subtitle={shown?.label} onClose={onClose} closeLabel="Đóng thông tin giá cước" />
      {shown && <FareInfo vehicle={shown} />}
    </ControlSheet>
  );
}

function FareInfo({ vehicle }: { vehicle: VehicleCatalogItem }) {
  const { table, loading } = useFareTable();
  return (
    <ScrollView bounces={false} contentContainerStyle={styles.content}>
      {loading && (
        <View style={styles.loading}>
          <ActivityIndicator color={COLORS.primary} />
          <Text style={APP_TEXT.muted}>Đang tải bảng giá…</Text>
        </View>
      )}
      {table && <FareRows table={table} vehicle={vehicle} />}
      <Text style={APP_TEXT.muted}>
        Cước chuyến đã bao gồm VAT. Giá cuối có thể thay đổi khi áp ưu đãi, giờ cao điểm hoặc khoản thu hộ thực tế.
      </Text>
    </ScrollView>
  );
}

/** Fares change, so the table is read anew each time. */
function useFareTable() {
  const [table, setTable] = useState<FarePricingTable | null>(null);
  // Starts as true so that the first render, which comes before the effect, already shows the
  // spinner.
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);
  // The callback empties the error, so that the same message counts as a new one if it is set
  // again.
  useOperationErrorPopup(error, 'fare-info', () => setError(null));

  useEffect(() => {
    // Cleared on unmount: an answer or failure that comes after closing is dropped, and no popup
    // appears for a sheet that is gone.
    let isOpen = true;
    getPublicFarePricing({ force: true })
      .then((answer) => isOpen && setTable(answer))
      .catch((failure) => isOpen && setError(extractFormError(failure, 'Chưa tải được bảng giá. Vui lòng thử lại.')))
      .finally(() => isOpen && setLoading(false));
    return () => {
      isOpen = false;
    };
  }, []);
  return { table, loading };
}

/**
 * Turns the table into rows for one vehicle. A rate that the table lacks shows as a dash, so the
 * other rows stay usable.
 */
function FareRows({ table, vehicle }: { table: FarePricingTable; vehicle: VehicleCatalogItem }) {
  const { rates, fareRoundingStage, roundToVnd } = table;
  const { fareVehicleType } = vehicle.pricingPolicy;
  // The pricing policy can name another type to price by. A vehicle with the key A and the
  // fareVehicleType B reads rates.base.B; if the policy has no string there, it reads
  // rates.base.A.
  const type = typeof fareVehicleType === 'string' ? fareVehicleType : vehicle.key;
  // The type's own distance goes before the one for the whole table. With ?? a distance of 0 is
  // kept and does not fall through to the next value.
  const baseKm = rates.baseFareKm?.[type] ?? table.baseFareKm ?? '—';
  // Tests for undefined and not for falsy, so a rate of 0 is shown as a price and not as a dash.
  const amount = (vnd: number | undefined, unit = '') => (vnd === undefined ? '—' : `${formatCurrency(vnd)}${unit}`);

  // The rounding row needs a step above 1: a step of 1000 is shown, while 1, null and undefined
  // are left out, as is rounding at another stage.
  return (
    <>
      <Row label={`${baseKm} km đầu`} value={amount(rates.base[type])} />
      <Row label={`Mỗi km sau ${baseKm} km`} value={amount(rates.perKm[type], '/km')} />
      <Row label={`Mỗi phút sau ${baseKm} km`} value={amount(rates.timePerMinute?.[type], '/phút')} />
      <Text style={APP_TEXT.muted}>Đơn giá cơ bản, chưa gồm phí trạm/sân bay và phụ phí phát sinh.</Text>
      {fareRoundingStage === 'AFTER_DISCOUNT' && roundToVnd != null && roundToVnd > 1 && (
        <Row label="Làm tròn gần nhất sau ưu đãi" value={formatCurrency(roundToVnd)} />
      )}
    </>
  );
}

const Row = ({ label, value }: { label: string; value: string }) => (
  <View style={styles.row}>
    <Text style={styles.label}>{label}</Text>
    <Text style={styles.value}>{value}</Text>
  </View>
);

/**
 * Rows wrap, so a value that does not fit beside its label moves to the next line.
 */
const styles = StyleSheet.create({
  content: { gap: SPACING.md },
  loading: { alignItems: 'center', gap: SPACING.sm, paddingVertical: SPACING.lg },
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.md },
  label: { ...APP_TEXT.body, flexShrink: 1 },
  value: { ...APP_TEXT.body, fontWeight: '600' },
});
