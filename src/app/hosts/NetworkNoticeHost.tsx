import { useContext, useEffect } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { onSocketLifecycle } from '@/core/api/socket';
import { accessMessageKind } from '@/core/diagnostics/accessClassifiers';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { installNetworkAlertBridge } from '@/core/network/alertBridge';
import { type NetworkNotice, useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { useAppActive } from '@/core/screen/useAppActive';
import { onAppState } from '@/platform/appState';
import { AppModal } from '@/ui/controls/AppModal';
import { Button } from '@/ui/controls/Button';
import { ModalSurface } from '@/ui/controls/ModalSurface';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';

/** Tells of a lost connection, as long as the screen that met it is shown and the connection has not come back. */
export function NetworkNoticeHost() {
  const appActive = useAppActive();
  const startupComplete = useContext(StartupScreenLayout) === null;
  const notice = useNetworkNoticeStore((state) => state.notice);
  const shown = appActive && startupComplete ? notice : null;

  useEffect(installNetworkAlertBridge, []);
  useEffect(followConnectionAndScreen, []);
  useEffect(() => {
    if (shown) accessDiag('AD06', 'notice_visible', { messageKind: accessMessageKind(shown.message) });
  }, [shown]);

  return shown && <NoticeCard notice={shown} />;
}

function followConnectionAndScreen(): () => void {
  const { recover, invalidateScope } = useNetworkNoticeStore.getState();
  let routeKey = rootNavigationRef.getCurrentRoute()?.key;

  const stops = [
    onSocketLifecycle((kind) => {
      if (kind === 'connect' || kind === 'reconnect') recover();
    }),
    rootNavigationRef.addListener('state', () => {
      const key = rootNavigationRef.getCurrentRoute()?.key;
      if (key === routeKey) return;
      routeKey = key;
      invalidateScope();
    }),
    onAppState((state) => {
      if (state !== 'active') invalidateScope();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function NoticeCard({ notice }: { notice: NetworkNotice }) {
  const close = () => useNetworkNoticeStore.getState().dismiss(notice.id);

  return (
    <AppModal transparent animationType="fade" onRequestClose={close}>
      <View style={styles.shade}>
        <ModalSurface maxWidth={360} role="alertdialog" aria-label={notice.message} style={styles.card}>
          <ScrollView bounces={false} overScrollMode="never" contentContainerStyle={styles.content}>
            <Text style={styles.message}>{notice.message}</Text>
            {notice.buttons.map(({ text, style, onPress }) => (
              <Button
                key={text}
                modern
                title={text || 'Đóng'}
                variant={style === 'cancel' ? 'outline' : 'primary'}
                onPress={() => {
                  if (useNetworkNoticeStore.getState().notice !== notice) return; // the second of two quick taps
                  close();
                  onPress?.();
                }}
              />
            ))}
          </ScrollView>
        </ModalSurface>
      </View>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  shade: { flex: 1, justifyContent: 'center', padding: 24, backgroundColor: 'rgba(15, 23, 42, 0.45)' },
  card: { ...APP_SURFACE.card, overflow: 'hidden' },
  content: { padding: 20, gap: 12 },
  message: { ...APP_TEXT.body, textAlign: 'center', marginBottom: 4 },
});
