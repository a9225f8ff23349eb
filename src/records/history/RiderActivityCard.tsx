/*
 * Draws one ride of the rider as a pressable card: a line with vehicle, code and status, then the
 * places of the journey, then date, price and a hint that there are details. The status of the
 * ride decides most of the look: a cancelled ride gets grey pins, a muted price and, if there is
 * one, the reason. Texts come from helpers that are given the ride, so the card keeps no state of
 * its own.
 */
import { memo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { withWholeNames } from '@/core/text/lineBreaks';
import type { Ride } from '@/rides/record/ride';
import { cancelReasonLabel } from '@/rides/record/rideCancellation';
import { formatRideCode } from '@/rides/record/rideCode';
import { rideCustomerPaysTotal } from '@/rides/record/ridePrices';
import { intermediateAddress } from '@/rides/record/rideStops';
import { rideActivityDateCaption } from '@/rides/schedule/rideStatusTexts';
import { AppIcon } from '@/ui/controls/AppIcon';
import { RiderGlyph } from '@/ui/rider/RiderGlyph';
import { RIDER_PAGE } from '@/ui/rider/riderPage';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { FONT_SIZE, FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { UNKNOWN_PLACE } from '../details/tripDetailsRows';
import { rideCardStatus, spokenRideCard } from './rideCardTexts';

interface Props {
  ride: Ride;
  /**
   * Gets the ride as an argument, so that a list can pass the same function to all its cards.
   * `memo` compares this prop too: a function made anew at each drawing of the list would draw all
   * cards again.
   */
  onPress: (ride: Ride) => void;
}

/** One ride in the rider's history. With `memo`, a long list draws it again only if the ride changes. */
export const RiderActivityCard = memo(function RiderActivityCard({ ride, onPress }: Props) {
  const isCancelled = ride.status === 'CANCELLED';
  // Any type with "BIKE" in it counts, in upper or lower case. Every other type gets the car.
  const isBike = ride.vehicleType.toUpperCase().includes('BIKE');
  // Serves both as the visible code and in the label for screen readers. The label stays short,
  // and `aria-valuetext` carries what tells the rides apart.
  const code = formatRideCode(ride.id);
  return (
    <Pressable
      role="button"
      aria-label={`Xem chi tiết chuyến ${code}`}
      aria-valuetext={spokenRideCard(ride, 'rider')}
      onPress={() => onPress(ride)}
      style={({ pressed }) => [styles.card, pressed && PRESSED]}
    >
      <View style={styles.line}>
        <RiderGlyph name={isBike ? 'bike' : 'car'} size={20} color={RIDER_PAGE.blue} />
        <Text style={styles.code}>{code}</Text>
        <StatusChip ride={ride} />
      </View>
      <View style={styles.journey}>
        <Journey ride={ride} isCancelled={isCancelled} />
        <AppIcon name="chevron-forward" size={18} color={RIDER_PAGE.muted} />
      </View>
      <View style={[styles.line, styles.foot]}>
        <View style={styles.sums}>
          <Text style={APP_TEXT.muted}>{rideActivityDateCaption(ride)}</Text>
          <Text style={[APP_TEXT.heading, isCancelled && styles.muted]}>
            {formatCurrency(rideCustomerPaysTotal(ride))}
          </Text>
        </View>
        <View style={styles.details}>
          <Text style={styles.detailsText}>Chi tiết</Text>
          <AppIcon name="chevron-forward" size={14} color={RIDER_PAGE.blue} />
        </View>
      </View>
    </Pressable>
  );
});

function StatusChip({ ride }: { ride: Ride }) {
  // Only cancelled and completed rides have colours of their own. The cast merely satisfies the
  // type check: any other status finds nothing in the table and falls back to `OPEN_CHIP`.
  const { color, backgroundColor } = CHIP_COLORS[ride.status as keyof typeof CHIP_COLORS] ?? OPEN_CHIP;
  return <Text style={[styles.chip, { color, backgroundColor }]}>● {rideCardStatus(ride, 'rider')}</Text>;
}

const CHIP_COLORS = {
  CANCELLED: { backgroundColor: '#FFDAD7', color: '#C72625' },
  COMPLETED: { backgroundColor: '#9AF5CD', color: '#006D50' },
};
const OPEN_CHIP = { backgroundColor: '#E2EBFF', color: '#0054D8' };

function Journey({ ride, isCancelled }: { ride: Ride; isCancelled: boolean }) {
  // Falsy if the ride has no stop on the way; the journey then has two places instead of three.
  const stop = intermediateAddress(ride);
  // The order is the order of travel, and the code below relies on it: index 0 is the pickup and
  // the last index the drop-off. With a stop the indexes are 0, 1 and 2, without one 0 and 1. A
  // missing address keeps its row and shows `UNKNOWN_PLACE`, so the others do not move up.
  const places = [ride.pickupAddress, ...(stop ? [stop] : []), ride.dropoffAddress];
  // A reason is looked up only for a cancelled ride. Without a label for it, no line is drawn
  // below the places.
  const reason = isCancelled && cancelReasonLabel(ride.cancelReason);
  return (
    <View style={styles.places}>
      {places.map((address, index) => {
        const isPickup = index === 0;
        // The last place has no line below its pin and no space under its address, as nothing
        // follows it.
        const isLast = index === places.length - 1;
        // Cancellation comes first and makes all pins grey. Otherwise only the pickup is blue; a
        // stop on the way looks like the destination.
        const pin = isCancelled ? PINS.cancelled : isPickup ? PINS.pickup : PINS.destination;
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a ride may end where it began
          <View key={index} style={styles.place}>
            <View style={styles.track}>
              <View style={[styles.pin, pin]} />
              {!isLast && <View style={styles.way} />}
            </View>
            <Text style={[isPickup ? APP_TEXT.muted : styles.destination, styles.address, !isLast && styles.apart]}>
              {withWholeNames(address) || UNKNOWN_PLACE}
            </Text>
          </View>
        );
      })}
      {reason && <Text style={[APP_TEXT.muted, styles.reason]}>{reason}</Text>}
    </View>
  );
}

const PINS = {
  pickup: { backgroundColor: '#3C7BFF', borderColor: '#DCE7FF' },
  destination: { backgroundColor: '#F55E5E', borderColor: '#FFE0DC' },
  cancelled: { backgroundColor: '#8B95A9', borderColor: '#E1E5EF' },
};
/**
 * The width of the pin and of its track. Half of it, 8, makes the pin round, and the reason is
 * indented by it plus the gap of the row, so that it starts exactly below the addresses. Change it
 * here and all three follow.
 */
const PIN = 16;

const styles = StyleSheet.create({
  card: {
    ...APP_SURFACE.card,
    gap: SPACING.md,
    marginBottom: SPACING.md, // no gap in the list: it would also open around the rows that are not drawn
    padding: SPACING.lg,
    borderRadius: 20,
  },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  code: { ...APP_TEXT.body, flexGrow: 1, fontWeight: FONT_WEIGHT.medium },
  chip: {
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: RADIUS.pill,
    overflow: 'hidden',
    fontSize: FONT_SIZE.caption,
    lineHeight: 18,
    fontWeight: FONT_WEIGHT.medium,
  },
  journey: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  places: { flex: 1 },
  place: { flexDirection: 'row', gap: SPACING.sm },
  track: { width: PIN, alignItems: 'center' },
  pin: { width: PIN, height: PIN, marginTop: 2, borderRadius: PIN / 2, borderWidth: 4 },
  way: { flex: 1, width: 1, backgroundColor: '#DCE5F4' },
  address: { flex: 1 },
  apart: { paddingBottom: SPACING.sm },
  destination: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium, lineHeight: 20 },
  reason: { marginTop: SPACING.sm, marginLeft: PIN + SPACING.sm },
  foot: { paddingTop: SPACING.md, borderTopWidth: 1, borderTopColor: RIDER_PAGE.border },
  sums: { flexGrow: 1, flexShrink: 1 },
  muted: { color: RIDER_PAGE.muted },
  details: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    paddingLeft: 10,
    paddingRight: 6,
    paddingVertical: SPACING.xs,
    borderRadius: RADIUS.pill,
    backgroundColor: '#E2EBFF',
  },
  detailsText: { ...APP_TEXT.muted, fontWeight: FONT_WEIGHT.medium, color: RIDER_PAGE.blue },
});
