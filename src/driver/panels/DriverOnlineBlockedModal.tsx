import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { ACCOUNT_SUPPORT_EMAIL } from '@/legal/operatorProfile';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { OnlineBlock } from './onlineBlocks';

interface Props extends OnlineBlock {
  visible: boolean;
  onClose: () => void;
  /** Opens what lifts the block; without it there is only the way back. */
  onOpen?: () => void;
}

const TEXTS = {
  profile: { title: 'Bổ sung hồ sơ', open: 'Bổ sung hồ sơ' },
  wallet: { title: 'Cần nạp tiền vào ví', open: 'Nạp ví' },
};

/** Tells a driver what keeps them offline, and leads to the screen that changes it. */
export function DriverOnlineBlockedModal({ visible, kind, reason, onClose, onOpen }: Props) {
  const { title, open } = TEXTS[kind];
  return (
    <AppModal transparent visible={visible} animationType="fade" aria-label={title} onRequestClose={onClose}>
      <View style={styles.screen}>
        <Pressable role="button" aria-label="Đóng" tabIndex={-1} onPress={onClose} style={styles.backdrop} />
        <ModalSurface maxWidth={420} aria-modal style={styles.card}>
          <ScrollView bounces={false} style={styles.scroll} contentContainerStyle={styles.body}>
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
            <Text style={styles.reason}>{reason}</Text>
            {kind === 'profile' && (
              <Text selectable style={styles.support}>
                Hỗ trợ: {ACCOUNT_SUPPORT_EMAIL}
              </Text>
            )}
          </ScrollView>
          <View style={styles.buttons}>
            <Button title="Để sau" variant="neutral" onPress={onClose} style={styles.button} />
            {onOpen && <Button title={open} onPress={onOpen} style={styles.button} />}
          </View>
        </ModalSurface>
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', padding: SPACING.lg },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.45)' },
  card: { maxHeight: '85%', backgroundColor: COLORS.background },
  scroll: { flexShrink: 1, flexGrow: 0 },
  body: { gap: SPACING.md, padding: SPACING.lg },
  title: { ...APP_TEXT.heading, textAlign: 'center' },
  reason: { ...APP_TEXT.body, textAlign: 'center' },
  support: { ...APP_TEXT.muted, textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: SPACING.md, padding: SPACING.lg, paddingTop: 0 },
  button: { flex: 1 },
});
