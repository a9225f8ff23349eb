import { type RideNotice, showRideNotice } from '@/rides/live/rideNoticeStore';
import { driverRideTransitionNotice } from '@/rides/live/rideTransitionNotices';
import type { Ride } from '@/rides/record/ride';
import type { DispatchState } from './dispatchState';

type KnownRides = Pick<DispatchState, 'activeRide' | 'heldRelayRide' | 'homeScheduledRides'>;

/** Tells the driver when the newer record of a ride of theirs says that somebody else has cancelled it. */
export function tellOfCancellation(rides: KnownRides, ride: Ride): void {
  const { activeRide, heldRelayRide, homeScheduledRides } = rides;
  const known = [activeRide, heldRelayRide, ...homeScheduledRides].find((own) => own?.id === ride.id) ?? null;
  const notice = driverRideTransitionNotice(known, ride);
  if (notice) showRideNotice({ ...notice, ...textsFor(rides, known) });
}

/** If the cancelled ride is not the active one, the text says which ride it was: the rider on board has not cancelled. */
function textsFor({ activeRide, heldRelayRide }: KnownRides, known: Ride | null): Partial<RideNotice> {
  if (known !== activeRide) {
    if (known === heldRelayRide && activeRide) {
      return { message: 'Chuyến nối đã bị huỷ.', ofEarlierRide: 'Chuyến nối trước đã bị huỷ.' };
    }
    if (known?.status === 'RESERVED') {
      return { message: 'Lịch đặt trước đã huỷ.', ofEarlierRide: 'Lịch bạn đã nhận vừa bị huỷ.' };
    }
  }
  return { ofEarlierRide: 'Chuyến trước đã bị huỷ.' };
}
