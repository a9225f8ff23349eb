/*
 * Gives tests the app data of a physical phone with local rider settings. `appInfo` is one mutable
 * object, so code that reads it later sees a test's change.
 */
import type { AppInfo } from './appInfo';

/** Tests change what they need: `appInfo.settings.appVariant = 'driver'`. */
export const appInfo: AppInfo = {
  applicationId: 'com.kivra.rider.local',
  nativeVersion: '1.0.0',
  nativeBuild: '1',
  configuredVersion: '1.0.0',
  isPhysicalDevice: true,
  isTablet: false,
  apiLevel: 35,
  settings: { appVariant: 'rider', environment: 'local' },
};

export async function installReferrer(): Promise<string> {
  return '';
}
