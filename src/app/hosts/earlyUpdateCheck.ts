import { type AppUpdateConfig, fetchAppUpdateConfig } from '@/core/config/appUpdateRules';

let asked: Promise<AppUpdateConfig> | undefined;

/** Asks for the oldest build that is still served, ahead of the gate: the first screen loads meanwhile. */
export function askForUpdatesEarly(): void {
  asked = fetchAppUpdateConfig();
  asked.catch(() => {}); // the gate hears of it
}

/**
 * The answer, once, and a failure as well: a struggling server that is asked again at once would hold the first screen
 * up twice as long.
 */
export function takeEarlyUpdateAnswer(): Promise<AppUpdateConfig> | undefined {
  const answer = asked;
  asked = undefined;
  return answer;
}
