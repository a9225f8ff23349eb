import { DefaultTheme, type LinkingOptions, NavigationContainer } from '@react-navigation/native';
import { memo, useCallback, useContext, useEffect, useRef } from 'react';
import { Dimensions, type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { AppUpdateEntryProvider } from '@/core/config/AppUpdateEntryProvider';
import { getLockedAppRole } from '@/core/config/appVariant';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { hooks } from '@/core/hooks';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { AppRoutes } from '@/core/screen/routes';
import { hasSize, StartupScreenLayout } from '@/core/screen/startupLayout';
import { useAuthStore } from '@/core/session/authStore';
import { GuardedHosts } from '@/ui/controls/ErrorBoundary';
import { UiContentProvider } from '@/ui/images/UiContentProvider';
import { PAGE_BACKGROUND } from '@/ui/theme/tokens';
import { AppUpdateGateOverlay } from '../hosts/AppUpdateGateOverlay';
import { NetworkNoticeHost } from '../hosts/NetworkNoticeHost';
import type { FirstScreenWatch, StillReady } from '../startup/firstScreenWatch';
import { useDeepLinks } from '../startup/useDeepLinks';
import { useFirstScreenReady } from '../startup/useFirstScreenReady';
import { usePendingVerifications } from '../startup/usePendingVerifications';
import { useSessionGuard } from '../startup/useSessionGuard';
import { stackOf } from './stacks';

interface RootNavigatorProps {
  startupComplete: boolean;
  /** Called when the first screen can be shown. `stillReady` tells whether that still holds. */
  onFirstScreenReady: (stillReady: StillReady) => void;
}

/** The stack for the user, and above it the notices that can cover every screen. */
export function RootNavigator({ startupComplete, onFirstScreenReady }: RootNavigatorProps) {
  const firstScreen = useFirstScreenReady(startupComplete, onFirstScreenReady);
  return (
    <StartupScreenLayout value={startupComplete ? null : firstScreen.report}>
      <Screens firstScreen={firstScreen} />
    </StartupScreenLayout>
  );
}

/** Memoized, so that the end of the start-up does not render it again. */
const Screens = memo(({ firstScreen }: { firstScreen: FirstScreenWatch }) => {
  const signedIn = useAuthStore((state) => state.token !== null);
  const role = useAuthStore((state) => state.role);
  const accountId = useAuthStore((state) => state.profile?.id);
  const verificationsLoaded = usePendingVerifications();
  const shownRoute = useRef('');
  useSessionGuard();
  useDeepLinks();
  useEffect(reportWindowChanges, []);

  const onRootLayout = useCallback(
    (event: LayoutChangeEvent) => {
      if (hasSize(event)) firstScreen.rootDrawn();
    },
    [firstScreen],
  );

  const onNavigationChanged = () => {
    const route = rootNavigationRef.getCurrentRoute();
    firstScreen.showsRoute(route ?? null);
    if (route && route.name !== shownRoute.current) {
      shownRoute.current = route.name;
      accessDiag('AD01', 'route_visible', { route: route.name });
    }
    hooks.openPendingNotification();
  };

  if (!signedIn && !verificationsLoaded) return null;
  return (
    <UiContentProvider role={getLockedAppRole()}>
      <AppUpdateEntryProvider account={signedIn ? `authenticated:${role}:${accountId ?? 'unknown'}` : 'anonymous'}>
        <View style={styles.window} onLayout={onRootLayout}>
          <NavigationContainer
            ref={rootNavigationRef}
            theme={NAVIGATION_THEME}
            documentTitle={NO_DOCUMENT_TITLE}
            linking={BROWSER_HISTORY}
            onReady={onNavigationChanged}
            onStateChange={onNavigationChanged}
          >
            <CurrentStack />
          </NavigationContainer>
          <GuardedHosts>
            <NetworkNoticeHost />
            <UpdateGate onCardDrawn={firstScreen.updateCardDrawn} />
          </GuardedHosts>
        </View>
      </AppUpdateEntryProvider>
    </UiContentProvider>
  );
});

function UpdateGate({ onCardDrawn }: { onCardDrawn: (drawn: boolean) => void }) {
  const signedIn = useAuthStore((state) => state.token !== null);
  const role = useAuthStore((state) => state.role);
  const isStarting = useContext(StartupScreenLayout) !== null;
  return (
    <AppUpdateGateOverlay
      authenticated={signedIn}
      role={role}
      onRequiredLayout={isStarting ? onCardDrawn : undefined}
    />
  );
}

function reportWindowChanges(): () => void {
  const changes = Dimensions.addEventListener('change', () => {
    const { width, height } = Dimensions.get('window');
    accessDiag('AD01', 'window_changed', { width, height });
  });
  return () => changes.remove();
}

/** Renders again only when another stack is needed. A session of the other role is about to end and gets no screens. */
const CurrentStack = memo(() => {
  const signedIn = useAuthStore((state) => state.token !== null);
  const role = useAuthStore((state) => state.role);
  if (signedIn && role !== getLockedAppRole()) return null;
  const Stack = stackOf(signedIn);
  return <Stack />;
});

const NAVIGATION_THEME = { ...DefaultTheme, colors: { ...DefaultTheme.colors, background: PAGE_BACKGROUND } };
const NO_DOCUMENT_TITLE = { enabled: false };
/** Makes a browser's back button go back in the app. The address neither selects a screen nor names one. */
const BROWSER_HISTORY: LinkingOptions<AppRoutes> = {
  enabled: globalThis.parent === globalThis.self, // two apps on one page would share the history: back would move both
  prefixes: [],
  getInitialURL: () => null,
  subscribe: () => () => {},
  getStateFromPath: () => undefined,
  getPathFromState: () => '/',
};

const styles = StyleSheet.create({ window: { flex: 1, backgroundColor: PAGE_BACKGROUND } });
