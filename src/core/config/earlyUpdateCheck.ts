import { createEarlyAnswer } from '../api/earlyAnswer';
import { type AppUpdateConfig, fetchAppUpdateConfig } from './appUpdateRules';

const early = createEarlyAnswer<AppUpdateConfig>();

/** Requests the minimum build at the start of the app, so that the update gate need not wait for the first screen. */
export const askForUpdatesEarly = (): void => early.ask(fetchAppUpdateConfig);

/**
 * Returns the early answer, but only once. If the request has failed, it returns the failure: asking a struggling server
 * again at once would delay the first screen twice as long.
 */
export const takeEarlyUpdateAnswer = early.take;
