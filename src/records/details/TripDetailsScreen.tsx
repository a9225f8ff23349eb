/*
 * Shows one ride below a header, in the layout of the role that the route stands for.
 * `TripDetailsScreen` turns the route into plain props, and `Details` gets the ride, the failure
 * and the refresh from `useTripDetails`. Once there is a ride, it goes to the page of that role
 * and to the cancel control. The ride is checked before the failure, so a later failed reading
 * does not take it off the screen.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import type { AppRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { PlainScreenHeader } from '@/ui/headers/PlainScreenHeader';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { DriverTripPage } from './DriverTripPage';
import { RiderTripPage } from './RiderTripPage';
import { TripCancelControl } from './TripCancelControl';
import { useTripDetails } from './useTripDetails';

/**
 * The details of one ride for its rider or its driver, also after its end. `driverRide` is the ride that the driver app
 * follows: that app passes it in, because the rider app does not load the driver's store.
 */
export function TripDetailsScreen({ driverRide = null }: { driverRide?: Ride | null }) {
  const { name, params } = useRoute<RouteProp<AppRoutes, 'RiderTripDetails' | 'DriverTripDetails'>>();
  // The route decides, not the session: each name other than `DriverTripDetails` gives the rider's
  // page.
  const role = name === 'DriverTripDetails' ? 'driver' : 'rider';
  // Not each set of params has this field. A missing one counts as `false`.
  const fromHistory = 'fromHistory' in params && params.fromHistory === true;
  const { rideId } = params;
  // The key mounts `Details` anew for another ride, so the state kept for the old ride cannot show
  // up under the new id.
  return <Details key={rideId} role={role} rideId={rideId} fromHistory={fromHistory} driverRide={driverRide} />;
}

interface Props {
  role: UserRole;
  rideId: string;
  fromHistory: boolean;
  driverRide: Ride | null;
}

function Details({ role, rideId, fromHistory, driverRide }: Props) {
  const navigation = useNavigation();
  const details = useTripDetails({ role, rideId, fromHistory, driverRide });
  const { ride, failure } = details;
  // Stays null without a failure. `||` also replaces an empty message, which `??` would let
  // through and leave the rider without a reason.
  const failureText = failure && (failure.message || 'Không tải được thông tin chuyến.');
  return (
    <View style={styles.screen}>
      <PlainScreenHeader
        singleLineTitle
        title="Chi tiết chuyến"
        left={<HeaderBackButton color={COLORS.onPrimary} onPress={navigation.goBack} />}
        right={ride && <TripCancelControl role={role} ride={ride} details={details} />}
      />
      {ride ? (
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
          {role === 'driver' ? (
            <DriverTripPage ride={ride} />
          ) : (
            <RiderTripPage ride={ride} details={details} fromHistory={fromHistory} />
          )}
        </ScrollView>
      ) : (
        <LoadingOrFailed
          failed={failure !== null}
          retrying={details.refreshing}
          onRetry={details.refresh}
          text={role === 'rider' ? failureText : null} // an alert tells drivers
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...APP_SURFACE.page },
  content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.md },
});
