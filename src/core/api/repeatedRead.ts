import { appState, onAppState } from '@/platform/appState';
import { steadyNow } from '../clock/steadyNow';

interface RepeatedRead<Answer> {
  read(signal: AbortSignal): Promise<Answer>;
  take(answer: Answer): void;
  /** Without one, what was read last stays. */
  onFailure?(): void;
  /** The wait after an answer, or after so many failures in a row. Null: that was the last read. */
  pauseMs(failures: number): number | null;
  firstPauseMs?: number;
}

/**
 * Reads the same thing again and again, one read at a time, until the returned function ends it. It rests while the app
 * is in the background; what fell due meanwhile, or was cut off, is read on return.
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
    const answer = await read(own.signal).then(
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
