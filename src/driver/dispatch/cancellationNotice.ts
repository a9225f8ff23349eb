import { showRideNotice } from '@/rides/live/rideNoticeStore';
import { driverRideTransitionNotice } from '@/rides/live/rideTransitionNotices';
import type { Ride } from '@/rides/record/ride';
import type { DispatchState } from './dispatchState';

type KnownRides = Pick<DispatchState, 'activeRide' | 'heldRelayRide' | 'homeScheduledRides'>;

/** Tells the driver when the newer record of a ride of theirs says that somebody else has cancelled it. */
export function tellOfCancellation(rides: KnownRides, ride: Ride): void {
  const { activeRide, heldRelayRide, homeScheduledRides } = rides;
  const known = [activeRide, heldRelayRide, ...homeScheduledRides].find((own) => own?.id === ride.id) ?? null;
  const notice = driverRideTransitionNotice(known, ride);
  if (notice) showRideNotice({ ...notice, message: textForOtherRide(rides, known) ?? notice.message });
}

/** The rider on board has cancelled nothing: of other rides the driver reads which one it is. */
function textForOtherRide({ activeRide, heldRelayRide }: KnownRides, known: Ride | null): string | null {
  if (known === activeRide) return null;
  if (known === heldRelayRide && activeRide) return 'Chuyến nối đã bị huỷ.';
  return known?.status === 'RESERVED' ? 'Lịch đặt trước đã huỷ.' : null;
}
