/*
 * Draws one button for each prepared way into the location picker, plus one that leads to the
 * booking screen while a ride is active. The ways are plain data, so adding an entry to the list
 * is enough to get another button.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { StyleSheet, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { useRideStore } from '@/rides/store/rideStore';
import { Button } from '@/ui/controls/Button';
import { SPACING } from '@/ui/theme/tokens';

/**
 * The title doubles as the React key and must stay unique. The first entry starts at the drop-off
 * without a preset, while the others start at the pickup and name one.
 */
const WAYS_IN: [title: string, params: RiderRoutes['RiderLocationPicker']][] = [
  ['Bạn muốn đi đâu?', { source: 'home', activeField: 'dropoff' }],
  ['Xe máy', { source: 'home', activeField: 'pickup', bookingPreset: 'bike' }],
  ['Ô tô', { source: 'home', activeField: 'pickup', bookingPreset: 'car' }],
  ['Đặt trước', { source: 'home', activeField: 'pickup', bookingPreset: 'scheduled' }],
];

/** In local builds, until the rider's home exists: its ways into the location picker. */
export function TrialBookingButtons() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  // Reducing the ride to a boolean spares a render on each update of the ride itself.
  const isRiding = useRideStore((state) => state.activeRide !== null);
  return (
    <View style={styles.waysIn}>
      {WAYS_IN.map(([title, params]) => (
        <Button
          key={title}
          variant="neutral"
          title={title}
          onPress={() => navigation.navigate('RiderLocationPicker', params)}
        />
      ))}
      {isRiding && <Button title="Chuyến đang đi" onPress={() => navigation.navigate('RiderBooking')} />}
    </View>
  );
}

/**
 * Wrapping lets the row of buttons continue on a new line on narrow screens.
 */
const styles = StyleSheet.create({
  waysIn: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: SPACING.sm },
});
