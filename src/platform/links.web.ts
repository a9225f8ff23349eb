import { onTestEvent, record } from './testDevice';
import type { Unsubscribe } from './types';

/** Must run inside the press, or the browser blocks the new tab. What it cannot open rejects, as on the phone. */
export async function openUrl(url: string): Promise<void> {
  record('openedUrls', url);
  if (/^https?:/i.test(url)) {
    const tab = window.open(url, '_blank');
    if (!tab) throw new Error('The browser blocked the new tab.');
    tab.opener = null;
  } else if (/^(tel|mailto):/i.test(url)) {
    window.location.assign(url);
  } else {
    throw new Error('No app opens this address.');
  }
}

export async function canOpenUrl(url: string): Promise<boolean> {
  return /^(https?|tel|mailto):/i.test(url);
}

// An answer would leave permission flows waiting for the user's return.
export const openAppSettings = (): Promise<void> => Promise.reject(new Error('Browsers have no settings pages.'));
export const openLocationSettings = openAppSettings;

export async function initialUrl(): Promise<string | null> {
  return window.location.href;
}

export function onUrl(listener: (url: string) => void): Unsubscribe {
  return onTestEvent('url', listener);
}

export async function openWebSignIn(_url: string, _returnUrl: string): Promise<{ returned: string | null }> {
  return { returned: null };
}

export function closeWebSignIn(): void {}
