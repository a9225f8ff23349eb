import { AppState } from 'react-native';
import type { Unsubscribe } from './types';

/**
 * Android never reports "inactive". Permission prompts, the camera and the share sheet put the app in the background.
 */
export type AppStateName = 'active' | 'inactive' | 'background';

export function appState(): AppStateName {
  return nameOf(AppState.currentState);
}

export function onAppState(listener: (state: AppStateName) => void): Unsubscribe {
  const subscription = AppState.addEventListener('change', (state) => listener(nameOf(state)));
  return () => subscription.remove();
}

const nameOf = (state: string | null | undefined): AppStateName =>
  state === 'background' || state === 'inactive' ? state : 'active';
