import type { AxiosResponse } from 'axios';
import { appState, onAppState } from '@/platform/appState';
import { steadyNow } from '../clock/steadyNow';

const TOLERANCE_MS = 2_000;

let correctionMs = 0;
let isCompared = false;
/** The server's time at its last answer, and `performance.now()` then. That stands still while the phone sleeps. */
let lastAnswer: { serverTime: number; at: number } | null = null;

/**
 * The server's time, in epoch ms, for moments that the server has named. That is the phone's clock, put right by the
 * answers of the server when it is off by two seconds or more.
 */
export const serverNow = (): number => steadyNow() + correctionMs;

/**
 * The same for what runs out within seconds before the user's eyes, such as an offer. When the phone's clock is put right
 * meanwhile, `serverNow` is wrong until the next answer; this goes on.
 */
export const countdownNow = (): number =>
  lastAnswer ? Math.floor(lastAnswer.serverTime + performance.now() - lastAnswer.at) : serverNow();

/** The same for texts and choices of days and hours, which are those of the phone's time zone. */
export const serverDate = (): Date => new Date(serverNow());

/** When the server would say that a moment of the phone's clock was, such as that of a position: it judges its age. */
export const onServerClock = (phoneTime: number): number => phoneTime + serverNow() - Date.now();

/** Compares the clocks. The server wrote its `Date`, in whole seconds, somewhere between the request and the answer. */
export function compareServerClock({ headers, config }: AxiosResponse): void {
  const written = Date.parse(String(headers?.date));
  const sentAt = config.__sentAt;
  if (Number.isNaN(written) || sentAt === undefined || mayBeStored(headers)) return;

  if (!isCompared) onAppState(forgetLastAnswer);
  isCompared = true;
  correctPhoneClock(written, sentAt);
  lastAnswer = appState() === 'active' ? { serverTime: serverNow(), at: performance.now() } : null;
}

function forgetLastAnswer() {
  lastAnswer = null;
}

function correctPhoneClock(written: number, sentAt: number): void {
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
