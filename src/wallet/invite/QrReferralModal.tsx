import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { useAuthStore } from '@/core/session/authStore';
import { AppIcon } from '@/ui/controls/AppIcon';
import { AppModal } from '@/ui/controls/AppModal';
import { DimLayer } from '@/ui/controls/DimLayer';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { HeaderTitleRow } from '@/ui/headers/HeaderTitleRow';
import { PRESSED } from '@/ui/theme/appTheme';
import { SCREEN_HEADER_CONTROL_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { ReferralQrCard } from './ReferralQrCard';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** The QR code that invites others with the code of the signed-in account. */
export function QrReferralModal({ visible, onClose }: Props) {
  const profile = useAuthStore((state) => state.profile);
  const accountKey = profile && `${profile.role}:${profile.id}`;
  return (
    <AppModal transparent visible={visible} animationType="fade" aria-label="Mã GT zuvo" onRequestClose={onClose}>
      <View style={styles.screen}>
        <ModalSurface maxWidth={360} style={styles.card}>
          <HeaderTitleRow title="Mã GT zuvo" titleColor={COLORS.text} right={<CloseButton onPress={onClose} />} />
          <ScrollView bounces={false} contentContainerStyle={styles.body}>
            {profile && accountKey && (
              <ReferralQrCard
                key={accountKey}
                accountKey={accountKey}
                referralCode={profile.referralCode ?? null}
                role={profile.role}
              />
            )}
          </ScrollView>
        </ModalSurface>
        <DimLayer label={CLOSE} onPress={onClose} />
      </View>
    </AppModal>
  );
}

const CLOSE = 'Đóng mã QR giới thiệu';

const CloseButton = ({ onPress }: { onPress: () => void }) => (
  <Pressable
    role="button"
    aria-label={CLOSE}
    onPress={onPress}
    style={({ pressed }) => [styles.close, pressed && PRESSED]}
  >
    <AppIcon name="close" size={22} color={COLORS.text} />
  </Pressable>
);

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', padding: SPACING.lg },
  card: { backgroundColor: COLORS.background },
  close: SCREEN_HEADER_CONTROL_STYLE,
  body: { padding: SPACING.lg, paddingTop: SPACING.sm },
});
