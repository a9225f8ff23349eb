import { useCallback, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { useHardwareBack } from '@/core/screen/useHardwareBack';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { mapSheetFrame } from '@/maps/map/mapSheetFrame';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { isPickupRouteStatus } from '@/rides/record/rideStops';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { useResponsiveLayout } from '@/ui/theme/responsiveLayout';
import { RideGuide } from '../map/RideGuide';
import { RideHeader } from '../map/RideHeader';
import { RideMap } from '../map/RideMap';
import { CompleteRideModal } from '../payment/CompleteRideModal';
import { SafetyActions } from '../safety/SafetyActions';
import { CompletedSummary } from '../sheet/CompletedSummary';
import { RideSheet } from '../sheet/RideSheet';
import { NoShowWait } from '../steps/NoShowWait';
import { waitingCustomerSessionKey } from '../steps/waitingCustomerPopups';
import { DropoffChangeToast } from './DropoffChangeToast';
import { closeToScreenBelow, goDriverHome, liesOverPageOf, showRunningRide } from './leaveRide';
import { type OpenedRide, useOpenedRideState } from './openedRide';
import { RIDE_BOTTOM_MENU_HEIGHT, RideBottomMenu } from './RideBottomMenu';
import { type RidePhase, useRidePhase } from './ridePhase';
import { useRiderLocationPoll } from './riderLocation';

interface Props {
  opened: OpenedRide;
  ride: Ride;
  /** The ride comes after the one under way. */
  isHeldBehind: boolean;
}

/** Shows the ride on the map. The sheet in front of it shows what the driver can do. */
export function RidePage({ opened, ride, isHeldBehind }: Props) {
  const phase = useRidePhase(ride);
  const isRelay = useOpenedRideState(opened, ({ runningRideId }) => runningRideId !== null);
  const hasMenu = !isRelay && phase === 'over';
  const layout = useRideLayout(phase, hasMenu ? RIDE_BOTTOM_MENU_HEIGHT : 0);
  const [collapsedPhase, setCollapsedPhase] = useState<RidePhase | null>(null); // the next phase begins unfolded
  const [isMapDrawn, setMapDrawn] = useState(false);
  const canCollapse = phase === 'reserved' || phase === 'over';
  const collapsed = canCollapse && collapsedPhase === phase;
  const isPaying = phase === 'running' && ride.status === 'ARRIVED_DROPOFF';
  const goBack = useBack(opened, ride, isHeldBehind);
  const arrival = phase === 'running' ? waitingCustomerSessionKey(ride) : null;
  useRiderLocationPoll(opened, phase === 'running' && isPickupRouteStatus(ride.status));

  return (
    <View onLayout={useStartupScreenLayout(isMapDrawn)} style={styles.page}>
      <RideGuide opened={opened} ride={ride}>
        <RideMap
          opened={opened}
          ride={ride}
          headerBottom={layout.header.bottom}
          sheetHeight={layout.coveredHeight}
          buttonGap={layout.buttonGap}
          left={layout.mapLeft}
          onPress={() => canCollapse && setCollapsedPhase(phase)}
          onDrawn={useCallback(() => setMapDrawn(true), [])}
        />
        <RideHeader
          ride={ride}
          backLabel={isHeldBehind ? 'Về chuyến đang thực hiện' : 'Về trang chủ'}
          onBack={goBack}
          onLayout={layout.header.onLayout}
        />
        {isPaying ? (
          <CompleteRideModal opened={opened} ride={ride} />
        ) : (
          <RideSheet
            opened={opened}
            ride={ride}
            phase={phase}
            isHeldBehind={isHeldBehind}
            frame={layout.frame}
            collapsed={collapsed}
            onToggle={canCollapse ? () => setCollapsedPhase(collapsed ? null : phase) : undefined}
            onLayout={layout.onSheetLayout}
          />
        )}
        {hasMenu && <RideBottomMenu />}
        {arrival && <NoShowWait key={arrival} opened={opened} arrival={arrival} />}
        <CompletedSummary opened={opened} ride={ride} />
        {(phase === 'running' || isRelay) && !isPaying && <DriverSafety ride={ride} />}
        <DropoffChangeToast opened={opened} />
      </RideGuide>
    </View>
  );
}

/** For the ride under way: a driver who looks at their next ride is still on the road with another rider. */
function DriverSafety({ ride }: { ride: Ride }) {
  const { id, status } = useDriverStore((state) => state.activeRide) ?? ride;
  return isDriverActiveStatus(status) && <SafetyActions rideId={id} status={status} role="driver" />;
}

/** A held ride leads back to the active one. A reservation leads home, unless it was opened over the active ride. */
function useBack(opened: OpenedRide, ride: Ride, isHeldBehind: boolean) {
  const isReserved = ride.status === 'RESERVED';
  const goBack = () => {
    const { activeRide } = useDriverStore.getState();
    if (isReserved && opened.get().work) return;
    if (activeRide && (isHeldBehind || (isReserved && liesOverPageOf(activeRide.id, opened)))) {
      showRunningRide(opened, activeRide.id);
    } else if (isReserved) goDriverHome(opened.navigation);
    else closeToScreenBelow(opened);
  };
  useHardwareBack(isReserved, goBack);
  return goBack;
}

const USUAL_HEADER_HEIGHT = 40;
const USUAL_SHEET_HEIGHT = 128;
const BUTTON_GAP = 12;

/** How header, map and sheet share the screen. */
function useRideLayout(phase: RidePhase, menuHeight: number) {
  const screen = useResponsiveLayout();
  const insets = useSafeAreaInsets();
  const [headerHeight, measureHeader] = useMeasuredHeight(USUAL_HEADER_HEIGHT);
  const [sheetHeight, onSheetLayout] = useMeasuredHeight(USUAL_SHEET_HEIGHT);
  const headerBottom = insets.top + headerHeight + 8;
  const menuTop = menuHeight && menuHeight + insets.bottom;
  const frame = mapSheetFrame(screen, insets, {
    top: headerBottom,
    bottom: menuTop,
    heightRatio: phase === 'running' ? 0.6 : 1, // a driver on the road needs the map, however large their text is
  });
  return {
    frame,
    mapLeft: screen.mapLeft,
    header: { bottom: headerBottom + 8, onLayout: measureHeader },
    coveredHeight: screen.sidePanel ? Math.max(insets.bottom, menuTop) : frame.bottom + sheetHeight,
    buttonGap: BUTTON_GAP + (screen.sidePanel ? menuHeight : 0), // beside the sheet, the buttons stand above the menu
    onSheetLayout,
  };
}

function useMeasuredHeight(usual: number) {
  const [height, setHeight] = useState(usual);
  const measure = ({ nativeEvent }: LayoutChangeEvent) => {
    const measured = Math.round(nativeEvent.layout.height);
    if (measured > 0) setHeight(measured);
  };
  return [height, measure] as const;
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
