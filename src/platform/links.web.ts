import { onTestEvent, record } from './testDevice';
import type { Unsubscribe } from './types';

/** Must be called within a press, otherwise the browser blocks the new tab. Rejects other addresses, like a phone. */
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

// They must reject: otherwise permission flows would wait for the user's return.
export const openAppSettings = (): Promise<void> => Promise.reject(new Error('Browsers have no settings pages.'));
export const openLocationSettings = openAppSettings;

/**
 * The address that the page was loaded with; the navigator has already replaced the one in the address bar. As on a
 * phone, an address without a path is not a link.
 */
export async function initialUrl(): Promise<string | null> {
  const address = performance.getEntriesByType('navigation')[0]?.name ?? window.location.href;
  return /^https?:\/\/[^/]+\/?$/.test(address) ? null : address;
}

export function onUrl(listener: (url: string) => void): Unsubscribe {
  return onTestEvent('url', listener);
}

let signInPage: Window | null = null;

/** Only the local service's sign-in page returns an answer: it sends the query that belongs to the return address. */
export function openWebSignIn(url: string, returnUrl: string): Promise<{ returned: string | null }> {
  const page = window.open(url, '_blank');
  if (!page) return Promise.resolve({ returned: null });
  signInPage = page;

  return new Promise((resolve) => {
    const end = (returned: string | null) => {
      clearInterval(watch);
      window.removeEventListener('message', receive);
      resolve({ returned });
    };
    const receive = ({ source, data }: MessageEvent) => {
      if (source !== page || typeof data !== 'string') return;
      end(returnUrl + data);
      page.close();
    };
    const watch = setInterval(() => {
      if (page.closed) end(null);
    }, 300);
    window.addEventListener('message', receive);
  });
}

export function closeWebSignIn(): void {
  signInPage?.close();
  signInPage = null;
}
