import { fieldsOf, rowsIn, textIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { isPriceSummary, type PriceSummary, readAmount } from '../record/priceSummary';
import { requireRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { ridePath } from './ridePath';
import { confirmRideTransition } from './rideTransition';

/** A kind of fee that the driver pays on the way and the rider refunds. */
export interface PassThroughFeeOption {
  id: string;
  label: string;
  /** A suggestion; for a locked fee, the saved amount. */
  amountVnd: number;
  /** The fee is no longer offered but already on the ride: its amount cannot be changed. */
  locked: boolean;
}

export interface PassThroughFeeLine {
  id: string;
  amountVnd: number;
}

export interface PassThroughFeePreview {
  priceSummary: PriceSummary;
  /** To be saved as they are. */
  lines: PassThroughFeeLine[];
}

/** Null if the answer is not a list: either there are no fees to offer, or the answer is faulty. */
export async function passThroughFeeOptions(
  rideId: string,
  signal?: AbortSignal,
): Promise<PassThroughFeeOption[] | null> {
  const { data } = await apiClient.get<unknown>(ridePath(rideId, '/pass-through-fees/options'), { signal });
  if (!Array.isArray(data)) return null;
  return rowsIn(data, (row) => {
    const { id, label, amountVnd, locked } = fieldsOf(row);
    if (!textIn(id)) return null;
    return {
      id: id as string,
      label: textIn(label) ?? '',
      amountVnd: readAmount(amountVnd) || 0,
      locked: locked === true,
    };
  });
}

/** The total with these fees. Saves nothing. */
export async function previewPassThroughFees(
  rideId: string,
  lines: PassThroughFeeLine[],
  signal?: AbortSignal,
): Promise<PassThroughFeePreview> {
  const path = ridePath(rideId, '/pass-through-fees/preview');
  const options = { signal, retryTransientRead: true };
  const { data } = await apiClient.post<PassThroughFeePreview | null>(path, { lines }, options);
  if (!isPriceSummary(data?.priceSummary) || !Array.isArray(data?.lines))
    throw new Error('Chưa tải được tổng thanh toán. Thử lại.');
  return data;
}

interface FeePublication {
  /** The rider may transfer the total from now on. */
  publishBankTransferTotal?: boolean;
  /** The total is final, and the rider may pay it. */
  publishPaymentSummary?: boolean;
  /** The driver may still correct fees that the rider has seen. */
  allowPublishedFeeEdit?: boolean;
  /** The total that the driver saw in the preview. */
  expectedTotalVnd?: number;
}

/**
 * Saves the fees. Publishing them makes the total final. If no answer to that comes, the ride is read to see whether it
 * was done.
 */
export async function updatePassThroughFees(
  rideId: string,
  lines: PassThroughFeeLine[],
  {
    publishBankTransferTotal = false,
    publishPaymentSummary = false,
    allowPublishedFeeEdit = false,
    expectedTotalVnd,
  }: FeePublication = {},
): Promise<Ride> {
  const body = { lines, publishBankTransferTotal, publishPaymentSummary, allowPublishedFeeEdit };
  const save = (options?: { skipNetworkNotice: boolean }) =>
    apiClient.put<unknown>(ridePath(rideId, '/pass-through-fees'), body, options);

  if (!publishBankTransferTotal && !publishPaymentSummary) return requireRide((await save()).data);
  return confirmRideTransition(
    rideId,
    () => save({ skipNetworkNotice: true }),
    (ride) =>
      ['ARRIVED_DROPOFF', 'COMPLETED'].includes(ride.status) &&
      Boolean(ride.paymentSummaryReadyAt) &&
      ride.priceSummary?.customerPaysTotalVnd === expectedTotalVnd &&
      holdsFees(ride, lines),
  );
}

/** Whether the ride has exactly these fees. */
export function holdsFees(ride: Ride, lines: PassThroughFeeLine[]): boolean {
  const saved = ride.passThroughFees ?? [];
  const charged = lines.filter(({ amountVnd }) => amountVnd > 0); // the server stores no fees of 0 dong
  const isSaved = (line: PassThroughFeeLine) =>
    saved.some(({ id, amountVnd }) => id === line.id && amountVnd === line.amountVnd);
  return saved.length === charged.length && charged.every(isSaved);
}
