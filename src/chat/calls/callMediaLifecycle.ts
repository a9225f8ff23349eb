/** The steps that start and stop the sound of a call. */
export interface CallMediaSteps {
  startAudio(): Promise<void>;
  stopAudio(): Promise<void>;
  connect(): Promise<void>;
  enableMicrophone(): Promise<void>;
  /** Stops local and remote tracks at once. */
  stopTracks(): void;
  disconnect(): Promise<void>;
  removeListeners(): void;
}

export interface CallMediaLifecycle {
  readonly closed: boolean;
  /** Connects only once, however often it is called. If `close` interrupts it, it ends without an error. */
  connect(): Promise<void>;
  /** Runs a step that changes something during the call, such as muting. */
  control(step: () => Promise<void>): Promise<void>;
  /** Resolves when everything is released, or after a time limit. Never rejects. */
  close(): Promise<void>;
}

const CLOSED_TEXT = 'Cuộc gọi đã kết thúc.';

/** Runs the steps of one call. Whichever step `close` interrupts, no microphone and no sound stays on. */
export function createCallMediaLifecycle(steps: CallMediaSteps, releaseTimeoutMs = 2_000): CallMediaLifecycle {
  let closed = false;
  let connecting: Promise<void> | undefined;
  let closing: Promise<void> | undefined;
  const controls = new Set<Promise<unknown>>();

  async function release() {
    attempt(steps.stopTracks);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const givenUp = new Promise<void>((resolve) => {
      timer = setTimeout(resolve, releaseTimeoutMs);
    });
    await Promise.race([Promise.all([settled(steps.disconnect), settled(steps.stopAudio)]), givenUp]);
    clearTimeout(timer);
  }

  async function connectOnce() {
    try {
      await steps.startAudio();
      if (!closed) await steps.connect();
      if (!closed) await steps.enableMicrophone();
    } catch (error) {
      closed = true;
      throw error;
    } finally {
      if (closed) {
        attempt(steps.removeListeners);
        await release();
      }
    }
  }

  async function runControl(step: () => Promise<void>) {
    try {
      await step();
    } finally {
      if (closed) await release(); // The step may have switched something on after the close.
    }
  }

  async function closeOnce() {
    closed = true;
    attempt(steps.removeListeners);
    const running = [...controls];
    const released = release();
    if (running.length === 0) return released;
    await Promise.allSettled([released, ...running]);
    await release();
  }

  return {
    get closed() {
      return closed;
    },
    async connect() {
      if (closed) throw new Error(CLOSED_TEXT);
      connecting ??= connectOnce();
      return connecting;
    },
    async control(step) {
      if (closed) throw new Error(CLOSED_TEXT);
      const running = runControl(step);
      controls.add(running);
      try {
        await running;
      } finally {
        controls.delete(running);
      }
    },
    close() {
      closing ??= closeOnce();
      return closing;
    },
  };
}

function attempt(step: () => void) {
  try {
    step();
  } catch {
    // The other steps must run all the same.
  }
}

const settled = async (step: () => Promise<void>) => {
  try {
    await step();
  } catch {
    // As in `attempt`.
  }
};
