import type { Unsubscribe } from './types';

const retries = new Set<() => void>();

/** Hears when there is reason to ask for a picture again that could not be loaded. */
export function onPictureRetry(retry: () => void): Unsubscribe {
  retries.add(retry);
  return () => {
    retries.delete(retry);
  };
}

/** The user wants the page anew, or another picture has just come. */
export function retryBrokenPictures(): void {
  for (const retry of [...retries]) retry();
}
