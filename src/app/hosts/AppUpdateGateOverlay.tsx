import { useEffect, useLayoutEffect, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { storeTargets } from '@/core/config/appUpdateRules';
import type { UserRole } from '@/core/config/appVariant';
import { blockPermissionIntroduction } from '@/core/permissions/introductionBlockers';
import { showAlert } from '@/platform/alert';
import { onHardwareBack } from '@/platform/hardwareBack';
import { openUrl } from '@/platform/links';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { BrandLogo } from '@/ui/headers/BrandLogo';
import { BRAND_LOGO_SIZE } from '@/ui/headers/brand';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SHADOW } from '@/ui/theme/tokens';
import { useUpdateCheck } from './useUpdateCheck';

interface AppUpdateGateOverlayProps {
  /** A rider or a driver is signed in. */
  authenticated: boolean;
  role: UserRole;
  /** While the app starts: whether the card is on screen. */
  onRequiredLayout?: (drawn: boolean) => void;
}

/** Covers the app while the server is asked for the oldest build it still serves, and for good over an older one. */
export function AppUpdateGateOverlay({ authenticated, role, onRequiredLayout }: AppUpdateGateOverlayProps) {
  const gate = useUpdateCheck(authenticated, role);
  if (gate === 'inactive' || gate === 'clear') return null;
  return <Cover>{gate === 'checking' ? <Checking /> : <UpdateCard onDrawn={onRequiredLayout} />}</Cover>;
}

function Cover({ children }: { children: React.ReactNode }) {
  useLayoutEffect(blockPermissionIntroduction, []);
  useEffect(() => onHardwareBack(() => true), []);

  return (
    <SafeAreaView aria-modal accessibilityViewIsModal style={styles.cover}>
      {children}
    </SafeAreaView>
  );
}

function Checking() {
  return (
    <>
      <ActivityIndicator size="large" color={COLORS.primary} />
      <Text style={styles.checking}>Đang kiểm tra phiên bản…</Text>
    </>
  );
}

function UpdateCard({ onDrawn }: { onDrawn?: (drawn: boolean) => void }) {
  const [opening, setOpening] = useState(false);
  useEffect(() => () => onDrawn?.(false), [onDrawn]);

  const update = async () => {
    setOpening(true);
    await openStore();
    setOpening(false);
  };

  return (
    <ModalSurface maxWidth={380} style={styles.card}>
      <ScrollView
        bounces={false}
        overScrollMode="never"
        contentContainerStyle={styles.content}
        onLayout={({ nativeEvent: { layout } }) => onDrawn?.(layout.width > 0 && layout.height > 0)}
      >
        <BrandLogo size={BRAND_LOGO_SIZE.modal} />
        <Text role="heading" style={styles.title}>
          Đã có phiên bản mới
        </Text>
        <Text style={styles.text}>Vui lòng cập nhật zuvo để tiếp tục sử dụng các chức năng mới và ổn định hơn.</Text>
        <Button
          modern
          icon="open-outline"
          title={opening ? 'Đang mở cửa hàng…' : 'Cập nhật ngay'}
          loading={opening}
          onPress={update}
          style={styles.button}
        />
      </ScrollView>
    </ModalSurface>
  );
}

async function openStore(): Promise<void> {
  const store = storeTargets();
  if (!store) return;
  try {
    await openUrl(store.primary).catch(() => openUrl(store.fallback));
  } catch {
    showAlert('Không mở được cửa hàng ứng dụng', 'Vui lòng mở App Store hoặc Google Play và tìm zuvo để cập nhật.');
  }
}

const styles = StyleSheet.create({
  cover: {
    ...StyleSheet.absoluteFill,
    zIndex: 10_000,
    elevation: 10_000,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 24,
    backgroundColor: COLORS.pageBackground,
  },
  checking: { ...APP_TEXT.body, marginTop: 16 },
  card: { ...APP_SURFACE.card, ...SHADOW.card },
  content: { alignItems: 'center', padding: 24, gap: 12 },
  title: { ...ACCOUNT_TYPOGRAPHY.title, fontSize: 18, color: COLORS.text, textAlign: 'center' },
  text: { ...APP_TEXT.body, textAlign: 'center' },
  button: { alignSelf: 'stretch', marginTop: 8 },
});
