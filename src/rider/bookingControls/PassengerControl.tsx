import type { BookingAction } from '../booking/useBookingAction';
import type { BookingCatalog } from '../booking/useBookingCatalog';

interface PassengerControlProps {
  action: BookingAction;
  catalog: BookingCatalog;
}

/** Who rides along; for cars only. */
export function PassengerControl(_props: PassengerControlProps) {
  return null;
}
