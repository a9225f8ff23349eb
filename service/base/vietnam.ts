import { now } from './clock.ts';

const UTC_OFFSET_MS = 7 * 3_600_000;

/** The calendar day in Vietnam. */
export const dayInVietnam = (ms = now()) => new Date(ms + UTC_OFFSET_MS).toISOString().slice(0, 10);
