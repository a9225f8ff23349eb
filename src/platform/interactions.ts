/** If the end of a transition is never reported, the waiting work runs after this time. */
const LONGEST_TRANSITION_MS = 1_000;

interface TransitionEvent {
  target?: string;
  data: { closing: boolean };
}

const arrivingScreens = new Map<string | undefined, ReturnType<typeof setTimeout>>();
const waiting = new Set<() => void>();

/** For the `screenListeners` of the navigators: only they know when a transition ends. */
export const transitionListeners = {
  transitionStart({ target, data }: TransitionEvent): void {
    if (data.closing) return;
    clearTimeout(arrivingScreens.get(target));
    arrivingScreens.set(
      target,
      setTimeout(() => hasArrived(target), LONGEST_TRANSITION_MS),
    );
  },
  transitionEnd({ target, data }: TransitionEvent): void {
    if (!data.closing) hasArrived(target);
  },
};

function hasArrived(screen: string | undefined) {
  clearTimeout(arrivingScreens.get(screen));
  arrivingScreens.delete(screen);
  if (arrivingScreens.size > 0) return;
  const ready = [...waiting];
  waiting.clear();
  for (const goOn of ready) goOn();
}

/**
 * Runs after the screen transition, one frame and a zero timer, so that heavy work does not disturb the animation.
 * Returns the function that cancels this.
 */
export function afterInteractions(run: () => void): () => void {
  let frame = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const runWhenStill = () => {
    frame = requestAnimationFrame(() => {
      timer = setTimeout(() => {
        if (arrivingScreens.size > 0) waiting.add(runWhenStill);
        else run();
      }, 0);
    });
  };
  runWhenStill();

  return () => {
    waiting.delete(runWhenStill);
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
