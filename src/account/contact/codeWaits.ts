import { minutesAndSeconds, otpResetLabel } from '@/core/signIn/otpTexts';

/** What a code step waits for, in whole seconds; 0 where nothing is left to wait for. `otpRequests` decides how long. */
export interface CodeWaits {
  /** A code is out. */
  hasCode: boolean;
  /** Until the code lapses. */
  remainingSeconds: number;
  /** Until another code may be asked for. */
  retrySeconds: number;
  /** Until any code may be entered again, after too many wrong ones. */
  lockSeconds?: number;
  /** It is not known what became of the last step: that comes first, and waits for nothing. */
  recovering?: boolean;
}

/** The control below the code: what it says, and for how long it refuses presses. */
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
