/** Where a one-time code comes from and who checks it. */
export interface CodeSource {
  /** Whether a code may be entered. */
  isReady: boolean;
  /** How long the code is still valid, as far as known. */
  remainingSeconds: number;
  /** Sends a code; a text says why none was sent, null that somebody else says it. */
  request(signal: AbortSignal): Promise<true | string | null>;
  verify(code: string, signal: AbortSignal): Promise<void>;
  /** False: the code that was sent is still good. */
  mayRequest(): Promise<boolean>;
}
