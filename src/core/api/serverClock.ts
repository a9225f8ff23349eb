import type { AxiosResponse } from 'axios';
import { steadyNow } from '../clock/steadyNow';

const TOLERANCE_MS = 2_000;

let correctionMs = 0;
let isCompared = false;

/**
 * The server's now, in epoch ms: compare it with moments that the server has named. It is the app's now (`steadyNow`), put
 * right by the answers of the server when the phone's clock is off by two seconds or more.
 */
export const serverNow = (): number => steadyNow() + correctionMs;

/** The same for texts and choices of days and hours, which are those of the phone's time zone. */
export const serverDate = (): Date => new Date(serverNow());

/** When the server would say that a moment of the phone's clock was, such as that of a position: it judges its age. */
export const onServerClock = (phoneTime: number): number => phoneTime + serverNow() - Date.now();

/** Compares the clocks. The server wrote its `Date`, in whole seconds, somewhere between the request and the answer. */
export function compareServerClock({ headers, config }: AxiosResponse): void {
  const written = Date.parse(String(headers?.date));
  const sentAt = config.__sentAt;
  if (Number.isNaN(written) || sentAt === undefined || mayBeStored(headers)) return;

  isCompared = true;
  const now = steadyNow();
  const least = written - now;
  const most = written + 1_000 - (now - (performance.now() - sentAt));
  if (least <= correctionMs && correctionMs <= most) return; // a slow answer says little, and may not blur the rest
  const likely = Math.round((least + most) / 2);
  correctionMs = Math.abs(likely) < TOLERANCE_MS ? 0 : likely;
}

/** What an earlier run of the app knew of the phone's clock counts until the server answers in this one. */
export function assumeServerClock(aheadMs: number): void {
  if (!isCompared) correctionMs = aheadMs;
}

/** The phone gives out a stored answer with the time at which it was first given. */
const mayBeStored = (headers: AxiosResponse['headers']) =>
  Boolean(headers.age) || /max-age=[1-9]/.test(String(headers['cache-control']));
