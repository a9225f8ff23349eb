import { type ReactNode, useEffect, useLayoutEffect } from 'react';
import { ActivityIndicator, StyleSheet, Text } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import type { UserRole } from '@/core/config/appVariant';
import { blockPermissionIntroduction } from '@/core/permissions/introductionBlockers';
import { onHardwareBack } from '@/platform/hardwareBack';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { UpdateCard } from './UpdateCard';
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

function Cover({ children }: { children: ReactNode }) {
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
});
