import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useTimePassed } from '@/core/screen/useTimePassed';
import type { Ride } from '@/rides/record/ride';
import { isRiderPaymentReady } from '@/rides/record/rideStatus';
import { rideDue } from '@/rides/tripSheet/ridePaymentMethodLabel';
import { APP_SURFACE, APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import { rideCardStatus } from '../home/rideCardStatus';

const TAP_UNDER_WAY_MS = 600;

/** How the rider's next ride stands, and the way to it. */
export function NextRideBar({ ride, onPress }: { ride: Ride; onPress: () => void }) {
  const isMeant = useTimePassed(TAP_UNDER_WAY_MS); // it may come up where the rider is about to press something else
  return (
    <Pressable
      role="button"
      disabled={!isMeant}
      onPress={onPress}
      style={({ pressed }) => [styles.bar, pressed && PRESSED]}
    >
      <View style={styles.heading}>
        <Text style={APP_TEXT.muted}>Chuyến tiếp theo</Text>
        <Text style={styles.open}>Xem chuyến ›</Text>
      </View>
      <Text style={APP_TEXT.heading}>{nextRideStatus(ride)}</Text>
    </Pressable>
  );
}

/** With what is to be paid now: the page above names the total of another ride. */
const nextRideStatus = (ride: Ride): string =>
  [rideCardStatus(ride), ...(isRiderPaymentReady(ride) ? rideDue(ride) : [])].join(' · ');

const styles = StyleSheet.create({
  bar: {
    ...APP_SURFACE.card,
    marginHorizontal: SPACING.lg,
    marginVertical: SPACING.sm,
    paddingHorizontal: SPACING.lg,
    paddingVertical: SPACING.sm,
    backgroundColor: APP_UI.blueSoft,
  },
  heading: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.md },
  open: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium, color: APP_UI.link },
});
