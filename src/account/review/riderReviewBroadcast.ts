import type { ProfileReviewView } from './riderReviewModel';

type Listener = (view?: ProfileReviewView) => void;

const listeners = new Set<Listener>();

/** Hears of each newer review, and without a view that the server may have one. Answers the function that ends it. */
export function subscribeRiderReview(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** After a change of the rider's profile: with the review it brought, or without one where that is not known. */
export function emitRiderReview(view?: ProfileReviewView): void {
  for (const listener of [...listeners]) listener(view);
}
