import { memo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { StatusBadge } from '@/rides/display/StatusBadge';
import { TRIP_ADDRESS_TEXT } from '@/rides/display/TripAddressText';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import type { Ride } from '@/rides/record/ride';
import { formatRideCode } from '@/rides/record/rideCode';
import { rideActivityDateCaption } from '@/rides/schedule/rideStatusTexts';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { rideCardStatus, spokenRideCard } from './rideCardTexts';

interface Props {
  ride: Ride;
  role: UserRole;
  onPress: (ride: Ride) => void;
}

/**
 * One ride, or one offer, in the driver's history. With `memo`, a long list draws it again only if the ride changes.
 */
export const RideHistoryCard = memo(function RideHistoryCard({ ride, role, onPress }: Props) {
  const code = formatRideCode(ride.id);
  return (
    <Pressable
      role="button"
      aria-label={`Xem chi tiết chuyến ${code}`}
      aria-valuetext={spokenRideCard(ride, role)}
      onPress={() => onPress(ride)}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <View style={styles.head}>
        <Text style={styles.code}>{code}</Text>
        <StatusBadge status={ride.status} label={rideCardStatus(ride, role)} />
      </View>
      <View style={styles.route}>
        {ride.dropoffAddress ? (
          <TripRouteAddresses destinationsOnly ride={ride} showIcons={false} numberOfLines={2} style={styles.places} />
        ) : (
          <Text style={[APP_TEXT.body, TRIP_ADDRESS_TEXT, styles.places]}>Điểm đến chưa xác định</Text>
        )}
        <AppIcon name="chevron-forward" size={18} color={APP_UI.muted} />
      </View>
      <Text style={APP_TEXT.muted}>{rideActivityDateCaption(ride)}</Text>
    </Pressable>
  );
});

const styles = StyleSheet.create({
  card: {
    ...APP_SURFACE.card,
    gap: SPACING.sm,
    marginBottom: SPACING.sm, // no gap in the list: it would also open around the rows that are not drawn
    padding: SPACING.md,
  },
  pressed: { backgroundColor: APP_UI.blueSoft },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  code: { ...APP_TEXT.muted, flexGrow: 1 },
  route: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  places: { flex: 1 },
});
