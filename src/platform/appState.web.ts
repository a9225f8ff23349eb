import type { AppStateName } from './appState';
import { onTestSetting, testSetting } from './testDevice';
import type { Unsubscribe } from './types';

/**
 * Depends on the page's visibility and not on the window's focus: opening the developer tools must not end a booking.
 */
export function appState(): AppStateName {
  return testSetting('appState') ?? (document.visibilityState === 'hidden' ? 'background' : 'active');
}

export function onAppState(listener: (state: AppStateName) => void): Unsubscribe {
  const tell = () => listener(appState());
  document.addEventListener('visibilitychange', tell);
  const stopTest = onTestSetting('appState', tell);
  return () => {
    document.removeEventListener('visibilitychange', tell);
    stopTest();
  };
}
