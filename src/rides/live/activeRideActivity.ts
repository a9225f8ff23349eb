import { rideActivity } from '@/platform/rideActivity';
import type { ActiveRideActivitySnapshot } from './rideActivitySnapshot';

const REMEMBERED_ENDS = 32;

let shown: { activityId: string; text: string } | null = null;
/** Ended for good: a late snapshot must not bring one back. */
const endedIds = new Set<string>();

let lastTask: Promise<unknown> = Promise.resolve();

/** The phone gets one call at a time, in the order in which they were made. A failed call answers false. */
function inTurn(task: () => Promise<boolean>): Promise<boolean> {
  const answer = lastTask.then(task).catch(() => false);
  lastTask = answer;
  return answer;
}

/**
 * Shows the activity, or brings it up to date. True also when there is nothing to do: it is shown like this already,
 * it has ended, or `isCurrent` says that a newer snapshot is on its way.
 */
export async function syncActiveRideActivity(
  snapshot: ActiveRideActivitySnapshot,
  isCurrent: () => boolean = () => true,
): Promise<boolean> {
  const activityId = snapshot.activityId ?? snapshot.rideId;
  if (!activityId) return false;
  const isHistory = () => !isCurrent() || endedIds.has(activityId);
  if (isHistory()) return true;

  const text = JSON.stringify(snapshot);
  return inTurn(async () => {
    if (isHistory() || shown?.text === text) return true;
    const synced = await rideActivity.sync(snapshot);
    if (synced) shown = { activityId, text };
    return synced;
  });
}

/** Ends the activity with this id, for good; without an id the one that is shown. */
export function endActiveRideActivity(activityId?: string): Promise<boolean> {
  if (activityId) {
    endedIds.add(activityId);
    const [oldest] = endedIds;
    if (endedIds.size > REMEMBERED_ENDS) endedIds.delete(oldest);
  }
  return inTurn(async () => {
    if (activityId && shown && shown.activityId !== activityId) return true;
    const ended = await rideActivity.end(activityId ?? shown?.activityId);
    if (ended) shown = null;
    return ended;
  });
}
