import { appState, onAppState } from '@/platform/appState';
import { steadyNow } from '../clock/steadyNow';

interface RepeatedRead<Answer> {
  /** `failures`: how many reads in a row have failed until now. */
  read(signal: AbortSignal, failures: number): Promise<Answer>;
  take(answer: Answer): void;
  onFailure?(): void;
  /** The wait before the next read, after so many failures in a row (0 after an answer). Null: no further read. */
  pauseMs(failures: number): number | null;
  firstPauseMs?: number;
}

/**
 * Options for a read that its caller repeats: `apiClient` does not repeat it as well, and shows the user only the third
 * failure in a row.
 */
export const repeatedByCaller = (failures: number) => ({
  skipTransientReadRetry: true,
  skipNetworkNotice: failures !== 2,
});

/**
 * Reads the same thing again and again, one read at a time, until the returned function is called. Pauses while the app
 * is in the background. On return it reads at once if a read was interrupted or has become due.
 */
export function startRepeatedRead<Answer>(options: RepeatedRead<Answer>): () => void {
  const { read, take, onFailure, pauseMs, firstPauseMs = 0 } = options;
  let failures = 0;
  let dueAt: number | null = steadyNow() + firstPauseMs;
  let running: AbortController | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const waitForTurn = () => {
    clearTimeout(timer);
    if (dueAt === null || running || appState() !== 'active') return;
    timer = setTimeout(run, Math.max(0, dueAt - steadyNow()));
  };

  const run = async () => {
    const own = new AbortController();
    running = own;
    const answer = await read(own.signal, failures).then(
      (value) => ({ value }),
      () => null,
    );
    if (own.signal.aborted) return;
    running = null;
    failures = answer ? 0 : failures + 1;
    const pause = pauseMs(failures);
    dueAt = pause === null ? null : steadyNow() + pause;
    waitForTurn();
    if (answer) take(answer.value);
    else onFailure?.();
  };

  const rest = () => {
    clearTimeout(timer);
    if (running) dueAt = 0;
    running?.abort();
    running = null;
  };

  const stopListening = onAppState((state) => (state === 'active' ? waitForTurn() : rest()));
  waitForTurn();
  return () => {
    stopListening();
    rest();
  };
}
