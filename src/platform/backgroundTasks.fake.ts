/*
 * Remembers by task name which background updates and geofences run, and records each successful
 * start for tests. It refuses updates that start in the background and geofences without the
 * background permission. A reset of the test device forgets all of them.
 */
import { appState } from './appState';
import type { BackgroundUpdates, GeofenceRegion } from './backgroundTasks';
import { backgroundLocationPermission } from './location';
import { failOrHang, onTestReset, record, testSetting } from './testDevice';

export { defineTask, isTaskDefined } from './backgroundTasks.web';

const updates = new Set<string>();
const geofences = new Set<string>();
onTestReset(() => {
  updates.clear();
  geofences.clear();
});

export async function startBackgroundUpdates(task: string, { notificationTitle }: BackgroundUpdates): Promise<void> {
  if (appState() === 'background') throw new Error('Background updates start in the foreground only.');
  // A second start of the same task is recorded again, but one stop still ends it.
  updates.add(task);
  record('backgroundUpdates', notificationTitle);
}

export async function stopBackgroundUpdates(task: string): Promise<void> {
  updates.delete(task);
}

export async function backgroundUpdatesRunning(task: string): Promise<boolean> {
  return updates.has(task);
}

export async function startGeofence(task: string, region: GeofenceRegion): Promise<void> {
  if (!(await backgroundLocationPermission()).granted) throw new Error('Geofences need the background permission.');
  // Comes before the task is added, so a start that fails or hangs here leaves no new geofence
  // behind.
  await failOrHang(testSetting('geofences'));
  geofences.add(task);
  record('geofences', region);
}

export async function stopGeofence(task: string): Promise<void> {
  geofences.delete(task);
}

export async function geofenceRunning(task: string): Promise<boolean> {
  // If the permission is withdrawn, the task stays in the set but no longer counts as running.
  return geofences.has(task) && (await backgroundLocationPermission()).granted;
}
