import type { BookingAction } from '../booking/useBookingAction';

interface ScheduleControlProps {
  action: BookingAction;
}

/** When the rider is picked up. */
export function ScheduleControl(_props: ScheduleControlProps) {
  return null;
}
