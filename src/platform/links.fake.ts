/*
 * Answers from test settings and records the addresses that would be opened. Both settings pages
 * go through `openUrl`, so they are recorded and can be refused like other addresses.
 */
import { onTestEvent, record, testSetting } from './testDevice';
import type { Unsubscribe } from './types';

/** `testDevice.set('unopenable', /^market:/)` makes the phone refuse these addresses. */
export async function openUrl(url: string): Promise<void> {
  // Recorded before the check, so a refused address is listed too.
  record('openedUrls', url);
  if (!(await canOpenUrl(url))) throw new Error('No app opens this address.');
}

export async function canOpenUrl(url: string): Promise<boolean> {
  return !testSetting('unopenable')?.test(url);
}

export const openAppSettings = () => openUrl('settings:app');
export const openLocationSettings = () => openUrl('settings:location');

export async function initialUrl(): Promise<string | null> {
  return testSetting('initialUrl') ?? null;
}

export function onUrl(listener: (url: string) => void): Unsubscribe {
  return onTestEvent('url', listener);
}

export async function openWebSignIn(url: string, _returnUrl: string): Promise<{ returned: string | null }> {
  record('openedUrls', url);
  // Without a set answer the result is `null`, as if the user had closed the page.
  return { returned: testSetting('webSignInAnswer') ?? null };
}

export function closeWebSignIn(): void {}
