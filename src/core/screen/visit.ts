import { onAppState } from '@/platform/appState';
import { signedInAccount, useAuthStore } from '../session/authStore';

/**
 * The user at one place: on a screen, with one account and one subject. Once they turn away it is over for good, also when
 * they come back. All runners of this folder hand out visits; `docs/recipes.md` says which one a screen takes.
 */
export interface Visit {
  /** Aborted when the visit is over. For requests and waits. */
  readonly signal: AbortSignal;
  /** Whether the user is still here. Asked after every `await`: a result that comes too late is dropped in silence. */
  isCurrent(): boolean;
}

export interface OwnVisit extends Visit {
  end(): void;
}

export interface ScreenNavigation {
  isFocused(): boolean;
  addListener(event: 'blur', listener: () => void): () => void;
}

/** Begins a visit. It lasts until `end`, and counts only while `isHere` agrees. Who begins it also ends it. */
export function startVisit(isHere: () => boolean): OwnVisit {
  const controller = new AbortController();
  const { signal } = controller;
  return { signal, isCurrent: () => !signal.aborted && isHere(), end: () => controller.abort() };
}

/**
 * The test for `startVisit`: the user is on this screen, with this account (null: nobody is signed in). A renewed token
 * ends nothing.
 */
export const isOnScreen =
  (navigation: Pick<ScreenNavigation, 'isFocused'>, account = signedInAccount(useAuthStore.getState())) =>
  () =>
    navigation.isFocused() && signedInAccount(useAuthStore.getState()) === account;

/**
 * Calls `end` whenever the user leaves the screen, or also when they leave the app. The answer stops that and calls `end`
 * once more, so that an effect can return it.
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
