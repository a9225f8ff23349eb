import { type RouteProp, useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { StyleSheet, View } from 'react-native';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { RiderRoutes } from '@/core/screen/routes';
import { useHardwareBack } from '@/core/screen/useHardwareBack';
import { usePressPause } from '@/platform/pressPause';
import type { Ride } from '@/rides/record/ride';
import { goRiderHome } from '@/rides/record/riderRoutes';
import { canRiderCancelRide, isDriverActiveStatus, isOpenRideStatus } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';
import { TripRouteProgress } from '@/rides/tripSheet/TripRouteProgress';
import { useTripCancellationRequest } from '@/rides/tripSheet/useTripCancellationRequest';
import { useNoticesBelow } from '@/ui/controls/HeaderToast';
import { SCREEN_HEADER_HEIGHT } from '@/ui/theme/screenLayout';
import { ScreenTopBar } from '../booking/ScreenTopBar';
import { SlidingSheet } from '../booking/SlidingSheet';
import { tripSheetHeights } from '../booking/sheetHeights';
import type { BookingToast } from '../booking/useBookingToast';
import type { SheetLayout } from '../booking/useSheetLayout';
import type { ShownRide } from '../booking/useShownRide';
import { RiderTripClosingCard } from '../payment/RiderTripClosingCard';
import { useDriverRoute } from '../tripMap/DriverRoute';
import { ApproachContent } from './ApproachContent';
import { EndedContent } from './EndedContent';
import { ReservedContent } from './ReservedContent';
import { SearchingContent } from './SearchingContent';
import { SheetScroll } from './SheetScroll';
import { TripContent } from './TripContent';
import { tripPhase } from './tripPhase';
import { useRiderCompletedTransition } from './useRiderCompletedTransition';
import { useTripCancellation } from './useTripCancellation';

const SafetyActions = lazyScreen(async () => (await import('@/driver-ride/safety/SafetyActions')).SafetyActions);

interface TripSheetProps {
  ride: Ride;
  shown: ShownRide;
  sheet: SheetLayout;
  toast: BookingToast;
}

/** The sheet of a ride, and the back button above the map. */
export function TripSheet({ ride, shown, sheet, toast }: TripSheetProps) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>>();
  const isFocused = useIsFocused();
  const cancellation = useTripCancellation(shown.onSearchStopped);
  const isOpen = isOpenRideStatus(ride.status);
  const onBackToHome = () => goRiderHome(navigation);

  const hasDriver = isDriverActiveStatus(ride.status);
  useNoticesBelow(hasDriver ? sheet.insets.top + SCREEN_HEADER_HEIGHT : 0); // notices appear below the safety buttons
  usePressPause(tripPhase(ride));
  useHardwareBack(isOpen, onBackToHome);
  useRiderCompletedTransition(ride, isFocused, navigation);
  useCancellationFromDetails(ride, isFocused, cancellation.onCancel);

  return (
    <>
      {isOpen && <ScreenTopBar sheet={sheet} backLabel="Về trang chủ" onBack={onBackToHome} />}
      {hasDriver && <SafetyActions rideId={ride.id} status={ride.status} role="rider" />}
      <SlidingSheet
        sheet={sheet}
        heights={tripSheetHeights(sheet, ride)}
        handle={ride.status !== 'SEARCHING'}
        above={ride.status === 'ON_RIDE' && <Progress inPanel={sheet.screen.sidePanel} />}
      >
        <PhaseContent ride={ride} cancellation={cancellation} toast={toast} />
      </SlidingSheet>
    </>
  );
}

/** The details of the ride, which open above this screen, leave a cancellation to this screen. */
function useCancellationFromDetails(ride: Ride, focused: boolean, onCancel: () => void) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>>();
  const { cancelRideId } = useRoute<RouteProp<RiderRoutes, 'RiderBooking'>>().params ?? {};
  useTripCancellationRequest({
    requestedRideId: cancelRideId,
    rideId: ride.id,
    focused,
    ready: true,
    allowed: canRiderCancelRide(ride),
    onConsume: () => navigation.setParams({ cancelRideId: undefined }),
    onCancel,
  });
}

function Progress({ inPanel }: { inPanel: boolean }) {
  const { etaMin, route } = useDriverRoute();
  const remainingDistanceKm = route && !route.isFallback ? route.distanceKm : null;
  return (
    <View pointerEvents="none" style={[styles.progress, inPanel && styles.panelProgress]}>
      <TripRouteProgress role="rider" presentation="rider" etaMin={etaMin} remainingDistanceKm={remainingDistanceKm} />
    </View>
  );
}

interface PhaseContentProps extends Pick<TripSheetProps, 'ride' | 'toast'> {
  cancellation: ReturnType<typeof useTripCancellation>;
}

function PhaseContent({ ride, cancellation, toast }: PhaseContentProps) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>>();
  const { key: cancellationSourceKey } = useRoute();
  const { id: rideId, driver } = ride;
  const openTripDetails = () => navigation.navigate('RiderTripDetails', { rideId, cancellationSourceKey });
  const openChat = () =>
    navigation.navigate('ChatThread', {
      rideId,
      peerName: driver?.name || 'Tài xế',
      peerPhone: driver?.phone ?? null,
    });

  switch (tripPhase(ride)) {
    case 'searching':
      return <SearchingContent ride={ride} cancellation={cancellation} onDetailsPress={openTripDetails} />;
    case 'reserved':
      return <ReservedContent ride={ride} cancellation={cancellation} onDetailsPress={openTripDetails} />;
    case 'approach':
      return (
        <ApproachContent
          key={rideId}
          ride={ride}
          toast={toast}
          onDetailsPress={openTripDetails}
          onOpenChat={openChat}
        />
      );
    case 'trip':
      return <TripContent ride={ride} onDetailsPress={openTripDetails} onOpenChat={openChat} />;
    case 'payment':
      return (
        <SheetScroll>
          <RiderTripClosingCard
            ride={ride}
            onDetailsPress={openTripDetails}
            onOpenChat={openChat}
            onRetry={() => void useRideStore.getState().refreshActive()}
          />
        </SheetScroll>
      );
    case 'over':
      return <EndedContent ride={ride} onDetailsPress={openTripDetails} />;
  }
}

const styles = StyleSheet.create({
  progress: { marginTop: -17, paddingHorizontal: 16 }, // on the edge between map and sheet
  panelProgress: { marginTop: 0, marginBottom: 12 },
});
