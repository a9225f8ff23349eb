import { createEarlyAnswer } from '../api/earlyAnswer';
import { type AppUpdateConfig, fetchAppUpdateConfig } from './appUpdateRules';

const early = createEarlyAnswer<AppUpdateConfig>();

/** Asks for the oldest build that is still served, ahead of the gate: the first screen loads meanwhile. */
export const askForUpdatesEarly = (): void => early.ask(fetchAppUpdateConfig);

/**
 * The answer, once, and a failure as well: a struggling server that is asked again at once would hold the first screen
 * up twice as long.
 */
export const takeEarlyUpdateAnswer = early.take;
