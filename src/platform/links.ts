import * as WebBrowser from 'expo-web-browser';
import { Linking } from 'react-native';
import type { Unsubscribe } from './types';

/** Rejects when nothing on the phone opens the address. */
export async function openUrl(url: string): Promise<void> {
  await Linking.openURL(url);
}

/** Android sees only the apps that the manifest declares. Where that matters, open and catch. */
export function canOpenUrl(url: string): Promise<boolean> {
  return Linking.canOpenURL(url);
}

export function openAppSettings(): Promise<void> {
  return Linking.openSettings();
}

export function openLocationSettings(): Promise<void> {
  return Linking.sendIntent('android.settings.LOCATION_SOURCE_SETTINGS');
}

/** The address that started the app; `plugins/withFreshLaunches.ts` sees to it that it is no old one. */
export async function initialUrl(): Promise<string | null> {
  return (await Linking.getInitialURL()) ?? null;
}

export function onUrl(listener: (url: string) => void): Unsubscribe {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
  return () => subscription.remove();
}

/** `returned`: the address with the answer, `null` when the user closed the page. */
export async function openWebSignIn(url: string, returnUrl: string): Promise<{ returned: string | null }> {
  const result = await WebBrowser.openAuthSessionAsync(url, returnUrl);
  return { returned: result.type === 'success' && 'url' in result ? result.url : null };
}

export function closeWebSignIn(): void {
  try {
    WebBrowser.dismissAuthSession();
  } catch {
    // Some phones leave the closing to the user.
  }
}
