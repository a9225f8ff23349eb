import type { Ride } from './ride';

export const RIDE_SEARCH_FAILED_MESSAGE = 'Các bác tài đang bận mong bạn vui lòng thử lại sau ít phút';

/** Type of the notification by which the server tells that a search ended without a driver. */
export const RIDE_SEARCH_FAILED_TYPE = 'RIDE_SEARCH_FAILED';

/** Shown when the driver of a reservation is no longer eligible: the search for another one has begun, or failed. */
export const SCHEDULE_REPLACEMENT_STARTED = 'Tìm tài xế thay người giữ lịch không còn đủ điều kiện.';
export const SCHEDULE_REPLACEMENT_FAILED = 'Không tìm được tài xế thay thế trong thời hạn đón.';

export const SEARCH_FAILURE_REASONS: readonly string[] = [
  'Hệ thống kết thúc tìm tài xế',
  'Đã qua giờ đón, chưa ghép được tài xế',
  'NO_DRIVER_FOUND',
];

/** Older rides have no `cancelledBy`. These reasons mean that the rider stopped the search. */
export const LEGACY_RIDER_SEARCH_CANCELLATION_REASONS: readonly string[] = ['Khách huỷ', 'RIDER_CANCELLED'];

const REASON_LABELS = new Map([
  ['NO_SHOW', 'Khách không xuất hiện tại điểm đón'],
  ['DRIVER_CANCELLED', 'Tài xế đã huỷ chuyến'],
  ['RIDER_CANCELLED', 'Khách đã huỷ chuyến'],
  ['NO_DRIVER_FOUND', RIDE_SEARCH_FAILED_MESSAGE],
  ['PAYMENT_FAILED', 'Thanh toán không thành công'],
  ['ADMIN_CANCELLED', 'zuvo đã huỷ chuyến'],
  ['SAFETY_CONCERN', 'Lý do an toàn'],
]);

const CODE = /^[A-Z][A-Z0-9]*(_[A-Z0-9]+)+$/;

/** The text for a cancel reason; null if there is no reason. */
export function cancelReasonLabel(reason: string | null | undefined): string | null {
  const text = reason?.trim();
  if (!text) return null;
  return REASON_LABELS.get(text) ?? (CODE.test(text) ? 'Lý do khác' : text);
}

type Cancellation = Pick<
  Ride,
  'status' | 'driverId' | 'acceptedAt' | 'cancelledBy' | 'cancelledByAdmin' | 'cancelReason'
>;

/** Whether the rider cancelled the ride, before or after a driver had accepted it. */
export function isRiderRequestedCancellation(ride: Cancellation): boolean {
  if (ride.status !== 'CANCELLED' || ride.cancelledByAdmin) return false;
  if (ride.cancelledBy) return ride.cancelledBy === 'RIDER';
  return !ride.cancelReason || LEGACY_RIDER_SEARCH_CANCELLATION_REASONS.includes(ride.cancelReason);
}

/** Whether the system gave up the search. */
export function isRideSearchFailure(ride: Cancellation): boolean {
  return isUnmatchedCancellation(ride) && !ride.cancelledBy && SEARCH_FAILURE_REASONS.includes(ride.cancelReason ?? '');
}

/** Whether the rider stopped the search before a driver accepted. The history leaves out such rides. */
export function isRiderCancelledUnmatchedSearch(ride: Cancellation): boolean {
  if (!isUnmatchedCancellation(ride)) return false;
  if (ride.cancelledBy) return ride.cancelledBy === 'RIDER';
  return LEGACY_RIDER_SEARCH_CANCELLATION_REASONS.includes(ride.cancelReason ?? '');
}

const isUnmatchedCancellation = (ride: Cancellation) =>
  ride.status === 'CANCELLED' && !ride.driverId && !ride.acceptedAt && !ride.cancelledByAdmin;

/** `isRideSearchFailure` as a filter for the server's queries. The apps use neither this filter nor the next one. */
export const rideSearchFailureWhere = () => ({
  status: 'CANCELLED',
  driverId: null,
  acceptedAt: null,
  cancelledBy: null,
  cancelledByAdmin: false,
  cancelReason: { not: null, in: [...SEARCH_FAILURE_REASONS] },
});

/** What a rider's history hides: failed searches, and searches that the rider stopped. */
export const riderHiddenHistoryWhere = () => ({
  OR: [
    rideSearchFailureWhere(),
    {
      status: 'CANCELLED',
      driverId: null,
      acceptedAt: null,
      cancelledByAdmin: false,
      OR: [
        { cancelledBy: { not: null, equals: 'RIDER' } },
        { cancelledBy: null, cancelReason: { not: null, in: [...LEGACY_RIDER_SEARCH_CANCELLATION_REASONS] } },
      ],
    },
  ],
});
