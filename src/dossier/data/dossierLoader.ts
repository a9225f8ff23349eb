import { createStore } from 'zustand';
import { extractApiError } from '@/core/api/apiErrors';
import { onLineBack } from '@/core/network/onLineBack';
import { type OwnVisit, startVisit } from '@/core/screen/visit';
import { useAuthStore } from '@/core/session/authStore';
import { appState } from '@/platform/appState';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import {
  isFreshDriverOnboarding,
  isOlder,
  peekDriverOnboardingCache,
  readDriverOnboardingCache,
  storeDriverOnboardingCache,
  subscribeDriverOnboardingCache,
  wasDriverOnboardingAnswered,
} from './dossierCache';
import { driverOnboardingService } from './driverOnboardingService';
import { subscribeDriverOnboardingUpdates } from './onboardingUpdates';

interface DossierState {
  /** null: there is none, or it is not known yet. */
  view: DriverOnboardingView | null;
  /** Nothing is known yet: the first answer or failure ends it. */
  loading: boolean;
  /** What is shown is being read again. */
  refreshing: boolean;
  error: string | null;
}

interface Reading {
  visit: OwnVisit;
  isForced: boolean;
  end: Promise<void>;
}

export type DossierLoader = ReturnType<typeof createDossierLoader>;

/**
 * The dossier of one account as one screen shows it: what the phone has kept at once, then the server's. `beginOnScreen`
 * gives the test of one reading, or null while the screen is not in front.
 */
export function createDossierLoader(userId: string, beginOnScreen: () => (() => boolean) | null) {
  const kept = peekDriverOnboardingCache(userId);
  const store = createStore<DossierState>(() => ({
    view: kept?.view ?? null,
    loading: !kept,
    refreshing: false,
    error: null,
  }));
  let isKnown = kept !== null;
  let announcedRevision = 0;
  let reading: Reading | null = null;

  const isSameAccount = () => {
    const { token, profile } = useAuthStore.getState();
    return token !== null && profile?.id === userId;
  };

  const show = (view: DriverOnboardingView | null) => {
    if (isOlder(view, store.getState().view)) return;
    isKnown = true;
    store.setState({ view, loading: false });
  };
  const showKept = () => {
    const entry = isSameAccount() ? peekDriverOnboardingCache(userId) : null;
    if (entry) show(entry.view);
  };

  /** Keeps an answer for every screen, this one included. Its photos come in by and by, whoever is in front. */
  const take = (view: DriverOnboardingView | null) => {
    const token = useAuthStore.getState().token ?? '';
    storeDriverOnboardingCache(userId, token, view, isSameAccount).catch(() => {}); // only its files can fail
    showKept();
  };

  /**
   * A single answer without the dossier that is on the screen is a slip of the server. Further ones count as failed readings:
   * the driver may be filling in a form. Only the phone's copy can be of a dossier that is gone.
   */
  const ask = async (signal: AbortSignal) => {
    const isShown = store.getState().view !== null;
    const first = await driverOnboardingService.getMine(signal);
    const view = first || !isShown ? first : await driverOnboardingService.getMine(signal);
    if (!view && wasDriverOnboardingAnswered(userId)) throw new Error('The server has lost the dossier that it had.');
    return view;
  };

  const read = async (own: Reading) => {
    const { isCurrent, signal } = own.visit;
    const entry = await readDriverOnboardingCache(userId);
    if (!isCurrent()) return;
    if (entry && !isKnown) show(entry.view);
    if (entry && isFreshDriverOnboarding(entry) && !own.isForced) return;
    store.setState({ loading: !isKnown, refreshing: isKnown, error: null });
    try {
      const view = await ask(signal);
      if (isCurrent() && !isOlder(view, store.getState().view)) take(view);
    } catch (failure) {
      if (isCurrent()) store.setState({ error: extractApiError(failure, 'Không tải được kết quả xác minh.') });
    }
    if (isCurrent()) store.setState({ loading: false, refreshing: false });
  };

  /** Reads the dossier while the screen is in front, without `force` only once the kept one is no longer fresh. */
  const refresh = (force = true): Promise<void> => {
    if (reading) {
      reading.isForced ||= force;
      return reading.end;
    }
    const isOnScreen = appState() === 'active' ? beginOnScreen() : null;
    if (!isOnScreen) return Promise.resolve();
    const own: Reading = { visit: startVisit(isOnScreen), isForced: force, end: Promise.resolve() };
    reading = own;
    own.end = read(own).finally(() => {
      if (reading === own) reading = null;
    });
    return own.end;
  };

  /** The screen is not in front any more, or what is being read is out of date. */
  const stop = () => {
    reading?.visit.end();
    reading = null;
    store.setState({ refreshing: false });
  };

  const readAgain = () => {
    if (!isSameAccount()) return;
    stop();
    void refresh();
  };

  return {
    store,
    refresh,
    stop,

    /** Takes a dossier that the screen got by itself, with the answer to a send as a rule. */
    replace(view: DriverOnboardingView): void {
      if (!isSameAccount()) return;
      stop();
      store.setState({ error: null });
      take(view);
    },

    /** Hears of what other screens keep, and of changes on the server. The answer ends it. */
    follow(): () => void {
      showKept();
      const stops = [
        subscribeDriverOnboardingCache(userId, showKept),
        subscribeDriverOnboardingUpdates(({ applicationId, revision }) => {
          const { view } = store.getState();
          if (view && view.applicationId !== applicationId) return;
          if (revision <= Math.max(view?.revision ?? 0, announcedRevision)) return;
          announcedRevision = revision;
          readAgain();
        }, readAgain),
        onLineBack(() => {
          if (store.getState().error !== null) readAgain();
        }),
      ];
      return () => {
        for (const end of stops) end();
        stop();
      };
    },
  };
}
