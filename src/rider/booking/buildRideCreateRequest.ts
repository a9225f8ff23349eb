import type { RideCreateRequest } from '@/rides/record/bookingTypes';
import type { PlacePoint } from '@/rides/record/ride';
import type { BookingDraft } from '@/rides/store/bookingDraft';

/** The fields that the rider confirms when they press "Đặt xe". */
const BOOKED_FIELDS = [
  'pickup',
  'dropoff',
  'intermediateDestination',
  'vehicleType',
  'paymentMethod',
  'scheduledAt',
  'riderNote',
  'passengerCount',
  'passengerList',
  'preferredFuelType',
  'vouchers',
  'voucherDiscount',
  'voucherPriceSummary',
] as const satisfies (keyof BookingDraft)[];

export type BookedDraft = Pick<BookingDraft, (typeof BOOKED_FIELDS)[number]>;

export const bookedDraft = (draft: BookingDraft): BookedDraft =>
  Object.fromEntries(BOOKED_FIELDS.map((field) => [field, draft[field]])) as unknown as BookedDraft;

/** Whether the draft still is the one that the rider saw when they pressed. */
export const isConfirmedDraft = (draft: BookingDraft, seen: BookedDraft): boolean =>
  BOOKED_FIELDS.every((field) => draft[field] === seen[field]);

interface Confirmed {
  draft: BookedDraft & { pickup: PlacePoint; dropoff: PlacePoint };
  isCar: boolean;
  /** The total that the rider saw. */
  expectedTotalVnd: number;
}

export function buildRideCreateRequest({ draft, isCar, expectedTotalVnd }: Confirmed): RideCreateRequest {
  const { vehicleType, pickup, dropoff, intermediateDestination, paymentMethod, scheduledAt, preferredFuelType } =
    draft;
  const riderNote = draft.riderNote.trim();
  const takesVouchers = draft.vouchers.length > 0 && paymentMethod !== 'REFERRAL_WALLET';
  return {
    vehicleType,
    pickup,
    dropoff,
    ...(intermediateDestination && { intermediateDestination }),
    paymentMethod,
    ...(paymentMethod === 'BANK_TRANSFER' && { bankTransferFlowVersion: 1 }),
    ...(scheduledAt && { scheduledAt: scheduledAt.toISOString() }),
    ...(riderNote && { riderNote }),
    ...(isCar && { passengerCount: draft.passengerCount, passengerList: draft.passengerList }),
    shareLiveLocation: true,
    expectedTotalVnd,
    ...(preferredFuelType && { preferredFuelType }),
    ...(takesVouchers && { voucherCodes: draft.vouchers.map(({ code }) => code) }),
  };
}
