import { MAP_BUTTON_SIZE, MapSheetActions } from '@/maps/map/MapSheetActions';
import { hasRoomAboveSheet } from '@/maps/map/mapSheetFrame';
import type { Ride } from '@/rides/record/ride';
import type { SheetLayout } from '../booking/useSheetLayout';
import type { useBookingCamera } from './useBookingCamera';
import { useTripFunctions } from './useTripFunctions';

interface TripMapButtonsProps {
  ride: Ride;
  sheet: SheetLayout;
  camera: ReturnType<typeof useBookingCamera>;
  isRiderCentered: boolean;
}

/**
 * The buttons above the sheet of a ride: one shows the rider's position, the other changes the trip. They are hidden if
 * a sheet that is pulled up leaves no room for them.
 */
export function TripMapButtons({ ride, sheet, camera, isRiderCentered }: TripMapButtonsProps) {
  const { isAvailable, openTripFunctions } = useTripFunctions(ride);
  if (!hasRoomAboveSheet(sheet.screen, sheet.insets, sheet.coveredHeight, MAP_BUTTON_SIZE)) return null;
  return (
    <MapSheetActions
      sheetHeight={sheet.coveredHeight}
      locateVisible={!isRiderCentered}
      locateActive={camera.isOnRider}
      onLocate={camera.showRider}
      onFunctions={isAvailable ? openTripFunctions : undefined}
    />
  );
}
