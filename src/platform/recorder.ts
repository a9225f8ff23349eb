import type { Unsubscribe } from './types';

export interface Recording {
  uri: string | null;
  durationMs: number;
}

export interface Recorder {
  start(): Promise<void>;
  stop(): Promise<Recording>;
  /** Called every second with the length so far. */
  onProgress(listener: (durationMs: number) => void): Unsubscribe;
  /** Called when the system, a limit or the user has ended the recording. Call `stop` as usual to get the file. */
  onEnded(listener: () => void): Unsubscribe;
}

/** Does the recording: the phone's recorder or the browser's. */
export interface RecordingMachine {
  start(): void;
  /** Returns the file, even if the recording has ended by itself. */
  stop(): Promise<string | null>;
  /** 0 once the recording has ended. */
  lengthMs(): number;
}

/** The machine does not report its progress, and forgets its length at the end. So the length is read every second. */
export function createRecorder(machine: RecordingMachine): { recorder: Recorder; ended: () => void } {
  const progress = new Set<{ tell: (durationMs: number) => void }>();
  const ends = new Set<{ tell: () => void }>();
  let state: 'ready' | 'recording' | 'ended' = 'ready';
  let ticker: ReturnType<typeof setInterval> | undefined;
  let last = { lengthMs: 0, readAt: 0 };

  const readLength = () => {
    last = { lengthMs: machine.lengthMs(), readAt: performance.now() };
  };
  const end = () => {
    state = 'ended';
    clearInterval(ticker);
  };

  const recorder: Recorder = {
    async start() {
      machine.start();
      state = 'recording';
      readLength();
      ticker = setInterval(() => {
        readLength();
        for (const { tell } of progress) tell(last.lengthMs);
      }, 1_000);
    },
    async stop() {
      if (state === 'recording') readLength();
      end();
      return { uri: await machine.stop(), durationMs: last.lengthMs };
    },
    onProgress: (tell) => subscribe(progress, { tell }),
    onEnded: (tell) => subscribe(ends, { tell }),
  };

  const ended = () => {
    if (state !== 'recording') return; // Our own `stop` has ended the recording.
    // In the background the timer does not run, so the length since its last reading is added.
    last.lengthMs += performance.now() - last.readAt;
    end();
    for (const { tell } of ends) tell();
  };
  return { recorder, ended };
}

function subscribe<T>(all: Set<T>, entry: T): Unsubscribe {
  all.add(entry);
  return () => void all.delete(entry);
}
