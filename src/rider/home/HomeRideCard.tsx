/*
 * Draws a summary of one ride, from its status and vehicle down to the price. The ride comes in as
 * a prop and is only read here. Two screens can be reached from it: the booking screen, which is
 * opened without parameters, and the trip details, which receive the ride's id. Parts that need a
 * driver or a pickup time still ahead are left out when the ride has none.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { type GestureResponderEvent, Pressable, StyleSheet, Text, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { formatCurrency } from '@/core/text/format';
import { RiderDriverIdentity } from '@/rides/display/RiderDriverIdentity';
import { StatusBadge } from '@/rides/display/StatusBadge';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import { TripEtaInfo } from '@/rides/display/TripEtaInfo';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import type { Ride } from '@/rides/record/ride';
import { rideCustomerPaysTotal } from '@/rides/record/ridePrices';
import { isAheadOfPickupTime, tripSectionTitle } from '@/rides/schedule/tripTexts';
import { resolveRideVehicleLabel } from '@/rides/vehicles/vehicleLabels';
import { RiderSectionHeading } from '@/ui/rider/RiderSectionHeading';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import { rideCardStatus } from './rideCardStatus';

/** The rider's ride on their home. A press opens its screen. */
export function HomeRideCard({ ride }: { ride: Ride }) {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  // Selects the token alone, so that other changes in the session store do not redraw the card.
  const token = useAuthStore((state) => state.token);
  // The status text names the day relative to now. A card that stays open past midnight has to be
  // drawn again, or "ngày mai" would be wrong. Once the pickup time is no longer ahead, the
  // argument is false.
  useCountdownTick(isAheadOfPickupTime(ride));
  // Worked out once, because the vehicle row and the driver's identity must show the same name.
  const vehicleLabel = resolveRideVehicleLabel(ride);
  const openRide = (event: GestureResponderEvent) => {
    event.stopPropagation(); // the card around the button would open the ride again
    navigation.navigate('RiderBooking');
  };

  // A scheduled time alone is not enough for the pickup line: it goes away as soon as that time is
  // no longer ahead.
  return (
    <View style={styles.section}>
      <RiderSectionHeading title={tripSectionTitle(ride)} />
      {/* By touch, the whole card can be pressed. For screen readers and keyboards the card is no button: it would hide those in it. */}
      <Pressable
        accessible={false}
        focusable={false}
        onPress={openRide}
        style={({ pressed }) => [styles.card, pressed && styles.pressed]}
      >
        <StatusBadge status={ride.status} label={`● ${rideCardStatus(ride)}`} />
        <View style={styles.row}>
          <Text numberOfLines={1} style={styles.vehicle}>
            {vehicleLabel}
          </Text>
          <TripDetailsButton onPress={() => navigation.navigate('RiderTripDetails', { rideId: ride.id })} />
        </View>
        {ride.driver && <RiderDriverIdentity compact driver={ride.driver} token={token} vehicleLabel={vehicleLabel} />}
        <TripRouteAddresses compact ride={ride} numberOfLines={2} />
        {ride.scheduledAt && isAheadOfPickupTime(ride) && (
          <TripEtaInfo compact variant="scheduled" scheduledAt={ride.scheduledAt} />
        )}
        <View style={[styles.row, styles.footer]}>
          <Pressable role="button" aria-label="Xem chuyến" hitSlop={8} onPress={openRide}>
            <Text style={styles.open}>Xem chuyến ›</Text>
          </Pressable>
          <Text style={styles.price}>{formatCurrency(rideCustomerPaysTotal(ride))}</Text>
        </View>
      </Pressable>
    </View>
  );
}

/**
 * `vehicle` takes the width that the details button leaves, so a long name is cut off instead of
 * pushing the button out. `footer` is laid over `row` and may wrap, which moves the price to a
 * second line if both do not fit.
 */
const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.lg },
  pressed: { opacity: 0.82 },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: SPACING.md },
  vehicle: { ...APP_TEXT.heading, flex: 1 },
  footer: { flexWrap: 'wrap', paddingTop: SPACING.md, borderTopWidth: 1, borderTopColor: APP_UI.border },
  open: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium, color: APP_UI.link },
  price: APP_TEXT.heading,
});
