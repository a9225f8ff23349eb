import { useCallback, useEffect, useMemo } from 'react';
import { createStore, useStore } from 'zustand';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useAuthStore } from '@/core/session/authStore';
import { onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import { usePullToRefresh } from '@/ui/account/usePullToRefresh';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { createDossierLoader, type DossierLoader } from './dossierLoader';

const NOTHING: DossierLoader['store'] = createStore(() => ({
  view: null,
  loading: false,
  refreshing: false,
  error: null,
}));

/**
 * The driver's dossier, for a screen: the last known one at once, read again at each return to the screen or the app
 * (`forceOnFocus` false: to the screen only once a minute has passed), and whenever the server has changed it.
 */
export function useDriverOnboarding(enabled: boolean, forceOnFocus = true) {
  const isSignedIn = useAuthStore((state) => state.token !== null);
  const userId = useAuthStore((state) => state.profile?.id);
  const begin = useFocusedRequestScope(userId);
  const latestBegin = useLatest(begin);

  const loader = useMemo(
    () => (enabled && isSignedIn && userId ? createDossierLoader(userId, () => latestBegin.current()) : null),
    [enabled, isSignedIn, userId, latestBegin],
  );
  const state = useStore(loader?.store ?? NOTHING);
  const { pullRefreshing, runPullRefresh, resetPullRefresh } = usePullToRefresh(`${userId}`);

  useEffect(() => loader?.follow(), [loader]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another `begin` is another stay on the screen
  useEffect(() => {
    if (!loader) return;
    const leave = () => {
      loader.stop();
      resetPullRefresh();
    };
    void loader.refresh(forceOnFocus);
    const stopWatchingApp = onAppState((next) => {
      if (next === 'active') void loader.refresh();
      else leave();
    });
    return () => {
      stopWatchingApp();
      leave();
    };
  }, [loader, begin, forceOnFocus, resetPullRefresh]);

  const refresh = useCallback(async (force = true) => loader?.refresh(force), [loader]);
  const pullRefresh = useCallback(() => runPullRefresh(refresh), [runPullRefresh, refresh]);
  const replace = useCallback(
    (view: DriverOnboardingView) => {
      resetPullRefresh();
      loader?.replace(view);
    },
    [loader, resetPullRefresh],
  );
  return { ...state, refresh, replace, pullRefreshing, pullRefresh };
}
