import { type ReactNode, startTransition, useCallback, useEffect, useState } from 'react';
import { Dimensions, StyleSheet, View } from 'react-native';
import { initialWindowMetrics, type Metrics, SafeAreaProvider } from 'react-native-safe-area-context';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { startActionConnectionMonitor } from '@/core/network/connectionMonitor';
import { afterStartup, deferAppAlertsDuringStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { useAuthStore } from '@/core/session/authStore';
import { keepHeadingsBold } from '@/platform/fontWeights';
import { useKeyboardHeight } from '@/platform/keyboard';
import { refusingTouches } from '@/platform/pressPause';
import { hideSplash, holdSplash } from '@/platform/splash';
import { pushStatusBar } from '@/platform/statusBar';
import { ErrorBoundary, GuardedHosts } from '@/ui/controls/ErrorBoundary';
import { FailedPage } from '@/ui/controls/FailedPage';
import { RootNavigator } from './navigation/RootNavigator';
import { registerFeatures } from './registerFeatures';
import type { StillReady } from './startup/firstScreenWatch';
import { registerPush } from './startup/registerPush';
import { liftSplash, SplashLayer } from './startup/SplashLayer';
import { restoreLastRun, runStartupTasks } from './startup/startupTasks';
import { useAppLifecycle } from './startup/useAppLifecycle';
import { heedRefusedSessions } from './startup/useSessionGuard';

// This file is loaded by the entry alone, and these come before the first draw.
registerFeatures();
heedRefusedSessions();
const releaseAlerts = deferAppAlertsDuringStartup();
let isRestored = false;
const restoring = restoreLastRun().then(() => {
  isRestored = true;
});
keepHeadingsBold();
void holdSplash();

void afterStartup().then(runStartupTasks);

let splashHidden: Promise<void> | undefined;

/** The root of both apps. Its own picture takes over from the phone's splash until the first screen stands. */
export function App() {
  const [restored, setRestored] = useState(isRestored);

  useEffect(() => {
    accessDiag('AD01', 'app_start');
    void restoring.then(() => setRestored(true));
  }, []);
  useEffect(startActionConnectionMonitor, []);
  useEffect(() => pushStatusBar('dark'), []);
  useAppLifecycle();

  return (
    <View {...refusingTouches} style={styles.window}>
      {restored && (
        <SafeAreaProvider initialMetrics={WINDOW}>
          <AboveKeyboard>
            <Content />
          </AboveKeyboard>
        </SafeAreaProvider>
      )}
      <SplashLayer />
    </View>
  );
}

/** The screens, and once the first one can be seen, what accompanies them. */
function Content() {
  const [startupComplete, setStartupComplete] = useState(false);
  usePushRegistration(startupComplete);

  const onFirstScreenReady = useCallback(async (stillReady: StillReady) => {
    splashHidden ??= uncover();
    await splashHidden;
    if (!stillReady()) return;
    liftSplash();
    // After the frame that shows it. The first screen answers the finger meanwhile.
    requestAnimationFrame(() => startTransition(() => setStartupComplete(true)));
  }, []);

  useEffect(() => {
    if (!startupComplete) return;
    const frame = requestAnimationFrame(releaseAlerts);
    return () => cancelAnimationFrame(frame);
  }, [startupComplete]);

  return (
    <>
      <ErrorBoundary fallback={(retry) => <FailedApp onRetry={retry} onDrawn={onFirstScreenReady} />}>
        <RootNavigator startupComplete={startupComplete} onFirstScreenReady={onFirstScreenReady} />
      </ErrorBoundary>
      {startupComplete && (
        <GuardedHosts>
          <Companions />
        </GuardedHosts>
      )}
    </>
  );
}

function FailedApp({ onRetry, onDrawn }: { onRetry: () => void; onDrawn: (stillReady: StillReady) => void }) {
  useEffect(() => void onDrawn(() => true), [onDrawn]); // the splash must not stay over it
  return <FailedPage onRetry={onRetry} />;
}

/** From here on the app's own picture covers the window. */
async function uncover(): Promise<void> {
  accessDiag('AD01', 'splash_ready');
  await hideSplash();
  accessDiag('AD01', 'splash_hidden');
}

function usePushRegistration(startupComplete: boolean) {
  const token = useAuthStore((state) => state.token);
  useEffect(() => {
    if (startupComplete && token) void registerPush();
  }, [startupComplete, token]);
}

const Companions = lazyScreen(async () => {
  await afterStartup();
  return (await import('./hosts/Companions')).Companions;
});

/** The apps draw edge to edge, and Android leaves the keyboard's room to them. */
function AboveKeyboard({ children }: { children: ReactNode }) {
  return <View style={[styles.window, { paddingBottom: useKeyboardHeight() }]}>{children}</View>;
}

/** Known from the start, so that nothing is drawn twice. */
const WINDOW: Metrics = initialWindowMetrics ?? {
  frame: { x: 0, y: 0, ...Dimensions.get('window') },
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
};

const styles = StyleSheet.create({ window: { flex: 1 } });
