import { onTestSetting, testSetting } from './testDevice';
import type { Unsubscribe } from './types';

/** `testDevice.set('online', false)` */
export async function isConnected(): Promise<boolean | null> {
  return testSetting('online') ?? true;
}

/** As on phones, the listener is called once at the start. */
export function onConnected(listener: (connected: boolean | null) => void): Unsubscribe {
  let listening = true;
  const tell = () => {
    if (listening) listener(testSetting('online') ?? true);
  };
  queueMicrotask(tell);
  const stop = onTestSetting('online', tell);
  return () => {
    listening = false;
    stop();
  };
}
