import { GoongMap } from '@/maps/map/GoongMap';
import type { BookingAction } from '../booking/useBookingAction';
import type { SheetLayout } from '../booking/useSheetLayout';
import type { ShownRide } from '../booking/useShownRide';

export interface BookingMapProps {
  shown: ShownRide;
  sheet: SheetLayout;
  action: BookingAction;
  /** The map has been drawn. */
  onDrawn(): void;
}

/** The map behind the form and behind a ride that has a driver. */
export function BookingMap({ sheet, onDrawn }: BookingMapProps) {
  return (
    <GoongMap
      progressiveReveal
      showsUserLocation
      contentInsetTop={sheet.insets.top + sheet.topBarHeight + 16}
      contentInsetBottom={sheet.coveredHeight + 16}
      onPresentationReady={onDrawn}
    />
  );
}
