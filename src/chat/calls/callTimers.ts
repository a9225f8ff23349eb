import type { VoiceCall } from './voiceCall';

/** What cuts a call's sound for a while. */
export type CallInterruption = 'reconnecting' | 'peerLeft';

const LONGEST_PHASE_MS = 3_600_000;
const UNKNOWN_PHASE_MS = 45_000;
const INTERRUPTION_LIMIT_MS = 15_000;

interface CallLimits {
  /** Its phase has lasted as long as it may. */
  onOverdue(): void;
  /** It stayed interrupted. */
  onCutOff(): void;
}

/** Watches over the running call. */
export function createCallTimers({ onOverdue, onCutOff }: CallLimits) {
  let deadline: ReturnType<typeof setTimeout> | undefined;
  let grace: ReturnType<typeof setTimeout> | undefined;
  const interruptions = new Set<CallInterruption>();

  return {
    /** Counts from now, by the server's own clock. */
    expect({ deadlineAt, serverNow }: VoiceCall) {
      clearTimeout(deadline);
      const leftMs = Date.parse(deadlineAt) - Date.parse(serverNow);
      const waitMs = Number.isNaN(leftMs) ? UNKNOWN_PHASE_MS : Math.min(Math.max(0, leftMs), LONGEST_PHASE_MS);
      deadline = setTimeout(onOverdue, waitMs);
    },

    /** A second interruption does not prolong the first. */
    interrupt(reason: CallInterruption) {
      if (interruptions.size === 0) grace = setTimeout(onCutOff, INTERRUPTION_LIMIT_MS);
      interruptions.add(reason);
    },

    resume(reason: CallInterruption) {
      interruptions.delete(reason);
      if (interruptions.size === 0) clearTimeout(grace);
    },

    stop() {
      clearTimeout(deadline);
      clearTimeout(grace);
      interruptions.clear();
    },
  };
}
