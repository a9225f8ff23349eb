import { appInfo } from '@/platform/appInfo';
import { createEarlyAnswer } from '../api/earlyAnswer';
import {
  type AppUpdateAudience,
  type AppUpdateConfig,
  fetchAppUpdateConfig,
  parseNativeBuild,
  requiresAppUpdate,
} from './appUpdateRules';

const early = createEarlyAnswer<AppUpdateConfig>();

/** Asks for the oldest build that is still served, ahead of the gate: the first screen loads meanwhile. */
export const askForUpdatesEarly = (): void => early.ask(fetchAppUpdateConfig);

/**
 * The answer, once, and a failure as well: a struggling server that is asked again at once would hold the first screen
 * up twice as long.
 */
export const takeEarlyUpdateAnswer = early.take;

/** Whether the first draw already knows that this build is good enough. */
export function isClearedEarly(audience: AppUpdateAudience): boolean {
  const config = early.peek();
  if (!config) return false; // a server may answer with nothing
  return !requiresAppUpdate(config, audience, parseNativeBuild(appInfo.nativeBuild));
}
