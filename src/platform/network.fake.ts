import { onTestSetting, testSetting } from './testDevice';
import type { Unsubscribe } from './types';

/** `testDevice.set('online', false)` */
export async function isConnected(): Promise<boolean | null> {
  return testSetting('online') ?? true;
}

export function onConnected(listener: (connected: boolean | null) => void): Unsubscribe {
  return onTestSetting('online', (online) => listener(online ?? true));
}
