import {
  CommonActions,
  type RouteProp,
  StackActions,
  useNavigation,
  useNavigationState,
  useRoute,
} from '@react-navigation/native';
import { ActivityIndicator, Pressable, StyleSheet, Text } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import type { DriverRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { useRideStore } from '@/rides/store/rideStore';
import { HEADER_MAX_TEXT_SCALE } from '@/ui/headers/headerAppearance';
import { ACCOUNT_TYPOGRAPHY, PRESSED } from '@/ui/theme/appTheme';
import { SCREEN_HEADER_CONTROL_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { cancelControl } from './cancelControl';
import { useScheduleCancellation } from './useScheduleCancellation';
import type { TripDetails } from './useTripDetails';

interface Props {
  role: UserRole;
  ride: Ride;
  details: TripDetails;
}

/** Cancels a reservation, or returns to the screen of the running ride, which cancels it. */
export function TripCancelControl({ role, ride, details }: Props) {
  const source = useCancellationSource(role);
  const schedule = useScheduleCancellation(ride, details);
  const { cancellationAllowed } = useDetailsRoute().params;
  const control = cancelControl({ role, ride, sourceRideId: source?.rideId, cancellationAllowed });
  if (!control) return null;

  return (
    <Pressable
      role="button"
      aria-label={control.label}
      aria-busy={schedule.busy}
      disabled={schedule.busy}
      onPress={() => (control.returnsToRide ? source?.askToCancel(ride.id) : schedule.ask())}
      style={({ pressed }) => [styles.control, pressed && PRESSED]}
    >
      {schedule.busy && <ActivityIndicator size="small" color={COLORS.onPrimary} />}
      <Text maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={styles.label}>
        {control.label}
      </Text>
    </Pressable>
  );
}

/**
 * The page stays open for this long after the press. Otherwise the second tap of a double press would hit the emergency
 * call, which has the same place on the screen below.
 */
const DOUBLE_PRESS_MS = 350;

const useDetailsRoute = () => useRoute<RouteProp<DriverRoutes, 'DriverTripDetails'>>();

/** The screen of the running ride from which this page was opened. It carries out the cancellation. */
function useCancellationSource(role: UserRole) {
  const navigation = useNavigation();
  const { cancellationSourceKey } = useDetailsRoute().params;
  const name = role === 'rider' ? 'RiderBooking' : 'DriverRideRequest';
  const routes = useNavigationState((state) => state.routes);
  const activeRideId = useRideStore(({ activeRide }) => activeRide?.id);
  const index = routes.findIndex((route) => route.key === cancellationSourceKey && route.name === name);
  if (index < 0) return null;

  const { key, params } = routes[index];
  const rideId = role === 'rider' ? activeRideId : (params as DriverRoutes['DriverRideRequest']).rideId;
  const askToCancel = (cancelRideId: string) => {
    navigation.dispatch({ ...CommonActions.setParams({ cancelRideId }), source: key });
    setTimeout(() => {
      if (navigation.isFocused()) navigation.dispatch(StackActions.pop(routes.length - 1 - index));
    }, DOUBLE_PRESS_MS);
  };
  return { rideId, askToCancel };
}

const styles = StyleSheet.create({
  control: { ...SCREEN_HEADER_CONTROL_STYLE, flexDirection: 'row', gap: SPACING.sm },
  label: { ...ACCOUNT_TYPOGRAPHY.action, color: COLORS.onPrimary },
});
