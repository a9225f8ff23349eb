import type { LatLng } from '@/core/geo/geoMath';
import { MapSheetActions } from '@/maps/map/MapSheetActions';
import type { Ride } from '@/rides/record/ride';
import type { OpenedRide } from '../screen/openedRide';
import { useRidePhase } from '../screen/ridePhase';
import { openGoogleMaps } from './externalMapsHandOff';
import { useInAppNavigation } from './inAppNavigation';
import { useRideNavigation } from './RideGuide';

interface Props {
  opened: OpenedRide;
  ride: Ride;
  sheetHeight: number;
  sheetGap: number;
  isDriverCentered: boolean;
  locate: { locateFocused: boolean; onLocate: (position: LatLng) => void };
}

/** The buttons above the sheet: the driver's position, the guidance of the app, and the phone's own maps app. */
export function RideMapButtons({ opened, ride, sheetHeight, sheetGap, isDriverCentered, locate }: Props) {
  const { isNavigable, mode } = useRideNavigation();
  const isRunning = useRidePhase(ride) === 'running';
  const beginInAppNavigation = useInAppNavigation(opened);
  return (
    <MapSheetActions
      role="driver"
      sheetHeight={sheetHeight}
      sheetGap={sheetGap}
      locateVisible={!mode && !isDriverCentered}
      locateActive={locate.locateFocused}
      onLocate={locate.onLocate}
      onNavigate={isNavigable ? beginInAppNavigation : undefined}
      navigationMode={mode}
      onDirections={isRunning ? () => void openGoogleMaps(opened) : undefined}
    />
  );
}
