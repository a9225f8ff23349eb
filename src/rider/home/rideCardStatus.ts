import { serverDate } from '@/core/api/serverClock';
import { STATUS_META } from '@/rides/display/StatusBadge';
import type { Ride } from '@/rides/record/ride';
import { isRiderPaymentReady } from '@/rides/record/rideStatus';
import { SCHEDULE_ELIGIBILITY_WAIT_LABEL } from '@/rides/schedule/rideStatusTexts';
import { formatScheduledTime } from '@/rides/schedule/scheduleTexts';
import { isAheadOfPickupTime } from '@/rides/schedule/tripTexts';

/** The status of the ride in a few words. */
export function rideCardStatus(ride: Ride, now = serverDate()): string {
  const { status, scheduledAt, scheduledEligibilityWaiting, scheduledContractWaiting } = ride;
  if (scheduledAt && isAheadOfPickupTime(ride)) {
    const isWaiting = status === 'RESERVED' && (scheduledEligibilityWaiting || scheduledContractWaiting);
    const label = isWaiting ? SCHEDULE_ELIGIBILITY_WAIT_LABEL : 'Đã đặt trước';
    return `${label} · ${formatScheduledTime(new Date(scheduledAt), now)}`;
  }
  if (status === 'ARRIVED_DROPOFF') return isRiderPaymentReady(ride) ? 'Thanh toán' : STATUS_META.ON_RIDE.label;
  return STATUS_META[status].label;
}
