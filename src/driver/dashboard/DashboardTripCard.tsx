import { type NavigationProp, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';
import { type GestureResponderEvent, Pressable, StyleSheet, Text, View } from 'react-native';
import type { DriverRoutes } from '@/core/screen/routes';
import { shortLocation } from '@/core/text/format';
import { withoutLoneWord } from '@/core/text/lineBreaks';
import { useDriverRideEta } from '@/maps/routing/useRideRouteEta';
import { STATUS_META } from '@/rides/display/StatusBadge';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import { TripEtaInfo } from '@/rides/display/TripEtaInfo';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import { recordActiveRideMovement } from '@/rides/live/rideMovement';
import type { Ride } from '@/rides/record/ride';
import { activeRideMovementPlan } from '@/rides/record/rideRoutePlans';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { formatScheduledPickupLabel } from '@/rides/schedule/scheduleTexts';
import { isAheadOfPickupTime, tripSectionTitle } from '@/rides/schedule/tripTexts';
import { SectionTitle } from '@/ui/account/ContentSection';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import type { DispatchState } from '../dispatch/dispatchState';
import { useHome, useSeenLocation } from './home';

/** The ride on the home: the active one, else the one after it, else the next reservation. */
export function tripCardRide({
  activeRide,
  heldRelayRide,
  homeScheduledRides,
}: Pick<DispatchState, 'activeRide' | 'heldRelayRide' | 'homeScheduledRides'>): Ride | null {
  if (isDriverActiveStatus(activeRide?.status)) return activeRide;
  const isHeld = isDriverActiveStatus(heldRelayRide?.status) || heldRelayRide?.status === 'RESERVED';
  return isHeld ? heldRelayRide : (homeScheduledRides[0] ?? null);
}

interface Props {
  ride: Ride;
  isActive: boolean;
}

export function DashboardTripCard({ ride, isActive }: Props) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  useCountdownTick(isAheadOfPickupTime(ride));
  const openRide = (event: GestureResponderEvent) => {
    event.stopPropagation(); // the card around the button has the same handler
    navigation.navigate('DriverRideRequest', { rideId: ride.id });
  };
  const whoAndWhere = [ride.rider?.name, shortLocation(ride.pickupAddress)].filter(Boolean).join(' · ');

  return (
    <View style={styles.section}>
      <SectionTitle title={tripSectionTitle(ride)} />
      {/* The whole card can be tapped. Screen readers and keyboards use the buttons in it. */}
      <Pressable
        accessible={false}
        focusable={false}
        onPress={openRide}
        style={({ pressed }) => [styles.card, pressed && styles.pressed]}
      >
        <View style={styles.heading}>
          <Text style={styles.status}>{withoutLoneWord(statusText(ride))}</Text>
          <TripDetailsButton onPress={() => navigation.navigate('DriverTripDetails', { rideId: ride.id })} />
        </View>
        <Text numberOfLines={1} style={APP_TEXT.body}>
          {whoAndWhere || 'Chạm để xem chuyến'}
        </Text>
        <TripRouteAddresses destinationsOnly ride={ride} showIcons={false} numberOfLines={1} />
        {isActive && <MinutesLeft ride={ride} />}
        <Pressable role="button" aria-label="Xem chuyến" hitSlop={12} onPress={openRide} style={styles.open}>
          <Text style={styles.openText}>Xem chuyến ›</Text>
        </Pressable>
      </Pressable>
    </View>
  );
}

function statusText(ride: Ride): string {
  if (ride.scheduledAt && isAheadOfPickupTime(ride)) return formatScheduledPickupLabel(new Date(ride.scheduledAt));
  return STATUS_META[ride.status]?.label ?? 'Chuyến đang chạy';
}

function MinutesLeft({ ride }: { ride: Ride }) {
  const { etaMin, target } = useDashboardRide(ride);
  if (!etaMin || etaMin <= 0) return null;
  return (
    <TripEtaInfo compact variant="route" etaMin={etaMin} target={target === 'pickup' ? 'pickup' : 'destination'} />
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  card: { ...APP_SURFACE.card, gap: SPACING.sm, padding: SPACING.lg },
  pressed: { opacity: 0.82 },
  heading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: SPACING.md },
  status: { ...APP_TEXT.heading, flex: 1 },
  open: { alignSelf: 'flex-start' },
  openText: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium, color: APP_UI.link },
});

/** Minutes until the next point of the active ride. The remaining distance also goes to the phone's live activity. */
function useDashboardRide(ride: Ride) {
  const isFocused = useIsFocused();
  const driver = useSeenLocation();
  const isFollowed = useHome(({ gates }) => gates.locationActive && gates.isOnRide);
  const { etaMin, target, route } = useDriverRideEta(isFollowed && isFocused ? ride : null, driver);

  useEffect(() => {
    const { id: rideId, status } = ride;
    const isDriving = status === 'ACCEPTED' || status === 'ON_RIDE';
    if (!isFollowed || !isDriving || !driver || !route || route.isFallback) return;
    const plan = activeRideMovementPlan(ride);
    recordActiveRideMovement({ rideId, status, position: driver, remainingDistanceKm: route.distanceKm, ...plan });
  }, [ride, isFollowed, driver, route]);

  return { etaMin, target };
}
