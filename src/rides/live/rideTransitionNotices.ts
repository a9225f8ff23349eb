import type { Ride } from '../record/ride';
import { isRideSearchFailure, RIDE_SEARCH_FAILED_MESSAGE } from '../record/rideCancellation';
import { type RideNotice, showRideNotice, useRideNoticeStore } from './rideNoticeStore';

export const rideSearchFailureNotice = (ride: Ride): RideNotice | null =>
  isRideSearchFailure(ride)
    ? {
        ...warning(ride, 'SEARCH_FAILED', RIDE_SEARCH_FAILED_MESSAGE),
        ofEarlierRide: 'Chưa tìm được tài xế cho chuyến trước của bạn.',
      }
    : null;

const REMATCH = 'REMATCH';

/** To be called when the search for another driver has ended, for whatever reason. */
export const hideRematchNotice = (rideId: string): void =>
  useRideNoticeStore.getState().hide(noticeKey(rideId, REMATCH));

/** Shows the rider a notice about the change, whatever screen is open. */
export const tellRiderOfTransition = (previous: Ride | null, next: Ride): void =>
  showRideNotice(riderRideTransitionNotice(previous, next));

/** What a rider is told when a newer record of the ride arrives. */
export function riderRideTransitionNotice(previous: Ride | null, next: Ride): RideNotice | null {
  if (previous?.id !== next.id || previous.status === next.status) return null;

  const searchFailure = rideSearchFailureNotice(next);
  if (searchFailure) return searchFailure;

  const hadDriver = previous.status === 'ACCEPTED' || previous.status === 'ARRIVED';
  if (hadDriver && next.status === 'SEARCHING' && !next.driverId) {
    return warning(next, REMATCH, 'Đang tìm tài xế khác.');
  }
  if (next.status !== 'CANCELLED' || next.cancelledBy === 'RIDER') return null;
  const wasReserved = previous.status === 'RESERVED';
  return {
    ...warning(next, 'CANCELLED', cancellationText(next, 'DRIVER', 'Tài xế đã huỷ chuyến. Vui lòng đặt lại.')),
    ofEarlierRide: wasReserved ? 'Một chuyến khác của bạn đã bị huỷ.' : 'Chuyến trước của bạn đã bị huỷ.',
    outlivesBooking: wasReserved,
  };
}

/** What a driver is told when a newer record of their current ride arrives. */
export function driverRideTransitionNotice(previous: Ride | null, next: Ride): RideNotice | null {
  if (previous?.id !== next.id || previous.status === next.status) return null;
  if (next.status !== 'CANCELLED' || next.cancelledBy === 'DRIVER') return null;
  return warning(next, 'DRIVER:CANCELLED', cancellationText(next, 'RIDER', 'Khách đã huỷ chuyến.'));
}

function cancellationText(ride: Ride, otherSide: 'RIDER' | 'DRIVER', byOtherSide: string): string {
  if (ride.cancelledByAdmin) return 'zuvo đã huỷ chuyến.';
  return ride.cancelledBy === otherSide ? byOtherSide : 'Chuyến đã bị huỷ.';
}

const noticeKey = (rideId: string, change: string) => `${rideId}:${change}`;

const warning = (ride: Ride, change: string, message: string): RideNotice => ({
  key: noticeKey(ride.id, change),
  message,
  variant: 'warning',
});
