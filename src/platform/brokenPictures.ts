import type { Unsubscribe } from './types';

const retries = new Set<() => void>();

/** Calls `retry` whenever a picture that could not be loaded should be requested again. */
export function onPictureRetry(retry: () => void): Unsubscribe {
  retries.add(retry);
  return () => {
    retries.delete(retry);
  };
}

/** To be called when the user refreshes the page, or another picture has just been loaded. */
export function retryBrokenPictures(): void {
  for (const retry of [...retries]) retry();
}
