import { onAppState } from '@/platform/appState';
import { signedInAccount, useAuthStore } from '../session/authStore';

/**
 * The time that a user spends on one screen, with one account and one subject. When they leave, the visit is over for
 * good: if they return, a new one begins. All runners of this folder hand out visits; `docs/recipes.md` says which one
 * to take.
 */
export interface Visit {
  /** Aborted when the visit is over. For requests and waits. */
  readonly signal: AbortSignal;
  /** Whether the visit still lasts. Check this after every `await`, and if it is over, drop the result without a message. */
  isCurrent(): boolean;
}

export interface OwnVisit extends Visit {
  end(): void;
}

export interface ScreenNavigation {
  isFocused(): boolean;
  addListener(event: 'blur', listener: () => void): () => void;
}

/** Begins a visit. It is current until `end` is called, and only while `isHere` is true. The caller must end it. */
export function startVisit(isHere: () => boolean): OwnVisit {
  const controller = new AbortController();
  const { signal } = controller;
  return { signal, isCurrent: () => !signal.aborted && isHere(), end: () => controller.abort() };
}

/**
 * The `isHere` for `startVisit`: the user is on this screen, with this account (null: nobody is signed in). A renewed
 * token changes nothing.
 */
export const isOnScreen =
  (navigation: Pick<ScreenNavigation, 'isFocused'>, account = signedInAccount(useAuthStore.getState())) =>
  () =>
    navigation.isFocused() && signedInAccount(useAuthStore.getState()) === account;

/**
 * Calls `end` when the user leaves the screen, or, with 'screen or app', also when they leave the app. An effect can
 * return the returned function: it calls `end` and stops listening.
 */
export function endWhenLeaving(
  what: 'screen' | 'screen or app',
  navigation: ScreenNavigation,
  end: () => void,
): () => void {
  const stopWatchingScreen = navigation.addListener('blur', end);
  const stopWatchingApp = what === 'screen' ? () => {} : onAppState((state) => state !== 'active' && end());
  return () => {
    stopWatchingScreen();
    stopWatchingApp();
    end();
  };
}
