/** Keeps the popup queue for one flow that shows several popups. */
export interface PopupSequence {
  readonly finished: Promise<void>;
  /** The flow must call this however it ends, after its last popup has closed and the pause has passed. */
  release(): void;
}

let active: PopupSequence | null = null;
const listeners = new Set<() => void>();

/** Waits until no other flow holds the queue, then takes it. */
export async function acquirePopupSequence(): Promise<PopupSequence> {
  while (active) await active.finished; // another waiting flow may have taken the queue first
  const sequence = createSequence();
  setActive(sequence);
  return sequence;
}

export function activePopupSequence(): PopupSequence | null {
  return active;
}

export function isPopupSequenceActive(): boolean {
  return active !== null;
}

/** Calls the listener whenever a sequence starts or ends. */
export function subscribePopupSequences(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function createSequence(): PopupSequence {
  let finish = () => {};
  const finished = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const sequence: PopupSequence = {
    finished,
    release() {
      if (active !== sequence) return;
      setActive(null);
      finish();
    },
  };
  return sequence;
}

function setActive(sequence: PopupSequence | null) {
  active = sequence;
  for (const listener of [...listeners]) listener();
}
