import type { Ride, RideStatus } from '@/rides/record/ride';
import {
  isScheduledInvitation,
  rideActivityLabel,
  SCHEDULE_ELIGIBILITY_WAIT_LABEL,
} from '@/rides/schedule/rideStatusTexts';

interface Circumstances {
  isRelay: boolean;
  /** The ride comes after the one under way. */
  isHeldBehind: boolean;
}

export function rideSheetTitle(ride: Ride, { isRelay, isHeldBehind }: Circumstances): string {
  const isReserved = ride.status === 'RESERVED';
  if (isReserved && (ride.scheduledEligibilityWaiting || ride.scheduledContractWaiting)) {
    return SCHEDULE_ELIGIBILITY_WAIT_LABEL;
  }
  if (isHeldBehind) return 'Đã giữ chuyến nối';
  if (ride.scheduledAt && (ride.status === 'SEARCHING' || isScheduledInvitation(ride))) {
    return isRelay ? 'Chuyến nối tiếp' : 'Chuyến mới';
  }
  if (isReserved && ride.driverId) return 'Lịch đã nhận';
  return (ride.activityStatus && rideActivityLabel(ride)) || driverRidePeekTitle(ride.status, isRelay);
}

const TITLES: Record<RideStatus, string> = {
  RESERVED: 'Đặt trước',
  SEARCHING: 'Chuyến mới',
  ACCEPTED: 'Đến đón khách',
  ARRIVED: 'Chờ chở khách',
  ON_RIDE: 'Đang chở khách',
  ARRIVED_DROPOFF: 'Đã tới điểm trả',
  COMPLETED: 'Hoàn tất',
  CANCELLED: 'Đã huỷ',
};

export const driverRidePeekTitle = (status: RideStatus, isRelay = false): string =>
  isRelay && status === 'SEARCHING' ? 'Chuyến nối tiếp' : (TITLES[status] ?? 'Chi tiết chuyến');
