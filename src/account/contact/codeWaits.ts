import { minutesAndSeconds, otpResetLabel } from '@/core/signIn/otpTexts';

/** The waits of a page where a code is entered, in whole seconds. 0: no wait. `otpRequests` sets how long they are. */
export interface CodeWaits {
  /** A code has been sent. */
  hasCode: boolean;
  /** Until the code expires. */
  remainingSeconds: number;
  /** Until another code may be requested. */
  retrySeconds: number;
  /** Until codes may be entered again, after too many wrong ones. */
  lockSeconds?: number;
  /** The outcome of the last step is unknown. The user can ask for it at once. */
  recovering?: boolean;
}

/** The button below the code: its text, and for how long it is disabled. */
export function codeResetControl(waits: CodeWaits): { label: string; waitSeconds: number } {
  const { hasCode, remainingSeconds, retrySeconds, lockSeconds = 0, recovering = false } = waits;
  if (recovering) return { label: 'Thử lại', waitSeconds: 0 };
  if (lockSeconds > 0) return { label: otpResetLabel(0, 0, lockSeconds), waitSeconds: lockSeconds };

  const waitSeconds = Math.max(remainingSeconds, retrySeconds);
  const countsCode = hasCode && remainingSeconds > 0 && remainingSeconds >= retrySeconds;
  if (countsCode) return { label: otpResetLabel(remainingSeconds), waitSeconds };
  if (retrySeconds > 0) return { label: `Yêu cầu lại sau ${minutesAndSeconds(waitSeconds)}`, waitSeconds };
  return { label: 'Yêu cầu lại mã xác minh', waitSeconds };
}
