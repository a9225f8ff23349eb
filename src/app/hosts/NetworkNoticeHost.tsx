/*
 * Decides when the stored network notice may be seen, and tells the store when it has lost its
 * reason. The notice reaches the card only while the app is active and startup is over. Meanwhile,
 * listeners for the socket, the navigation and the app state call the store's `recover` or
 * `invalidateScope`, and the card follows from the store's state.
 */
import { useContext, useEffect } from 'react';
import { onSocketLifecycle } from '@/core/api/socket';
import { accessMessageKind } from '@/core/diagnostics/accessClassifiers';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { installNetworkAlertBridge } from '@/core/network/alertBridge';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { useAppActive } from '@/core/screen/useAppActive';
import { onAppState } from '@/platform/appState';

const NetworkNoticeCard = lazyScreen(() => import('./NetworkNoticeCard').then((file) => file.NetworkNoticeCard));

/** Shows the notice of a lost connection until the connection is back or the user leaves the screen. */
export function NetworkNoticeHost() {
  const appActive = useAppActive();
  // The context holds a value during startup, and null is taken to mean that startup is over.
  const startupComplete = useContext(StartupScreenLayout) === null;
  const notice = useNetworkNoticeStore((state) => state.notice);
  // Hiding does not remove the notice from the store: one raised during startup appears once
  // startup ends, if it is still there.
  const shown = appActive && startupComplete ? notice : null;

  // Loaded in advance, because without a connection it could not be loaded.
  useEffect(() => void afterStartup().then(NetworkNoticeCard.preload), []);
  useEffect(installNetworkAlertBridge, []);
  useEffect(followConnectionAndScreen, []);
  // Depends on `shown`, not `notice`, so a notice that is held back is logged only when it may be
  // seen.
  useEffect(() => {
    if (shown) accessDiag('AD06', 'notice_visible', { messageKind: accessMessageKind(shown.message) });
  }, [shown]);

  return shown && <NetworkNoticeCard notice={shown} />;
}

function followConnectionAndScreen(): () => void {
  const { recover, invalidateScope } = useNetworkNoticeStore.getState();
  // Undefined if the navigator has no route yet. The first route then counts as a change.
  let routeKey = rootNavigationRef.getCurrentRoute()?.key;

  const stops = [
    onSocketLifecycle((kind) => {
      if (kind === 'connect' || kind === 'reconnect') recover();
    }),
    rootNavigationRef.addListener('state', () => {
      const key = rootNavigationRef.getCurrentRoute()?.key;
      // The navigation state also changes without a change of screen, for example when parameters
      // are set. Going from key `a` to `a` keeps the notice, from `a` to `b` invalidates it.
      if (key === routeKey) return;
      routeKey = key;
      invalidateScope();
    }),
    onAppState((state) => {
      // Covers `inactive` as well as `background`, so even a brief interruption on iOS ends the
      // notice's scope.
      if (state !== 'active') invalidateScope();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
