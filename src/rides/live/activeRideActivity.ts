import { rideActivity } from '@/platform/rideActivity';
import type { ActiveRideActivitySnapshot } from './rideActivitySnapshot';

const REMEMBERED_ENDS = 32;

let shown: { activityId: string; text: string } | null = null;
/** Activities that have ended. A late snapshot must not show them again. */
const endedIds = new Set<string>();

let lastTask: Promise<unknown> = Promise.resolve();

/** Calls the phone one after the other, in order. Answers false if the call fails. */
function inTurn(task: () => Promise<boolean>): Promise<boolean> {
  const answer = lastTask.then(task).catch(() => false);
  lastTask = answer;
  return answer;
}

/**
 * Shows or updates the activity. Also answers true if there is nothing to do: this snapshot is on display, the activity
 * has ended, or `isCurrent` says that a newer snapshot follows.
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

/** Ends the activity with this id, which then cannot be shown again. Without an id, ends the one on display. */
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
