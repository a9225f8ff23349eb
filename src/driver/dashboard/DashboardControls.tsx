import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { DriverRoutes } from '@/core/screen/routes';
import { MapSheetActions } from '@/maps/map/MapSheetActions';
import { DriverOnlineToggle } from '../panels/DriverOnlineToggle';
import { useHome } from './home';
import { useIsCentered } from './useDashboardCamera';

/** The buttons above the sheet: the online switch, the driver's functions, and "show my position". */
export function DashboardControls() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const camera = useHome((home) => home.camera);
  const isCentered = useIsCentered(camera);
  const isLocated = useHome(({ gates }) => gates.locationActive && gates.isOnline);
  return (
    <MapSheetActions
      role="driver"
      sheetHeight={useHome(({ layout }) => layout.sheetTop)}
      functionsDisabled={useHome(({ request }) => request.busy)}
      onFunctions={() => navigation.navigate('DriverFunctions')}
      centerAction={<OnlineSwitch />}
      locateVisible={isLocated && !isCentered}
      resolveLocation={useHome(({ position }) => position.requestDriverMapLocation)}
      onLocate={camera.follow}
      onControlHeightChange={useHome(({ layout }) => layout.onControlHeightChange)}
    />
  );
}

const OnlineSwitch = () => <DriverOnlineToggle {...useHome(({ onlineSwitch }) => onlineSwitch)} />;
