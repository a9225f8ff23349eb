import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { StyleSheet } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { isOpenRideStatus, isRiderPaymentReady } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';
import { Button } from '@/ui/controls/Button';
import { SPACING } from '@/ui/theme/tokens';

/** The button that leads back to the rider's open ride. */
export function OpenRideButton() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const ride = useRideStore((state) => state.activeRide);
  if (!ride || !isOpenRideStatus(ride.status)) return null;

  const openRide = () => {
    const now = useRideStore.getState().activeRide;
    if (now?.id === ride.id && isOpenRideStatus(now.status)) navigation.navigate('RiderBooking');
  };
  return (
    <Button modern variant="outline" icon="navigate" title={titleFor(ride)} onPress={openRide} style={styles.button} />
  );
}

function titleFor(ride: Ride): string {
  if (isRiderPaymentReady(ride)) return 'Quay lại thanh toán';
  return ride.status === 'RESERVED' ? 'Theo dõi lịch đang mở' : 'Quay lại chuyến đang mở';
}

const styles = StyleSheet.create({ button: { marginHorizontal: SPACING.xl, marginBottom: SPACING.md } });
