/*
 * Reports whether the browser is online, and every change of it.
 */
import { onTestSetting, testSetting } from './testDevice';
import type { Unsubscribe } from './types';

/**
 * The test setting wins if it is set, even to `false`.
 */
const online = () => testSetting('online') ?? navigator.onLine;

export async function isConnected(): Promise<boolean | null> {
  return online();
}

/** As on phones, the listener is called once at the start. */
export function onConnected(listener: (connected: boolean | null) => void): Unsubscribe {
  const tell = () => listener(online());
  window.addEventListener('online', tell);
  window.addEventListener('offline', tell);
  const stopTest = onTestSetting('online', tell);
  // Deferred, so the caller already holds the function that stops listening, which also cancels
  // this call.
  const first = setTimeout(tell, 0);
  return () => {
    clearTimeout(first);
    window.removeEventListener('online', tell);
    window.removeEventListener('offline', tell);
    stopTest();
  };
}
