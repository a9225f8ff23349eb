import type { VoiceCall } from './voiceCall';

/** Why a call has no sound for a while. */
export type CallInterruption = 'reconnecting' | 'peerLeft';

const LONGEST_PHASE_MS = 3_600_000;
const UNKNOWN_PHASE_MS = 45_000;
const INTERRUPTION_LIMIT_MS = 15_000;

interface CallLimits {
  /** The call's present phase (ringing, connecting or talking) has lasted too long. */
  onOverdue(): void;
  /** The call was interrupted for too long. */
  onCutOff(): void;
}

/** Reports when the running call exceeds one of its limits. */
export function createCallTimers({ onOverdue, onCutOff }: CallLimits) {
  let deadline: ReturnType<typeof setTimeout> | undefined;
  let grace: ReturnType<typeof setTimeout> | undefined;
  const interruptions = new Set<CallInterruption>();

  return {
    /** Starts the timer of the present phase. Both times come from the server, so the phone's clock does not matter. */
    expect({ deadlineAt, serverNow }: VoiceCall) {
      clearTimeout(deadline);
      const leftMs = Date.parse(deadlineAt) - Date.parse(serverNow);
      const waitMs = Number.isNaN(leftMs) ? UNKNOWN_PHASE_MS : Math.min(Math.max(0, leftMs), LONGEST_PHASE_MS);
      deadline = setTimeout(onOverdue, waitMs);
    },

    /** A second interruption does not restart the timer of the first. */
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
