import * as WebBrowser from 'expo-web-browser';
import { Linking } from 'react-native';
import type { Unsubscribe } from './types';

/** Rejects if no app on the phone opens the address. */
export async function openUrl(url: string): Promise<void> {
  await Linking.openURL(url);
}

/** On Android this is true only for apps that the manifest declares. For others, call `openUrl` and catch the error. */
export function canOpenUrl(url: string): Promise<boolean> {
  return Linking.canOpenURL(url);
}

export function openAppSettings(): Promise<void> {
  return Linking.openSettings();
}

export function openLocationSettings(): Promise<void> {
  return Linking.sendIntent('android.settings.LOCATION_SOURCE_SETTINGS');
}

/** The address that started the app. `plugins/withFreshLaunches.ts` makes sure that it is not an old one. */
export async function initialUrl(): Promise<string | null> {
  return (await Linking.getInitialURL()) ?? null;
}

export function onUrl(listener: (url: string) => void): Unsubscribe {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
  return () => subscription.remove();
}

/** `returned` is the address with the answer, or `null` if the user has closed the page. */
export async function openWebSignIn(url: string, returnUrl: string): Promise<{ returned: string | null }> {
  const result = await WebBrowser.openAuthSessionAsync(url, returnUrl);
  return { returned: result.type === 'success' && 'url' in result ? result.url : null };
}

export function closeWebSignIn(): void {
  try {
    WebBrowser.dismissAuthSession();
  } catch {
    // Some phones let only the user close the page.
  }
}
