import { appInfo } from '@/platform/appInfo';

export type AppVariant = 'rider' | 'driver';
export type UserRole = 'rider' | 'driver';

export const APP_VARIANTS = {
  rider: { displayName: 'Zuvo', bundleId: 'com.kivra.rider', slug: 'kivra-rider', scheme: 'kivra' },
  driver: { displayName: 'Zuvo Driver', bundleId: 'com.kivra.driver', slug: 'kivra-driver', scheme: 'kivra-driver' },
} as const;

const ENVIRONMENT_SUFFIXES = {
  production: { bundleId: '', displayName: '', scheme: '' },
  staging: { bundleId: '.staging', displayName: ' Test', scheme: '-staging' },
  local: { bundleId: '.local', displayName: ' Local', scheme: '-local' },
} as const;

/** Which of the two apps this build is: the application id decides, the build setting only where the id is unknown. */
export function getAppVariant(): AppVariant {
  if (isIdentityOf('driver')) return 'driver';
  if (isIdentityOf('rider')) return 'rider';
  return appInfo.settings.appVariant === 'driver' ? 'driver' : 'rider';
}

function isIdentityOf(variant: AppVariant): boolean {
  const { bundleId } = APP_VARIANTS[variant];
  return Object.values(ENVIRONMENT_SUFFIXES).some((suffix) => appInfo.applicationId === bundleId + suffix.bundleId);
}

export const isDriverApp = (): boolean => getAppVariant() === 'driver';
export const isRiderApp = (): boolean => getAppVariant() === 'rider';

/** The one role that may be signed in on this app. */
export const getLockedAppRole = (): UserRole => getAppVariant();

export const isStagingApp = (): boolean => appInfo.settings.environment === 'staging';

export function isLocalApp(): boolean {
  if (appInfo.settings.environment === 'local') return true;
  return Object.values(APP_VARIANTS).some(({ bundleId }) => appInfo.applicationId === `${bundleId}.local`);
}

/** Parcel delivery exists in these builds only. */
export const isDeliveryTestApp = (): boolean => isLocalApp() || isStagingApp();

function environmentSuffix() {
  if (isStagingApp()) return ENVIRONMENT_SUFFIXES.staging;
  return isLocalApp() ? ENVIRONMENT_SUFFIXES.local : ENVIRONMENT_SUFFIXES.production;
}

export const getAppDisplayName = (): string =>
  APP_VARIANTS[getAppVariant()].displayName + environmentSuffix().displayName;
export const getAppBundleId = (): string => APP_VARIANTS[getAppVariant()].bundleId + environmentSuffix().bundleId;
export const getDeepLinkScheme = (): string => APP_VARIANTS[getAppVariant()].scheme + environmentSuffix().scheme;

/** An installed app never serves the other role. */
export const isRoleSwitchAllowed = (): boolean => false;

/** Whether the app may run without a real camera and position. */
export const isSimulatorRuntime = (): boolean =>
  appInfo.settings.simulatorCameraBypass === true || appInfo.isPhysicalDevice === false;

/** "1.4.0 (87)"; null when the build names no version. */
export function appVersionLabel(): string | null {
  const version = appInfo.nativeVersion || appInfo.configuredVersion;
  if (!version) return null;
  return appInfo.nativeBuild ? `${version} (${appInfo.nativeBuild})` : version;
}
