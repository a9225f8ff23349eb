/*
 * Turns a ride into lists of labelled, formatted texts for the details page, with separate lists
 * for metadata, route, rider's payment and driver's earnings. Each builder writes its rows in
 * display order and puts false where one does not apply; present then removes those. Amounts come
 * mainly from the price summary, which may be missing on a ride. A main amount that is missing
 * stays visible as a dash, while an extra fee without a positive amount disappears.
 */
import type { UserRole } from '@/core/config/appVariant';
import { formatCurrency, formatDateTime, formatDistance } from '@/core/text/format';
import { readNumber } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { cancelReasonLabel } from '@/rides/record/rideCancellation';
import { formatRideCode } from '@/rides/record/rideCode';
import { rideCustomerPaysTotal, rideDriverNet, rideReferralWalletPaymentSplit } from '@/rides/record/ridePrices';
import { intermediateAddress } from '@/rides/record/rideStops';
import { formatTripDeduction } from '@/rides/schedule/tripTexts';
import { resolveRideVehicleLabel } from '@/rides/vehicles/vehicleLabels';
import { rideDropoffHistoryRows } from './dropoffHistory';
import { cancellationActorText, formatRideDuration, paymentLabel } from './tripDetailsTexts';

export interface TripRow {
  label: string;
  value: string;
  /**
   * A hint for the layout; it does not affect which rows appear or their order.
   */
  look?:
    | 'code'
    | 'short' // may share its line with another row
    | 'stacked' // the value below its label
    | 'pickup' // a place on the route; stacked, too
    | 'destination'
    | 'former' // an earlier destination
    | 'total';
}

/** Rows that do not apply are left out. */
const present = (rows: (TripRow | false)[]): TripRow[] => rows.filter((row) => row !== false);

/** What a ride is: its code, time, vehicle, and how it ended. */
export function metadataRows(ride: Ride, reader: UserRole): TripRow[] {
  // Other statuses get an empty text, which drops the row below.
  const duration = ride.status === 'COMPLETED' ? formatRideDuration(ride.startedAt, ride.completedAt) : '';
  const forDriver = reader === 'driver';
  // Can be false, undefined or empty as well as a name. Boolean() in the row below does not narrow
  // the type, hence the cast there.
  const riderName = ride.status !== 'COMPLETED' && ride.rider?.name;
  return present([
    { label: 'Mã chuyến', value: formatRideCode(ride.id), look: 'code' },
    { label: timeLabel(ride), value: formatDateTime(ride.scheduledAt ?? ride.createdAt ?? ''), look: 'short' },
    duration !== '' && { label: 'Thời lượng', value: duration, look: 'short' },
    ...(ride.status === 'CANCELLED' ? cancellationRows(ride, reader) : []),
    { label: 'Dịch vụ', value: resolveRideVehicleLabel(ride), look: 'short' },
    forDriver && hasDistance(ride) && { label: 'Quãng đường', value: distanceText(ride) },
    forDriver && Boolean(riderName) && { label: 'Khách hàng', value: riderName as string },
  ]);
}

/**
 * Without a scheduled time the row shows when the ride was created, so the label must follow the
 * same choice as the value in metadataRows.
 */
function timeLabel({ scheduledAt, status }: Ride): string {
  if (!scheduledAt) return 'Đặt lúc';
  return status === 'CANCELLED' ? 'Giờ đón dự kiến' : 'Giờ đón';
}

function cancellationRows(ride: Ride, reader: UserRole): TripRow[] {
  const reason = cancelReasonLabel(ride.cancelReason);
  // The rider sees the fee they are charged, the driver the compensation they get. Zero and NaN
  // both fail the "> 0" test below, so neither produces a row.
  const amountVnd = readNumber(reader === 'rider' ? ride.cancelFee : ride.driverCancelCompensation);
  const compensationLabel = ride.cancelledBy === 'RIDER' ? 'Bù do khách hủy' : 'Khoản bù hủy';
  return present([
    { label: 'Trạng thái', value: ride.scheduledAt ? 'Đã hủy lịch đặt trước' : 'Đã hủy chuyến' },
    { label: 'Người hủy', value: cancellationActorText(ride, reader), look: 'stacked' },
    reason !== null && { label: 'Lý do hủy', value: reason, look: 'stacked' },
    amountVnd > 0 && {
      label: reader === 'rider' ? 'Phí hủy' : compensationLabel,
      value: formatCurrency(amountVnd),
    },
  ]);
}

/**
 * Ask this before distanceText, which formats whatever number it reads, even one that is not
 * finite.
 */
export const hasDistance = ({ distanceKm }: Ride): boolean => Number.isFinite(readNumber(distanceKm));

export const distanceText = ({ distanceKm }: Ride): string => formatDistance(readNumber(distanceKm), 1);

/** The places of a ride, including earlier destinations. */
export function routeRows(ride: Ride): TripRow[] {
  const stop = intermediateAddress(ride);
  // The first pair is the number of changes, the others are former places in order. They go
  // between the stop and the current destination, and all get the look "former".
  const changes = rideDropoffHistoryRows(ride.dropoffChangeHistory, ride.dropoffChangeCount);
  // Applies as long as the drop-off was not changed. With a stop the places read "Điểm đến 1" and
  // "Điểm đến 2"; without one there is a single "Điểm đến".
  const lastLabel = stop ? 'Điểm đến 2' : 'Điểm đến';
  return present([
    { label: 'Điểm đón', value: ride.pickupAddress || UNKNOWN_PLACE, look: 'pickup' },
    stop !== '' && { label: 'Điểm đến 1', value: stop, look: 'destination' },
    ...changes.map(([label, value]): TripRow => ({ label, value, look: 'former' })),
    {
      label: changes.length ? 'Điểm đến mới' : lastLabel,
      value: ride.dropoffAddress || UNKNOWN_PLACE,
      look: 'destination',
    },
  ]);
}

/** Shown for a place that the server did not keep. */
export const UNKNOWN_PLACE = 'Chưa xác định';

/** What the rider pays, and how. */
export function riderPaymentRows(ride: Ride): TripRow[] {
  const { priceSummary: price } = ride;
  // A missing summary counts as no discount, which leads to the single fare row.
  const discountVnd = price?.discountVnd ?? 0;
  const { walletPaid, cashDue } = rideReferralWalletPaymentSplit(ride);
  // The split between wallet and cash is shown for completed rides alone.
  const isCompleted = ride.status === 'COMPLETED';
  const method = paymentLabel(ride);
  // With a discount the fare must be the list price, because the deduction has its own row: 60,000
  // and then −8,000. Showing routeFareAmountVnd there would not match that pair. Without a
  // discount one row is enough, and its label may mention a changed route.
  return present([
    ...(discountVnd > 0
      ? [
          amountRow(fareLabel(ride), price?.routeFareListVnd),
          { label: 'Ưu đãi', value: `−${formatCurrency(discountVnd)}` },
        ]
      : [amountRow(fareLabelAfterChanges(ride), price?.routeFareAmountVnd)]),
    feeRow('Phí đổi điểm đến', price?.dropoffChangeFeeTotalVnd),
    ...displayFeeRows(ride),
    feeRow('Phí thu hộ', price?.otherFeesVnd),
    { ...amountRow('Thanh toán', rideCustomerPaysTotal(ride)), look: 'total' },
    method !== '' && { label: 'Phương thức', value: method },
    isCompleted && feeRow('Ví thưởng', walletPaid),
    isCompleted && feeRow('Tiền mặt', cashDue),
  ]);
}

/** What the driver earns with a ride. Empty if it was cancelled, or if the server kept no amounts. */
export function driverMoneyRows(ride: Ride): TripRow[] {
  // What a driver gets for a cancelled ride is listed by cancellationRows instead.
  if (ride.status === 'CANCELLED' || ride.historyDetailsUnavailable) return [];
  const { priceSummary: price } = ride;
  const isCompleted = ride.status === 'COMPLETED';
  // A deduction of 0 in the summary counts as known; the settlement is read just when the summary
  // has none.
  const deductionsVnd = price?.driverDeductionsTotalVnd ?? readNumber(ride.settlement?.totalDeducted);
  // Shown while the ride is not completed; afterwards the row is left out for the driver.
  const method = paymentLabel(ride);
  return present([
    amountRow(fareLabel(ride), price?.routeFareAmountVnd),
    { label: 'Thuế + phí vận hành', value: formatTripDeduction(deductionsVnd) },
    feeRow('Phí đổi điểm đến', price?.dropoffChangeFeeTotalVnd),
    !isCompleted && method !== '' && { label: 'Phương thức', value: method },
    amountRow('Tổng chuyến', price?.driverTripTotalVnd),
    ...displayFeeRows(ride),
    feeRow('Phụ phí thu hộ khác', price?.otherFeesVnd),
    feeRow('Bù tài xế hủy trước', price?.driverCancellationCompensationVnd),
    { ...amountRow(isCompleted ? 'Tài xế nhận' : 'Tài xế nhận dự kiến', rideDriverNet(ride)), look: 'total' },
  ]);
}

/**
 * Names the fare after the number of destinations: a ride with a stop has two.
 */
const fareLabel = (ride: Ride): string => (intermediateAddress(ride) ? 'Cước 2 điểm đến' : 'Cước chuyến');

/**
 * A new pickup counts as a changed route just as a new drop-off does.
 */
function fareLabelAfterChanges(ride: Ride): string {
  if (!ride.pickupChangedAt && !ride.dropoffChangedAt) return fareLabel(ride);
  return intermediateAddress(ride) ? 'Cước 2 điểm đến sau đổi' : 'Cước sau đổi hành trình';
}

/** A missing amount is shown as "—", not as zero. */
const amountRow = (label: string, amountVnd: number | null | undefined): TripRow => ({
  label,
  value: formatCurrency(amountVnd ?? Number.NaN),
});

/**
 * Null, undefined, zero and negative amounts give false, so the row vanishes. Use amountRow where
 * the reader should notice that an amount is missing.
 */
const feeRow = (label: string, amountVnd: number | null | undefined): TripRow | false =>
  (amountVnd ?? 0) > 0 && amountRow(label, amountVnd);

/**
 * These fees bring their own labels and are not filtered by amount, so one of 0 would still get a
 * row.
 */
const displayFeeRows = ({ priceSummary }: Ride): TripRow[] =>
  (priceSummary?.displayFees ?? []).map(({ label, amountVnd }) => amountRow(label, amountVnd));
