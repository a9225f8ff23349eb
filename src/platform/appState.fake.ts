/*
 * Takes the state from the test device's `appState` setting and passes its changes on. Without a
 * setting the app counts as active.
 */
import type { AppStateName } from './appState';
import { onTestSetting, testSetting } from './testDevice';
import type { Unsubscribe } from './types';

/** `testDevice.set('appState', 'background')` */
export function appState(): AppStateName {
  return testSetting('appState') ?? 'active';
}

export function onAppState(listener: (state: AppStateName) => void): Unsubscribe {
  return onTestSetting('appState', (state) => listener(state ?? 'active'));
}
