import type { AxiosResponse } from 'axios';
import { steadyNow } from '../clock/steadyNow';

const TOLERANCE_MS = 2_000;

let correctionMs = 0;
let isCompared = false;

/**
 * The time on the server's clock, in epoch ms. Compare it with moments that the server has named. It is `steadyNow`,
 * corrected by the server's answers if the phone's clock is wrong by two seconds or more.
 */
export const serverNow = (): number => steadyNow() + correctionMs;

/** The same as a `Date`, for texts and choices of days and hours. They are in the phone's time zone. */
export const serverDate = (): Date => new Date(serverNow());

/** Converts a moment of the phone's clock to the server's clock. The server judges the age of a position by its own. */
export const onServerClock = (phoneTime: number): number => phoneTime + serverNow() - Date.now();

/** Corrects `serverNow` by an answer. The server wrote its `Date`, in whole seconds, between the request and the answer. */
export function compareServerClock({ headers, config }: AxiosResponse): void {
  const written = Date.parse(String(headers?.date));
  const sentAt = config.__sentAt;
  if (Number.isNaN(written) || sentAt === undefined || mayBeStored(headers)) return;

  isCompared = true;
  const now = steadyNow();
  const least = written - now;
  const most = written + 1_000 - (now - (performance.now() - sentAt));
  if (least <= correctionMs && correctionMs <= most) return; // it still fits, and a slow answer would make it less exact
  const likely = Math.round((least + most) / 2);
  correctionMs = Math.abs(likely) < TOLERANCE_MS ? 0 : likely;
}

/** Sets the correction that an earlier run of the app had found. It is used until the server answers in this run. */
export function assumeServerClock(aheadMs: number): void {
  if (!isCompared) correctionMs = aheadMs;
}

/** Whether the answer may come from the phone's HTTP cache: it then has the `Date` of its first arrival. */
const mayBeStored = (headers: AxiosResponse['headers']) =>
  Boolean(headers.age) || /max-age=[1-9]/.test(String(headers['cache-control']));
