import { appInfo } from '@/platform/appInfo';
import { apiClient } from '../api/apiClient';
import { steadyNow } from '../clock/steadyNow';
import type { UserRole } from './appVariant';

export type DriverCategory = 'bike' | 'car';
/** The users for whom one minimum build is set. */
export type AppUpdateAudience = 'rider' | 'driver-bike' | 'driver-car';

export interface AppUpdateConfig {
  riderEnabled: boolean;
  riderMinimumBuild: number;
  driverBikeEnabled: boolean;
  driverCarEnabled: boolean;
  driverMinimumBuild: number;
}

const DEFAULT_STORE_ORIGIN = 'https://play.google.com';
const REQUEST_LIMIT_MS = 8_000;
const FRESH_MS = 30_000;

/** Null for a driver whose vehicle is not known yet. */
export function appUpdateAudience(role: UserRole, driverCategory: DriverCategory | null): AppUpdateAudience | null {
  if (role === 'rider') return 'rider';
  return driverCategory && `driver-${driverCategory}`;
}

/** Null if every build may be used. */
export function minimumBuildForAudience(config: AppUpdateConfig, audience: AppUpdateAudience): number | null {
  const [enabled, minimum] = {
    rider: [config.riderEnabled, config.riderMinimumBuild] as const,
    'driver-bike': [config.driverBikeEnabled, config.driverMinimumBuild] as const,
    'driver-car': [config.driverCarEnabled, config.driverMinimumBuild] as const,
  }[audience];
  return enabled === true && Number.isInteger(minimum) && minimum > 0 ? minimum : null;
}

export function parseNativeBuild(text: string | null): number | null {
  if (!text || !/^[0-9]+$/.test(text)) return null;
  const build = Number(text);
  return build >= 1 && Number.isSafeInteger(build) ? build : null;
}

export function requiresAppUpdate(config: AppUpdateConfig, audience: AppUpdateAudience, build: number | null): boolean {
  const minimum = minimumBuildForAudience(config, audience);
  return build !== null && minimum !== null && build < minimum;
}

/** The app's page in the store's app, and on the web if that app is missing. Null for a build without an id. */
export function storeTargets(): { primary: string; fallback: string } | null {
  if (!appInfo.applicationId) return null;
  const id = encodeURIComponent(appInfo.applicationId);
  const origin = appInfo.settings.storeOrigin ?? DEFAULT_STORE_ORIGIN;
  return { primary: `market://details?id=${id}`, fallback: `${origin}/store/apps/details?id=${id}` };
}

let known: { config: AppUpdateConfig; freshUntil: number } | null = null;
let request: Promise<AppUpdateConfig> | null = null;

/** Concurrent callers share one request. `force` asks the server even if the known answer is fresh. */
export function fetchAppUpdateConfig({ force = false } = {}): Promise<AppUpdateConfig> {
  if (request) return request;
  if (!force && known && steadyNow() < known.freshUntil) return Promise.resolve(known.config);
  request = readConfig().finally(() => {
    request = null;
  });
  return request;
}

async function readConfig(): Promise<AppUpdateConfig> {
  const options = { timeout: REQUEST_LIMIT_MS, skipTransientReadRetry: true };
  const { data } = await apiClient.get<AppUpdateConfig>('/platform/app-update-config', options);
  known = { config: data, freshUntil: steadyNow() + FRESH_MS };
  return data;
}
