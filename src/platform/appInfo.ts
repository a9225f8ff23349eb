import * as Application from 'expo-application';
import Constants from 'expo-constants';
import * as Device from 'expo-device';

/** `extra` of the app configuration. Every entry may be missing. */
export interface AppSettings {
  appVariant?: 'rider' | 'driver';
  environment?: 'staging' | 'local';
  simulatorCameraBypass?: boolean;
  apiBaseUrl?: string;
  pushProjectId?: string;
  [name: string]: unknown;
}

export interface AppInfo {
  applicationId: string | null;
  nativeVersion: string | null;
  /** Digits only. */
  nativeBuild: string | null;
  configuredVersion: string;
  isPhysicalDevice: boolean;
  isTablet: boolean;
  apiLevel: number | null;
  settings: AppSettings;
}

export const appInfo: AppInfo = {
  applicationId: Application.applicationId,
  nativeVersion: Application.nativeApplicationVersion,
  nativeBuild: Application.nativeBuildVersion,
  configuredVersion: Constants.expoConfig?.version ?? '',
  isPhysicalDevice: Device.isDevice,
  isTablet: Device.deviceType === Device.DeviceType.TABLET,
  apiLevel: Device.platformApiLevel,
  settings: Constants.expoConfig?.extra ?? {},
};

/** The text that the store passed on to this installation. Rejects if the phone has no store. */
export function installReferrer(): Promise<string> {
  return Application.getInstallReferrerAsync();
}
