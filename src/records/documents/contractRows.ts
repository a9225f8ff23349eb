/*
 * Turns a transport contract into the texts of its document: pairs of label and value for each
 * section, sentences for its history, and a label for its status. The functions only read the
 * contract that they are given and keep no state. Parts of a contract may be missing, and there
 * are two ways to deal with that: some rows stay with an empty value, so that the gap can be seen,
 * and others are left out as `false`, which `present` removes. The small helpers at the end hold
 * these rules for times, counts and amounts.
 */
import type { UserRole } from '@/core/config/appVariant';
import { paymentMethodLabel } from '@/core/config/paymentMethods';
import { formatCurrency, formatDateTime } from '@/core/text/format';
import type { RideTransportContract } from '@/rides/record/rideAnswers';
import { resolveVehicleLabel } from '@/rides/vehicles/vehicleLabels';
import { rideDropoffHistoryRows } from '../details/dropoffHistory';

/**
 * A row without a value still counts as a row and is shown with its label. To leave a row out, use
 * `false` and `present`.
 */
export type ContractRowContent = readonly [label: string, value?: string | null];

/** Contracts of this schema do not show the identity of the customer. */
const SCHEMA_WITHOUT_IDENTITY = 'kivra.ride-contract.v6';

/** Rows that do not apply are left out. */
const present = (rows: (ContractRowContent | false)[]) => rows.filter((row) => row !== false);

/**
 * An unknown or missing status is shown as waiting for agreement, so a new status needs its own
 * case here.
 */
export function contractStatusLabel(status: string | null | undefined): string {
  switch (status) {
    case 'COMPLETED':
      return 'Đã hoàn thành';
    case 'CANCELLED':
      return 'Đã chấm dứt';
    case 'AMENDED':
      return 'Đã cập nhật';
    case 'ACCEPTED':
      return 'Đã giao kết';
    default:
      return 'Chờ giao kết';
  }
}

/**
 * A method without a label is shown by its own code, and a missing method gives an empty text.
 */
export const contractPaymentMethodLabel = (method: string | null | undefined): string =>
  paymentMethodLabel(method) || (method ?? '');

/** How the contract came about, and how it ended. */
export function contractHistory(contract: RideTransportContract): string[] {
  const { proposedAt, acceptedAt, completedAt, createdAt, status, cancellation } = contract;
  // This part and the next are only endings of the sentence about the proposal. Without
  // `proposedAt`, that sentence is dropped, and the times of acceptance and completion go with it.
  const accepted = acceptedAt ? `, được giao kết lúc ${formatDateTime(acceptedAt)}` : '';
  const completed = completedAt ? ` và hoàn thành lúc ${formatDateTime(completedAt)}` : '';
  const reason = cancellation?.reason;
  // Up to three sentences in a fixed order. Those that do not apply are empty texts here, and the
  // filter removes them, so the document gets no blank paragraphs.
  return [
    proposedAt
      ? `Hợp đồng điện tử ghi nhận đề nghị vận chuyển lúc ${formatDateTime(proposedAt)}${accepted}${completed}.`
      : '',
    status === 'CANCELLED' ? `Hợp đồng đã chấm dứt${reason ? `: ${reason}` : '.'}` : '',
    createdAt ? `Cập nhật: ${formatDateTime(createdAt)}.` : '',
  ].filter(Boolean);
}

/**
 * No row is left out, even if the contract has no carrier at all. The labels then stand there
 * without their details.
 */
export function carrierRows({ carrier }: RideTransportContract): ContractRowContent[] {
  return [
    ['Tên đơn vị', carrier?.name],
    ['Địa chỉ', carrier?.address],
    ['Số điện thoại', carrier?.phone],
    ['Mã số thuế', carrier?.taxCode],
    ['Người đại diện', carrier?.representative],
    ['CCCD người đại diện', carrier?.representativeId],
    ['Mã hợp đồng khung', carrier?.frameworkContractCode],
    ['Ngày hợp đồng khung', timeText(carrier?.frameworkContractDate)],
  ];
}

export function journeyRows(contract: RideTransportContract, reader: UserRole): ContractRowContent[] {
  const { passenger, itinerary, payment, schema } = contract;
  // Both conditions must hold: a driver never gets the identity rows, and a rider gets them only
  // if the schema allows it.
  const showsIdentity = reader === 'rider' && schema !== SCHEMA_WITHOUT_IDENTITY;
  const count = passengerCount(contract);
  // An address of nothing but spaces becomes empty here and counts as no stop.
  const stop = itinerary?.intermediateDestinationAddress?.trim();
  const changes = payment?.dropoffChangeCount ?? 0;
  // With a stop, the destinations are numbered: "Điểm đến 1" is the stop and "Điểm đến 2" the end.
  // Once the drop-off has been changed, the last one is called "Điểm đến mới" instead, with or
  // without a stop.
  const lastLabel = stop ? 'Điểm đến 2' : 'Điểm đến';
  const { distanceKm, durationMin } = itinerary ?? {};
  // A missing distance keeps its row with an empty value, while a missing duration removes the
  // row. A distance of 12.34 is shown as "12.3 km", and a duration of 7.6 as "8 phút".
  return present([
    ['Người thuê vận tải', passenger?.name],
    ['Số điện thoại', passenger?.phone],
    showsIdentity && ['CCCD người thuê vận tải', passenger?.identityNumber],
    showsIdentity && ['Địa chỉ người thuê vận tải', passenger?.address],
    ['Số hành khách', count == null ? '' : String(count)],
    ['Danh sách hành khách', travellers(contract)],
    ['Điểm đón', itinerary?.pickupAddress],
    Boolean(stop) && ['Điểm đến 1', stop],
    ...rideDropoffHistoryRows(itinerary?.dropoffChangeHistory, changes),
    [changes > 0 ? 'Điểm đến mới' : lastLabel, itinerary?.dropoffAddress],
    ['Quãng đường', distanceKm == null ? '' : `${distanceKm.toFixed(1)} km`],
    timeRow('Giờ đón đã đặt', itinerary?.scheduledAt),
    durationMin != null && ['Thời lượng dự kiến', `${Math.round(durationMin)} phút`],
    ['Bắt đầu dự kiến', timeText(itinerary?.expectedStartAt)],
    timeRow('Kết thúc dự kiến', itinerary?.expectedEndAt),
    timeRow('Bắt đầu thực tế', itinerary?.actualStartAt),
    timeRow('Kết thúc thực tế', itinerary?.actualEndAt),
  ]);
}

/**
 * The stated number wins, even if the list has another length. An empty list gives null rather
 * than 0, so that an unknown number is not shown as zero passengers.
 */
const passengerCount = ({ passenger, passengerList }: RideTransportContract): number | null =>
  passenger?.passengerCount ?? (passengerList?.length || null);

/**
 * Without a list, the customer's name stands in only if there is exactly one passenger. With a
 * count of 3, it would look like a complete list, so the text stays empty. With a list, entries
 * without a name are skipped and a known birth year follows in brackets, as in "An (1990), Bình".
 */
function travellers(contract: RideTransportContract): string {
  const { passenger, passengerList } = contract;
  if (!passengerList?.length) return passengerCount(contract) === 1 ? (passenger?.name ?? '') : '';
  return passengerList
    .filter(({ fullName }) => fullName)
    .map(({ fullName, birthYear }) => (birthYear ? `${fullName} (${birthYear})` : fullName))
    .join(', ');
}

export function vehicleRows({ driver, vehicle }: RideTransportContract): ContractRowContent[] {
  // The vehicle's own data come first, here and for the licence plate. `||` also passes over an
  // empty text, which `??` would keep.
  const vehicleType = vehicle?.type || driver?.vehicleType;
  return [
    ['Tài xế', driver?.name],
    ['Số điện thoại', driver?.phone],
    ['Số GPLX', driver?.licenseNumber],
    ['Loại xe', vehicleType ? resolveVehicleLabel(vehicleType) : ''],
    ['Biển kiểm soát', vehicle?.licensePlate || driver?.licensePlate],
    ['Nhãn hiệu', vehicle?.brand],
    ['Mẫu xe', vehicle?.model],
    ['Màu xe', vehicle?.color],
    ['Năm sản xuất', countText(vehicle?.manufactureYear)],
    ['Số chỗ', countText(vehicle?.seatCount)],
  ];
}

export function paymentRows({ payment, status }: RideTransportContract): ContractRowContent[] {
  const { priceSummary: price, discountAmount, fareAmount, referralWalletAmount, cashAmount } = payment ?? {};
  const isCompleted = status === 'COMPLETED';
  // A discount of 0 counts as none, so the document then has a single fare row with the plain
  // label.
  const hasDiscount = Boolean(discountAmount);
  // `fareAmount` only decides whether a fare is known, and 0 counts as known. The amounts shown
  // come from the price summary.
  const hasFare = fareAmount != null;
  // A fee, wallet or cash amount that goes through `amountRow` appears only above zero. The fare,
  // the payment method and the total always have a row, and each entry of `displayFees` gets one
  // too, even without an amount.
  return present([
    hasDiscount && hasFare && ['Giá cước ban đầu', vnd(price?.routeFareListVnd)],
    hasDiscount && ['Giảm giá', `-${vnd(discountAmount)}`],
    [hasDiscount ? 'Cước sau ưu đãi' : 'Cước chuyến', hasFare ? vnd(price?.routeFareAmountVnd) : ''],
    amountRow('Phí đổi điểm đến', price?.dropoffChangeFeeTotalVnd),
    ['Phương thức thanh toán', contractPaymentMethodLabel(payment?.method)],
    ...(price?.displayFees ?? []).map(
      ({ label, amountVnd }): ContractRowContent => [`Phí thu hộ · ${label}`, vnd(amountVnd)],
    ),
    amountRow('Phí thu hộ', price?.otherFeesVnd),
    amountRow(isCompleted ? 'Đã trừ ví thưởng' : 'Giữ trong ví thưởng', referralWalletAmount),
    amountRow(isCompleted ? 'Đã thu tiền mặt' : 'Dự kiến thu tiền mặt', cashAmount),
    ['Tổng thanh toán', payment?.contractValue == null ? '' : vnd(payment.contractValue)],
  ]);
}

/** `rideVatVnd` is the VAT amount of the ride. It counts if the contract has none. */
export function isVatIncluded({ payment }: RideTransportContract, rideVatVnd: number): boolean {
  const { vatIncluded, includedVatPercent, includedVatAmount } = payment ?? {};
  // One sign is enough, so `vatIncluded: false` does not outweigh a percentage above zero. For the
  // amount, a 0 in the contract is a value and hides the ride's: contract 0 and ride 8000 give no
  // VAT by this sign, while a missing contract amount and ride 8000 do.
  return vatIncluded === true || (includedVatPercent ?? 0) > 0 || (includedVatAmount ?? rideVatVnd) > 0;
}

export const responsibilityRows = ({ responsibilities: duty }: RideTransportContract): ContractRowContent[] =>
  duty
    ? [
        ['Khách hàng', duty.passenger],
        ['Tài xế', duty.driver],
        ['Đơn vị vận tải', duty.carrier],
        ['Khiếu nại', duty.complaintChannel],
        ['Bồi thường', duty.compensation],
      ]
    : [];

const timeText = (time: string | null | undefined) => formatDateTime(time ?? '');
/**
 * Leaves the row out if there is no time. Rows that use `timeText` directly stay in the document.
 */
const timeRow = (label: string, time: string | null | undefined): ContractRowContent | false =>
  Boolean(time) && [label, timeText(time)];
/**
 * Zero is treated like a missing number, because a year or a seat count of 0 says nothing.
 */
const countText = (count: number | null | undefined) => (count ? String(Math.round(count)) : '');

/** A missing amount is shown as "—", not as zero. */
const vnd = (amount: number | null | undefined) => formatCurrency(amount ?? Number.NaN);
/**
 * Missing, zero and negative amounts leave the row out, so the "—" of `vnd` does not appear in
 * these rows.
 */
const amountRow = (label: string, amount: number | null | undefined): ContractRowContent | false =>
  (amount ?? 0) > 0 && [label, vnd(amount)];
