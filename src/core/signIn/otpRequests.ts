import { AxiosHeaders, CanceledError, isAxiosError } from 'axios';
import { resolveWithin } from '@/platform/resolveWithin';
import { storage } from '@/platform/storage';
import { wasRefused } from '../api/apiErrors';
import { restoredMoment, steadyNow } from '../clock/steadyNow';
import { wasNeverSent } from '../network/actionFailures';

/** The state of a one-time code as the server keeps it. Its remaining validity is `expiresAt` minus `serverTime`. */
export interface OtpState {
  status: 'ACTIVE' | 'PENDING' | 'EXPIRED' | 'UNAVAILABLE';
  expiresAt: string | null;
  serverTime: string;
}
export type OtpAvailabilityState = OtpState;

const OTP_STATUSES: unknown[] = ['ACTIVE', 'PENDING', 'EXPIRED', 'UNAVAILABLE'];

/** Whether an answer tells the state of a code. */
export const isOtpState = (answer: OtpState | null | undefined): answer is OtpState =>
  OTP_STATUSES.includes(answer?.status);

/** The answer to a request for a code. Each kind of request has some of these fields. */
export interface OtpRequestResult {
  /** The code of a PIN reset was sent. */
  sent?: boolean;
  /** Identifies the code, and is sent back together with it. */
  challenge?: string;
  expiresAt?: string;
  serverTime?: string;
  /** Seconds until another code may be requested. */
  retryAfterSec?: number;
  otpState?: OtpState;
  delivery?: 'ADMIN' | 'SMS' | 'FIXED_CODE';
  /** The code travels through a text-message gateway, which may report a failure later. */
  smsGateway?: boolean;
}

interface RememberedAnswer {
  /** What the code is for, besides the key: a new address, or the session. The answer is given only for the same. */
  binding: string;
  value: OtpRequestResult;
  receivedAt: number;
}

export const OTP_REQUEST_WINDOW_MS = 300_000;
const COOLDOWNS_KEY = '@zuvo:otp-request-cooldowns:v1';
const SAVED_AT_KEY = '@zuvo:otp-request-cooldowns-saved-at:v1';
const MOST_COOLDOWNS = 100;
const LONGEST_STORED_WAIT_MS = 24 * 3_600_000;
const LONGEST_LOCK_MS = 30 * 60_000;

/** Deadlines: the key of a request has the end of its window, its `lockKey` the end of the lock after wrong codes. */
const cooldowns = new Map<string, number>();
const answers = new Map<string, RememberedAnswer>(); // only of this run, and removed with their windows
const onTheirWay = new Map<string, { binding: string; answer: Promise<OtpRequestResult> }>();
const listeners = new Set<() => void>();
let loading: Promise<void> | undefined;
let lastWrite: Promise<void> = Promise.resolve();

export const otpRequestKey = (purpose: string, role: string, subject: string) => [purpose, role, subject].join(':');
const lockKey = (key: string) => `${key}:lock`;

/**
 * Requests only one code per key and window, so that a second tap, a screen opened twice or a restart sends no second
 * code. A repeated request gets the answer to the first one. It fails as a cancellation if its `binding` differs, or if
 * the answer is not known any more. The window stays after a failure, too, and gets longer if the server asks for that.
 * Only a request that never left the phone ends it.
 */
export async function requestOtpOnce<Answer extends OtpRequestResult>(
  key: string,
  binding: string,
  send: () => Promise<Answer>,
  signal?: AbortSignal,
): Promise<Answer> {
  await hydrateOtpRequests();
  if (signal?.aborted) throw new CanceledError();

  const earlier = onTheirWay.get(key);
  if (earlier?.binding === binding) return earlier.answer as Promise<Answer>;
  if (otpRequestDeadline(key)) {
    const answer = answers.get(key);
    if (answer?.binding !== binding) throw new CanceledError();
    return agedBy(Math.max(0, steadyNow() - answer.receivedAt), answer.value as Answer);
  }

  const answer = openWindow(key, send);
  const isNewest = () => onTheirWay.get(key)?.answer === answer;
  onTheirWay.set(key, { binding, answer });
  try {
    const value = await answer;
    if (isNewest() && !signal?.aborted) answers.set(key, { binding, value, receivedAt: steadyNow() });
    return value;
  } catch (error) {
    const waitMs = imposedWaitMs(error);
    if (waitMs > 0) await startCooldown(key, waitMs);
    if (wasNeverSent(error) && isNewest()) clearOtpRequestCooldown(key);
    throw error;
  } finally {
    if (isNewest()) onTheirWay.delete(key);
  }
}

async function openWindow<Answer>(key: string, send: () => Promise<Answer>): Promise<Answer> {
  answers.delete(key);
  await startCooldown(key, OTP_REQUEST_WINDOW_MS); // before sending: if the app ends now, the next run must wait, too
  return send();
}

/**
 * Loads the cooldowns of the last run, once. Call this before you change a cooldown: each change stores the whole list,
 * so cooldowns that were not loaded would be lost.
 */
export function hydrateOtpRequests(): Promise<void> {
  loading ??= loadCooldowns();
  return loading;
}

/** Resolves when no request of the key is running, and after `limitMs` at the latest. */
export async function otpRequestEnded(key: string, limitMs: number): Promise<void> {
  const request = onTheirWay.get(key);
  if (request) await resolveWithin(request.answer, limitMs, undefined);
}

/** Epoch ms until which no new code may be requested; 0 if one may be requested now. */
export function otpRequestDeadline(key: string): number {
  const deadline = cooldowns.get(key) ?? 0;
  return deadline > steadyNow() ? deadline : 0;
}

/** Epoch ms until which the server accepts no code, because too many were wrong; 0 if it accepts codes now. */
export const otpEntryDeadline = (key: string): number => otpRequestDeadline(lockKey(key));

/** Runs a request that checks a code. If the server then accepts no codes for a while, `otpEntryDeadline` tells how long. */
export async function runOtpCheck<Answer>(key: string, ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask();
  } catch (error) {
    // a server that is down may name a time, too, but that is no lock for codes
    const lockMs = wasRefused(error) ? Math.min(imposedWaitMs(error), LONGEST_LOCK_MS) : 0;
    await hydrateOtpRequests(); // or the next line would delete the stored waits of other codes
    if (lockMs > 0) void startCooldown(lockKey(key), lockMs);
    throw error;
  }
}

export const hasOtpRequestResult = (key: string) => answers.has(key);

/** Forgets the answer of this key: another request within its window is then cancelled, not answered. */
export function forgetOtpRequestResult(key: string): void {
  answers.delete(key);
}

/** Allows another code at once, even if the last request is still running. */
export function clearOtpRequestCooldown(key: string): void {
  onTheirWay.delete(key);
  drop(key);
  void saveCooldowns();
  notify();
}

/** Calls the listener after every change of the cooldowns. Returns the function that removes it. */
export function subscribeOtpRequests(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** If a longer one is running, that one stays. */
function startCooldown(key: string, waitMs: number): Promise<void> {
  for (const [other, deadline] of cooldowns) if (deadline <= steadyNow()) drop(other);
  cooldowns.set(key, Math.max(cooldowns.get(key) ?? 0, steadyNow() + waitMs));
  for (const oldest of cooldowns.keys()) {
    if (cooldowns.size <= MOST_COOLDOWNS) break;
    drop(oldest);
  }
  const saved = saveCooldowns();
  notify();
  return saved;
}

function drop(key: string): void {
  cooldowns.delete(key);
  answers.delete(key);
}

function notify(): void {
  for (const listener of [...listeners]) listener();
}

/** Never fails, because the cooldowns in memory count in this run. */
function saveCooldowns(): Promise<void> {
  const texts = { [COOLDOWNS_KEY]: JSON.stringify([...cooldowns]), [SAVED_AT_KEY]: String(steadyNow()) };
  lastWrite = lastWrite.then(() => storage.setMany(texts)).catch(() => {});
  return lastWrite;
}

async function loadCooldowns(): Promise<void> {
  const stored = await storage.getMany([COOLDOWNS_KEY, SAVED_AT_KEY]).catch(() => null);
  const savedAt = Number(stored?.[SAVED_AT_KEY]) || 0;
  for (const entry of parseList(stored?.[COOLDOWNS_KEY]).slice(-MOST_COOLDOWNS)) {
    if (!Array.isArray(entry) || entry.length !== 2) continue;
    const [key, storedDeadline] = entry;
    if (typeof key !== 'string' || typeof storedDeadline !== 'number') continue;
    const deadline = restoredMoment(storedDeadline, savedAt);
    const isRunning = deadline > steadyNow() && deadline <= steadyNow() + LONGEST_STORED_WAIT_MS;
    if (isRunning && deadline > (cooldowns.get(key) ?? 0)) cooldowns.set(key, deadline);
  }
  notify();
}

function parseList(stored: string | null | undefined): unknown[] {
  try {
    const list = JSON.parse(stored ?? '[]');
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

/** The remembered answer as the server would give it now: its validity and its waits are shorter by the elapsed time. */
function agedBy<Answer extends OtpRequestResult>(elapsedMs: number, answer: Answer): Answer {
  const later = <T extends { serverTime?: string }>(record: T): T => {
    const serverTime = Date.parse(record.serverTime ?? '');
    return Number.isNaN(serverTime)
      ? record
      : { ...record, serverTime: new Date(serverTime + elapsedMs).toISOString() };
  };
  const aged = { ...later(answer) };
  if (aged.otpState) aged.otpState = later(aged.otpState);
  if (aged.retryAfterSec) aged.retryAfterSec = Math.max(0, aged.retryAfterSec - Math.floor(elapsedMs / 1000));
  return aged;
}

/** The longest wait that a refusal names. There are three places for it. */
export function imposedWaitMs(error: unknown): number {
  if (!isAxiosError(error) || !error.response) return 0;
  const { data, headers } = error.response;
  const named = [
    data?.retryAfterSec,
    data?.lockedForSec,
    AxiosHeaders.from(headers as AxiosHeaders).get('Retry-After'),
  ];
  return Math.max(0, ...named.map(Number).filter(Number.isFinite)) * 1000;
}
