import { showRideNotice } from '@/rides/live/rideNoticeStore';
import { driverRideTransitionNotice } from '@/rides/live/rideTransitionNotices';
import type { Ride } from '@/rides/record/ride';
import type { DispatchState } from './dispatchState';

/** Tells the driver when the newer record of a ride of theirs says that somebody else has cancelled it. */
export function tellOfCancellation(
  { activeRide, heldRelayRide }: Pick<DispatchState, 'activeRide' | 'heldRelayRide'>,
  ride: Ride,
): void {
  showRideNotice(driverRideTransitionNotice(activeRide, ride));
  const ofNext = driverRideTransitionNotice(heldRelayRide, ride);
  if (ofNext) showRideNotice({ ...ofNext, message: 'Chuyến nối đã bị huỷ.' }); // the rider on board has cancelled nothing
}
