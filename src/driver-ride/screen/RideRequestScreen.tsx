import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { DriverRoutes } from '@/core/screen/routes';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import type { Ride } from '@/rides/record/ride';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { followRide } from './followRide';
import { closeToScreenBelow } from './leaveRide';
import { type OpenedRide, useOpenedRide, useOpenedRideState } from './openedRide';
import { RidePage } from './RidePage';
import { load } from './readRide';
import { useRelayOffer } from './useRelayOffer';
import { useWayOut } from './useWayOut';

type Props = NativeStackScreenProps<DriverRoutes, 'DriverRideRequest'>;

/** A ride as its driver works on it. Each ride has a state of its own. */
export function RideRequestScreen(props: Props) {
  return <RequestedRide key={props.route.params.rideId} {...props} />;
}

function RequestedRide({ route, navigation }: Props) {
  const opened = useOpenedRide(route, navigation);
  useEffect(() => {
    void load(opened);
    return followRide(opened);
  }, [opened]);
  useWayOut(opened);
  useRelayOffer(opened);

  const ride = useOpenedRideState(opened, (state) => (state.exit === 'completed' ? null : state.ride));
  const isHeldBehind = useIsHeldBehind(ride);

  if (!ride) return <NoRide opened={opened} />;
  return <RidePage opened={opened} ride={ride} isHeldBehind={isHeldBehind} />;
}

/** Whether the ride comes after the one under way. */
const useIsHeldBehind = (ride: Ride | null) =>
  useDriverStore(
    ({ activeRide, heldRelayRide }) =>
      ride?.status === 'ACCEPTED' && heldRelayRide?.id === ride.id && activeRide !== null && activeRide.id !== ride.id,
  );

/** Shown while the ride is being read, and when that has failed. */
function NoRide({ opened }: { opened: OpenedRide }) {
  const readError = useOpenedRideState(opened, (state) => state.readError);
  return (
    <View onLayout={useStartupScreenLayout(readError !== null)} style={styles.middle}>
      {readError === null ? (
        <ActivityIndicator size="large" color={COLORS.primary} aria-label="Đang tải chuyến" />
      ) : (
        <>
          <AnnouncedText role="alert" style={styles.error}>
            {readError}
          </AnnouncedText>
          <Button title="Thử lại" onPress={() => void load(opened)} />
          <Button title="Quay lại" variant="text" onPress={() => closeToScreenBelow(opened)} />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  middle: {
    ...APP_SURFACE.page,
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.lg,
    padding: SPACING.xl,
  },
  error: { ...APP_TEXT.body, textAlign: 'center' },
});
