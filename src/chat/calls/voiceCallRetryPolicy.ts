import { answerStatus } from '@/core/api/apiErrors';
import { callIsFinished, type VoiceCall } from './voiceCall';

/** Counts the failed calls per ride and phone number. After two of them, the phone's own dialler is offered. */
export interface VoiceCallRetryPolicy {
  shouldOfferPhone(rideId: string, phone: string | null | undefined): boolean;
  /** To be called before an outgoing call is placed. */
  begin(callId: string, rideId: string, phone: string | null | undefined): void;
  observe(call: VoiceCall): void;
  /**
   * How the call ended. Only the first report of a call counts, and a call that was connected never counts as failed.
   */
  finish(callId: string, failed: boolean): void;
  clear(): void;
}

interface Attempt {
  key: string;
  connected: boolean;
  settled: boolean;
}

const FAILURES_BEFORE_PHONE = 2;
const REMEMBERED = 30;

export function createVoiceCallRetryPolicy(): VoiceCallRetryPolicy {
  const failures = new Map<string, number>();
  const attempts = new Map<string, Attempt>();

  const finish = (callId: string, failed: boolean) => {
    const attempt = attempts.get(callId);
    if (!attempt || attempt.settled) return;
    attempt.settled = true;
    const { key, connected } = attempt;
    if (connected) failures.delete(key);
    else if (failed) setLatest(failures, key, Math.min(FAILURES_BEFORE_PHONE, (failures.get(key) ?? 0) + 1));
  };

  return {
    shouldOfferPhone: (rideId, phone) => failures.get(keyOf(rideId, phone)) === FAILURES_BEFORE_PHONE,
    begin: (callId, rideId, phone) =>
      setLatest(attempts, callId, { key: keyOf(rideId, phone), connected: false, settled: false }),
    observe(call) {
      const attempt = attempts.get(call.id);
      if (!attempt) return;
      if (call.status === 'ACTIVE' || call.connectedAt !== null) {
        attempt.connected = true;
        failures.delete(attempt.key);
      }
      if (callIsFinished(call)) finish(call.id, ['MISSED', 'DECLINED', 'FAILED'].includes(call.status));
    },
    finish,
    clear() {
      failures.clear();
      attempts.clear();
    },
  };
}

/** Whether a call that could not be placed counts as failed. A refusal by the server does not. */
export function isVoiceCallStartFailure(error: unknown): boolean {
  const status = answerStatus(error) ?? (error as { status?: number } | null)?.status;
  return status === undefined || status >= 500;
}

const keyOf = (rideId: string, phone: string | null | undefined) => `${rideId}:${phone?.trim() ?? ''}`;

/** Adds the entry as the newest one. If there are too many, the oldest is removed. */
function setLatest<Value>(entries: Map<string, Value>, key: string, value: Value) {
  entries.delete(key);
  entries.set(key, value);
  if (entries.size > REMEMBERED) entries.delete([...entries.keys()][0]);
}
