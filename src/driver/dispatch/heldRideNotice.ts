import { showRideNotice } from '@/rides/live/rideNoticeStore';

/** The driver has their next ride. It waits out of sight, behind the one under way. */
export const tellOfHeldRide = (rideId: string): void =>
  showRideNotice({ key: `${rideId}:HELD`, message: 'Đã giữ chuyến nối.', variant: 'success' });
