import type { ProfileReviewView } from './riderReviewModel';

type Listener = (view?: ProfileReviewView) => void;

const listeners = new Set<Listener>();

/**
 * Calls the listener with each newer review, or without one if the server may have one. Returns the function that
 * unsubscribes.
 */
export function subscribeRiderReview(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** To be called after a change of the rider's profile: with the new review, or without one if it is not known. */
export function emitRiderReview(view?: ProfileReviewView): void {
  for (const listener of [...listeners]) listener(view);
}
