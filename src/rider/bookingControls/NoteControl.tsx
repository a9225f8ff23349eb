import type { BookingAction } from '../booking/useBookingAction';

interface NoteControlProps {
  action: BookingAction;
}

/** What the driver should know. */
export function NoteControl(_props: NoteControlProps) {
  return null;
}
