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
import { hideSplashLayer, SplashLayer } from './startup/SplashLayer';
import { restoreLastRun, runStartupTasks } from './startup/startupTasks';
import { useAppLifecycle } from './startup/useAppLifecycle';
import { signOutRefusedSessions } from './startup/useSessionGuard';

// Only the entry imports this file. The following calls must run before anything is drawn.
registerFeatures();
signOutRefusedSessions();
const releaseAlerts = deferAppAlertsDuringStartup();
let isRestored = false;
const restoring = restoreLastRun().then(() => {
  isRestored = true;
});
keepHeadingsBold();
void holdSplash();
pushStatusBar('dark'); // until a page asks for something else

void afterStartup().then(runStartupTasks);

let splashHidden: Promise<void> | undefined;

/** The root of both apps. The splash layer replaces the phone's splash until the first screen is ready. */
export function App() {
  const [restored, setRestored] = useState(isRestored);

  useEffect(() => {
    accessDiag('AD01', 'app_start');
    void restoring.then(() => setRestored(true));
  }, []);
  useEffect(startActionConnectionMonitor, []);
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

/** The screens. Once the first one is visible, `Companions` are added. */
function Content() {
  const [startupComplete, setStartupComplete] = useState(false);
  usePushRegistration(startupComplete);

  const onFirstScreenReady = useCallback(async (stillReady: StillReady) => {
    splashHidden ??= hidePhoneSplash();
    await splashHidden;
    if (!stillReady()) return;
    hideSplashLayer();
    // Runs after the frame that shows the first screen, as a transition, so that the screen can already be used.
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
  useEffect(() => void onDrawn(() => true), [onDrawn]); // Otherwise the splash would stay above the page.
  return <FailedPage onRetry={onRetry} />;
}

/** Hides the phone's splash. From here on, the app's own splash layer covers the window. */
async function hidePhoneSplash(): Promise<void> {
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

/** The apps draw edge to edge, so Android does not make room for the keyboard. */
function AboveKeyboard({ children }: { children: ReactNode }) {
  return <View style={[styles.window, { paddingBottom: useKeyboardHeight() }]}>{children}</View>;
}

/** Known before the first render, so that nothing is rendered twice. */
const WINDOW: Metrics = initialWindowMetrics ?? {
  frame: { x: 0, y: 0, ...Dimensions.get('window') },
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
};

const styles = StyleSheet.create({ window: { flex: 1 } });
