let time = Date.now();
let readAt = performance.now();

/**
 * The app's own time, in epoch ms, for its waits and expiry times. If the phone's clock is set back while the app runs,
 * this time goes on, so that no wait becomes longer.
 */
export function steadyNow(): number {
  const now = performance.now();
  time = Math.max(Date.now(), time + now - readAt);
  readAt = now;
  return Math.floor(time);
}

/** A moment that was stored at `savedAt`. If the phone's clock was set back since then, the moment is moved back, too. */
export function restoredMoment(moment: number, savedAt: number): number {
  return moment - Math.max(0, savedAt - steadyNow());
}
