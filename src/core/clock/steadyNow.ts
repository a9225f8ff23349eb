let time = Date.now();
let readAt = performance.now();

/**
 * The app's now, in epoch ms, for its own waits and validities. Phones put their clock right while an app runs. When it is
 * set back, this time goes on, so that no wait becomes longer than it was meant to be.
 */
export function steadyNow(): number {
  const now = performance.now();
  time = Math.max(Date.now(), time + now - readAt);
  readAt = now;
  return Math.floor(time);
}

/** A moment that the phone stored at `savedAt`. If its clock was set back since, the moment moves with it. */
export function restoredMoment(moment: number, savedAt: number): number {
  return moment - Math.max(0, savedAt - steadyNow());
}
