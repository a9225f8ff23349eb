import type { Ride } from '@/rides/record/ride';
import { SlidingSheet } from '../booking/SlidingSheet';
import { tripSheetHeights } from '../booking/sheetHeights';
import type { BookingToast } from '../booking/useBookingToast';
import type { SheetLayout } from '../booking/useSheetLayout';
import type { ShownRide } from '../booking/useShownRide';
import { tripPhase } from './tripPhase';

export interface TripSheetProps {
  ride: Ride;
  shown: ShownRide;
  sheet: SheetLayout;
  toast: BookingToast;
}

/** What the ride is doing, with the way back and the buttons for safety above the map. */
export function TripSheet({ ride, sheet }: TripSheetProps) {
  return (
    <SlidingSheet sheet={sheet} heights={tripSheetHeights(sheet, ride)} handle={tripPhase(ride) !== 'searching'}>
      {null}
    </SlidingSheet>
  );
}
