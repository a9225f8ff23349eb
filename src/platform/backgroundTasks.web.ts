/*
 * Keeps the task callbacks by name and runs one when a test sends a 'task' event with its name.
 * Starting updates or a geofence rejects, while stopping resolves without effect and the running
 * checks give false, so callers can stop and ask without knowing the platform.
 */
import type { BackgroundUpdates, GeofenceRegion, TaskEvent } from './backgroundTasks';
import { onTestEvent } from './testDevice';

const tasks = new Map<string, (event: TaskEvent) => Promise<void>>();
// An event for a name without a task is ignored. A missing error becomes null, as `TaskEvent`
// requires.
onTestEvent('task', ({ name, data, error = null }) => tasks.get(name)?.({ data, error }));

/** Only tests run these tasks: browsers start nothing without a page. */
export function defineTask(name: string, run: (event: TaskEvent) => Promise<void>): void {
  tasks.set(name, run);
}

export function isTaskDefined(name: string): boolean {
  return tasks.has(name);
}

export async function startBackgroundUpdates(_task: string, _options: BackgroundUpdates): Promise<void> {
  throw new Error('Browsers have no background updates.');
}

export async function startGeofence(_task: string, _region: GeofenceRegion): Promise<void> {
  throw new Error('Browsers have no geofences.');
}

export async function stopBackgroundUpdates(_task: string): Promise<void> {}
export async function stopGeofence(_task: string): Promise<void> {}

export async function backgroundUpdatesRunning(_task: string): Promise<boolean> {
  return false;
}

export async function geofenceRunning(_task: string): Promise<boolean> {
  return false;
}
