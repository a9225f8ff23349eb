/*
 * Shows the price of one vehicle as a card: a header with picture, name, distance and total, then
 * a list of price steps. `stepsOf` turns an estimate into row data in display order and drops the
 * optional rows that do not apply, and `BreakdownRow` draws each remaining one. Nothing is added
 * up here: amounts are read from the estimate and its `priceSummary`, and the total in the header
 * comes from `rideEstimateTotalVnd`. A listed row whose amount is missing keeps its place and
 * shows a dash.
 */
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency, formatDistance } from '@/core/text/format';
import type { PriceSummary } from '@/rides/record/priceSummary';
import { rideEstimateTotalVnd } from '@/rides/record/ridePrices';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import { riderVehicleIconSource } from '@/rides/vehicles/vehicleArtwork';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import { PublicAssetImage } from '@/ui/images/PublicAssetImage';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { riderBookingArtwork, riderQuoteMascot } from './vehiclePictures';

/** An estimate with the steps of its computation. Each of them may be missing. */
export interface FareSteps extends RideEstimate {
  /**
   * Missing or null gives a dash in its row, not a zero, because `amount` keeps the two apart.
   */
  baseFare?: number;
  distanceFare?: number;
  timeFare?: number;
  /**
   * The minutes that are charged; `durationMin` stands in for them in the label if this is
   * missing.
   */
  billableDurationMin?: number;
  vatIncluded?: boolean;
  includedVatPercent?: number;
  /**
   * Falls back to `fareAmount`, so that row then repeats the listed price.
   */
  customerPaysTotal?: number;
  longDistance?: boolean;
  programReservePercent?: number;
  operationFeePercent?: number;
  networkFee?: number;
}

interface VehicleFareCardProps {
  vehicle: VehicleCatalogItem;
  estimate: FareSteps;
}

/** How the server has calculated the price of one vehicle. */
export function VehicleFareCard({ vehicle, estimate }: VehicleFareCardProps) {
  // Computed without a fallback icon, so it is undefined for a vehicle that is neither a motorbike
  // nor a car. `source` below covers that case with `fallbackIcon`, which is reached only if there
  // is no mascot either.
  const artwork = riderBookingArtwork(vehicle);
  const fallbackIcon = riderVehicleIconSource(vehicle);
  return (
    <View style={styles.card}>
      <View style={styles.row}>
        <PublicAssetImage
          aria-hidden
          source={riderQuoteMascot(vehicle) ?? riderBookingArtwork({ ...vehicle, fallbackIcon })}
          fallbackSource={artwork}
          resizeMode="contain"
          style={styles.picture}
        />
        <View style={styles.label}>
          <Text style={APP_TEXT.heading}>{vehicle.label}</Text>
          <Text style={APP_TEXT.muted}>{wayText(estimate)}</Text>
        </View>
        <Text style={APP_TEXT.heading}>{formatCurrency(rideEstimateTotalVnd(estimate))}</Text>
      </View>
      {stepsOf(estimate).map((step) => (
        <BreakdownRow key={step.label} {...step} />
      ))}
      <Text style={APP_TEXT.muted}>Phí trạm và sân bay chốt theo thực tế.</Text>
    </View>
  );
}

/**
 * For 7.9 km and 24.4 minutes this gives "7,9 km · 24 phút": the minutes are rounded here, the
 * distance is left to `formatDistance`.
 */
export const wayText = ({ distanceKm, durationMin }: { distanceKm?: number; durationMin?: number }) =>
  `${formatDistance(distanceKm)} · ${Math.round(durationMin ?? Number.NaN)} phút`;

interface BreakdownRowProps {
  /**
   * Also the React key of the row in the card, so two steps of one estimate must not share a
   * label.
   */
  label: string;
  /** If missing, the row is a note. */
  value?: string;
  strong?: boolean;
  accent?: boolean;
}

/**
 * Tests `value` against undefined and not for truth, so only a row without a value becomes an
 * italic note. `accent` comes last in the style list, which lets its colour win over that of
 * either text style.
 */
export function BreakdownRow({ label, value, strong = false, accent = false }: BreakdownRowProps) {
  return (
    <View style={styles.row}>
      <Text style={[APP_TEXT.muted, styles.label, value === undefined && styles.note]}>{label}</Text>
      {value !== undefined && (
        <Text style={[strong ? APP_TEXT.body : styles.value, accent && styles.accent]}>{value}</Text>
      )}
    </View>
  );
}

function stepsOf(estimate: FareSteps): BreakdownRowProps[] {
  const {
    fareAmount,
    timeFare,
    surgeMultiplier = 1,
    programReservePercent,
    operationFeePercent,
    networkFee,
  } = estimate;
  // An estimate without a summary is treated as an empty one: the reads below then give undefined
  // instead of throwing.
  const summary: Partial<PriceSummary> = estimate.priceSummary ?? {};
  // A missing rounding adjustment is not 0, so its row stays with a dash; only an exact 0 removes
  // it. The referral row works the other way and disappears if its amount is null or undefined.
  const { roundingAdjustmentVnd, referralReserveVnd, totalFeePercent } = summary;
  const billableMin = estimate.billableDurationMin ?? estimate.durationMin;

  // Order is display order, and each condition yields either a row or `false`. A surge of 1.25
  // adds "Surge ×1.25", while a missing one counts as 1 and adds nothing. A `networkFee` of 10,400
  // without `totalFeePercent` still adds the total fee row, but with no percentage in its label.
  const steps: (BreakdownRowProps | false)[] = [
    { label: 'Mở cửa', value: amount(estimate.baseFare) },
    { label: 'Km thêm', value: amount(estimate.distanceFare) },
    isAbove(timeFare) && {
      label: `Thời gian sau km mở cửa (${billableMin}/${estimate.durationMin} phút)`,
      value: amount(timeFare),
    },
    { label: 'Trước surge', value: amount(estimate.fareBeforeSurge ?? fareAmount) },
    surgeMultiplier > 1.001 && {
      label: `Surge ×${surgeMultiplier.toFixed(2)}`,
      value: amount(summary.fareBeforeDiscountVnd),
      accent: true,
    },
    roundingAdjustmentVnd !== 0 && { label: 'Làm tròn', value: amount(roundingAdjustmentVnd) },
    { label: 'Giá niêm yết', value: amount(fareAmount), strong: true },
    (estimate.vatIncluded || isAbove(estimate.includedVatPercent)) && { label: 'Đã bao gồm VAT' },
    { label: 'Cước trước phụ phí thu hộ', value: amount(estimate.customerPaysTotal ?? fareAmount), strong: true },
    estimate.longDistance === true && { label: 'Chuyến đường dài', value: 'Theo bảng giá hiện tại', accent: true },
    isAbove(programReservePercent) && {
      label: `Quỹ chương trình (${programReservePercent}%, ước tính trước voucher)`,
      value: amount(summary.programReserveFeeVnd),
    },
    isAbove(operationFeePercent) && {
      label: `Phí vận hành app (${operationFeePercent}%, ước tính trước voucher)`,
      value: amount(summary.operationFeeVnd),
    },
    referralReserveVnd != null && { label: 'Quỹ giới thiệu tạm giữ', value: amount(referralReserveVnd) },
    (isAbove(totalFeePercent) || isAbove(networkFee)) && {
      label: `Tổng phí app ước tính trước voucher${totalFeePercent == null ? '' : ` (${totalFeePercent}%)`}`,
      value: amount(networkFee),
    },
    { label: 'Căn cứ voucher', value: estimate.voucherBasis === 'afterSurge' ? 'Sau surge' : 'Trước surge' },
    { label: 'Phụ phí thu hộ', value: 'Trả thêm nếu thực tế phát sinh' },
  ];
  return steps.filter((step) => step !== false);
}

/**
 * Undefined becomes NaN and null becomes 0, and neither is above 0, so missing percentages and
 * amounts hide their rows.
 */
const isAbove = (value: number | undefined) => Number(value) > 0;
// `formatCurrency` would read null as 0.
const amount = (vnd: number | null | undefined) => formatCurrency(vnd ?? undefined);

/**
 * `label` takes the free width in both the header and the rows, which pushes the amounts to the
 * right edge.
 */
const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, gap: SPACING.sm, padding: SPACING.lg },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md },
  picture: { width: 40, height: 40 },
  label: { flex: 1 },
  note: { fontStyle: 'italic' },
  value: { ...APP_TEXT.muted, flexShrink: 1, textAlign: 'right', color: APP_UI.ink },
  accent: { color: COLORS.warningText },
});
