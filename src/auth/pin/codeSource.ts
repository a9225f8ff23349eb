/** Where a one-time code comes from and who checks it. */
export interface CodeSource {
  /** Whether a code may be entered. */
  isReady: boolean;
  /** Until the code expires, as far as that is known. */
  remainingSeconds: number;
  /** Sends a code. Returns true, or a text that says why none was sent, or null if the user need not be told. */
  request(signal: AbortSignal): Promise<true | string | null>;
  verify(code: string, signal: AbortSignal): Promise<void>;
  /** False if the code that was sent is still valid. */
  mayRequest(): Promise<boolean>;
}
