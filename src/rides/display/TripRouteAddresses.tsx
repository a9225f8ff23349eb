/*
 * Lists the places of a ride in the order of travel. placesOf turns the addresses into rows, and
 * the component gives each row its marker and text. A stop on the way turns the single destination
 * into two numbered ones.
 */
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { COLORS } from '@/ui/theme/tokens';
import type { Ride } from '../record/ride';
import { destinationNumber, intermediateAddress } from '../record/rideStops';
import { DESTINATION_PIN_COLOR, LocationPin } from './LocationPin';
import { TripAddressText } from './TripAddressText';

interface Props {
  ride: Pick<Ride, 'pickupAddress' | 'intermediateDestinationAddress' | 'dropoffAddress'>;
  style?: StyleProp<ViewStyle>;
  addressStyle?: StyleProp<TextStyle>;
  /**
   * Leaves out the pickup row; the numbers of the destinations stay the same.
   */
  destinationsOnly?: boolean;
  showIcons?: boolean;
  numberOfLines?: number;
  /** Small rings in place of the pins. */
  compact?: boolean;
}

/** The places of a ride, one row each. */
export function TripRouteAddresses({
  ride,
  style,
  addressStyle,
  destinationsOnly = false,
  showIcons = true,
  numberOfLines = 3,
  compact = false,
}: Props) {
  // The label is also the React key, so labels have to differ within one list, as those from
  // placesOf do.
  return (
    <View style={[styles.rows, style]}>
      {placesOf(ride, destinationsOnly).map(({ label, address, isPickup, number }) => (
        <View key={label} style={styles.row}>
          {showIcons && compact && <View style={[styles.ring, isPickup && styles.pickupRing]} />}
          {showIcons && !compact && (
            <LocationPin color={isPickup ? COLORS.primary : DESTINATION_PIN_COLOR} number={number} />
          )}
          <View style={styles.address}>
            <TripAddressText
              label={label}
              address={address}
              style={[styles.text, addressStyle]}
              numberOfLines={numberOfLines}
            />
          </View>
        </View>
      ))}
    </View>
  );
}

/**
 * A blank stop counts as none: '  ' gives a pickup and one destination, while 'Chợ' gives a pickup
 * and destinations 1 and 2.
 */
function placesOf(ride: Props['ride'], destinationsOnly: boolean) {
  const stop = intermediateAddress(ride);
  // A null number means a pin without a digit.
  const pickup = { label: 'Điểm đón', address: ride.pickupAddress, isPickup: true, number: null };
  const destinations = stop
    ? [
        {
          label: 'Điểm đến 1',
          address: stop,
          isPickup: false,
          number: destinationNumber(true, 'intermediateDestination'),
        },
        {
          label: 'Điểm đến 2',
          address: ride.dropoffAddress,
          isPickup: false,
          number: destinationNumber(true, 'dropoff'),
        },
      ]
    : [{ label: 'Điểm đến', address: ride.dropoffAddress, isPickup: false, number: null }];
  return destinationsOnly ? destinations : [pickup, ...destinations];
}

/**
 * The ring is 8 high and starts 5.5 down, so its centre lies at 9.5, half of the line height of 19
 * in TRIP_ADDRESS_TEXT. If that line height changes, the margin has to change too.
 */
const styles = StyleSheet.create({
  rows: { gap: 8 },
  row: { flexDirection: 'row', gap: 8 },
  ring: {
    width: 8,
    height: 8,
    marginTop: 5.5, // level with the first line
    borderRadius: 4,
    borderWidth: 2,
    borderColor: '#FF4B6E',
    backgroundColor: COLORS.background,
  },
  pickupRing: { borderColor: '#10B98D' },
  address: { flex: 1 },
  text: { color: COLORS.text },
});
