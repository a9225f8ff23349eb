import { useEffect } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useLatest } from '@/platform/useLatest';
import { AppIcon } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

const TITLE = 'Khách chưa đến?';
const SHOWN_FOR_MS = 15_000;

interface Props {
  visible: boolean;
  /** The driver goes on waiting. Also after 15 seconds without an answer. */
  onWait: () => void;
  onCancelRide: () => void;
}

/** Offers a driver whose customer does not come to cancel the ride free of charge. */
export function WaitingCustomerPopup({ visible, onWait, onCancelRide }: Props) {
  const wait = useLatest(onWait);
  useEffect(() => {
    if (!visible) return;
    const timer = setTimeout(() => wait.current(), SHOWN_FOR_MS);
    return () => clearTimeout(timer);
  }, [visible, wait]);

  return (
    <AppModal transparent visible={visible} animationType="fade" aria-label={TITLE} onRequestClose={onWait}>
      <View style={styles.screen}>
        <Pressable role="button" aria-label="Đóng" tabIndex={-1} onPress={onWait} style={styles.backdrop} />
        <ModalSurface maxWidth={380} aria-modal style={styles.card}>
          <ScrollView bounces={false} style={styles.scroll} contentContainerStyle={styles.body}>
            <View style={APP_SURFACE.iconTile}>
              <AppIcon name="time-outline" size={22} color={APP_UI.blue} />
            </View>
            <Text role="heading" style={styles.title}>
              {TITLE}
            </Text>
            <Text style={styles.message}>Đã chờ đủ 20 phút. Có thể huỷ miễn phí.</Text>
          </ScrollView>
          <View style={styles.buttons}>
            <Button title="Tiếp tục đợi" variant="neutral" onPress={onWait} style={styles.button} />
            <Button title="Huỷ chuyến" variant="danger" onPress={onCancelRide} style={styles.button} />
          </View>
        </ModalSurface>
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', padding: SPACING.lg },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.45)' },
  card: { backgroundColor: APP_UI.white },
  scroll: { flexShrink: 1, flexGrow: 0 },
  body: { alignItems: 'center', gap: SPACING.sm, padding: SPACING.lg },
  title: { ...APP_TEXT.heading, textAlign: 'center' },
  message: { ...APP_TEXT.body, textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: SPACING.md, padding: SPACING.lg, paddingTop: 0 },
  button: { flex: 1 },
});
