/*
 * Describes the app when it runs in a browser, where the id and versions of an installed app are
 * `null`. The settings come from the page, or else from the app configuration. Overrides are
 * applied once, while this module loads.
 */
import Constants from 'expo-constants';
import type { AppInfo, AppSettings } from './appInfo';

declare global {
  interface Window {
    /** The server writes these settings into the page, for the app of its port. */
    __settings?: AppSettings;
  }
}

/**
 * `settings` is a copy, so overrides change neither `__settings` nor the configuration.
 */
export const appInfo: AppInfo = withOverrides({
  applicationId: null,
  nativeVersion: null,
  nativeBuild: null,
  configuredVersion: Constants.expoConfig?.version ?? '',
  isPhysicalDevice: true,
  isTablet: false,
  apiLevel: null,
  settings: { ...(window.__settings ?? Constants.expoConfig?.extra) },
});

export async function installReferrer(): Promise<string> {
  return '';
}

/** In development the page address changes any value: `?set.appVariant=driver&set.nativeBuild=12`, kept for the tab. */
function withOverrides(info: AppInfo): AppInfo {
  if (info.settings.environment !== 'local') return info;
  for (const [name, text] of new URLSearchParams(window.location.search)) {
    if (name.startsWith('set.')) sessionStorage.setItem(name, text);
  }
  // Reads the storage and not the address, so an override still holds after a reload without the
  // parameters.
  for (const name of Object.keys(sessionStorage)) {
    if (!name.startsWith('set.')) continue;
    const field = name.slice('set.'.length);
    // `set.nativeBuild` names a field of `info` and is written there; `set.appVariant` does not,
    // so it goes to the settings.
    const owner: Record<string, unknown> = field in info ? (info as unknown as Record<string, unknown>) : info.settings;
    owner[field] = readValue(field, sessionStorage.getItem(name) ?? '');
  }
  return info;
}

function readValue(field: string, text: string): string | number | boolean {
  if (text === 'true' || text === 'false') return text === 'true';
  // `nativeBuild=12` stays the text "12", as its type demands; only `apiLevel` becomes a number.
  return field === 'apiLevel' ? Number(text) : text;
}
