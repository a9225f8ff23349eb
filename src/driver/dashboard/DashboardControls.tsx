import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { DriverRoutes } from '@/core/screen/routes';
import { useHasRoute } from '@/core/screen/useHasRoute';
import { MapSheetActions } from '@/maps/map/MapSheetActions';
import { DriverOnlineToggle } from '../panels/DriverOnlineToggle';
import type { Home } from './home';
import { useIsCentered } from './useDashboardCamera';
import type { HomeLayout } from './useHomeLayout';

type Props = Pick<Home, 'gates' | 'request' | 'camera' | 'position' | 'onlineSwitch'> & { layout: HomeLayout };

/** What the driver reaches with the thumb: the switch, their functions, the way back to where they are. */
export function DashboardControls({ gates, request, camera, position, onlineSwitch, layout }: Props) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const hasRoute = useHasRoute();
  const isCentered = useIsCentered(camera);
  return (
    <MapSheetActions
      role="driver"
      sheetHeight={layout.sheetTop}
      functionsDisabled={request.busy}
      onFunctions={hasRoute('DriverFunctions') ? () => navigation.navigate('DriverFunctions') : undefined}
      centerAction={<DriverOnlineToggle {...onlineSwitch} />}
      locateVisible={gates.locationActive && gates.isOnline && !isCentered}
      resolveLocation={position.requestDriverMapLocation}
      onLocate={camera.follow}
      onControlHeightChange={layout.onControlHeightChange}
    />
  );
}
