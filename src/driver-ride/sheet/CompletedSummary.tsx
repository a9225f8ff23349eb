import { useEffect } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { TripDetailsButton } from '@/rides/display/TripDetailsButton';
import type { Ride } from '@/rides/record/ride';
import { rideDriverNet } from '@/rides/record/ridePrices';
import { AppIcon } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { FONT_SIZE, SPACING } from '@/ui/theme/tokens';
import { finishCompletedRide } from '../screen/leaveRide';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { openTripDetails } from '../screen/openTripDetails';

const TITLE = 'Chuyến đi hoàn tất';

/** What the driver has earned with the ride. It stays until they have seen it. */
export function CompletedSummary({ opened, ride }: { opened: OpenedRide; ride: Ride }) {
  const isOpen = useOpenedRideState(opened, ({ payment, exit }) => payment === 'done' && exit === null);
  useEffect(() => {
    if (isOpen) opened.navigation.setParams({ showsEarnings: true });
  }, [isOpen, opened]);
  const finish = () => {
    if (opened.isCurrentRideRoute() && !opened.get().exit) finishCompletedRide(opened);
  };

  return (
    <AppModal transparent visible={isOpen} animationType="fade" aria-label={TITLE} onRequestClose={finish}>
      <View style={styles.screen}>
        <ModalSurface maxWidth={380} aria-modal style={styles.card}>
          <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
            <View style={styles.heading}>
              <Text role="heading" style={styles.title}>
                {TITLE}
              </Text>
              <TripDetailsButton onPress={() => openTripDetails(opened)} />
            </View>
            <AppIcon name="checkmark-circle" size={64} color={APP_UI.green} style={styles.mark} />
            <Text style={styles.caption}>Tài xế nhận</Text>
            <Text style={styles.amount}>{formatCurrency(rideDriverNet(ride) ?? Number.NaN)}</Text>
          </ScrollView>
          <Button modern title="Xong" onPress={finish} style={styles.button} />
        </ModalSurface>
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', backgroundColor: 'rgba(0,0,0,0.45)' },
  card: { backgroundColor: APP_UI.white },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { padding: SPACING.lg, paddingBottom: 0 },
  heading: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { ...APP_TEXT.heading, flex: 1, fontSize: 18, lineHeight: 26 },
  mark: { alignSelf: 'center', marginVertical: SPACING.md },
  caption: { ...APP_TEXT.body, textAlign: 'center', color: APP_UI.muted },
  amount: { ...APP_TEXT.amount, fontSize: FONT_SIZE.hero + 4, lineHeight: 42, textAlign: 'center' },
  button: { margin: SPACING.lg },
});
