import { showRideNotice } from '@/rides/live/rideNoticeStore';

/** During a ride, no screen shows that the driver has been given the next one, so a notice does. */
export const tellOfHeldRide = (rideId: string): void =>
  showRideNotice({ key: `${rideId}:HELD`, message: 'Đã giữ chuyến nối.', variant: 'success' });
