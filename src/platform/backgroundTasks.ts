import * as Location from 'expo-location';
import * as TaskManager from 'expo-task-manager';
import { toPositions } from './devicePosition';
import { backgroundLocationPermission } from './location';

export interface TaskEvent {
  data: unknown;
  error: { code: string | number; message: string } | null;
}

export interface BackgroundUpdates {
  timeInterval: number; // ms
  distanceInterval: number; // m
  deferredUpdatesInterval: number; // ms
  notificationTitle: string;
  notificationBody: string;
}

export interface GeofenceRegion {
  identifier: string;
  latitude: number;
  longitude: number;
  radius: number; // m
}

/** Must be called while a module loads: Android may start the app without a screen, just to run a task. */
export function defineTask(name: string, run: (event: TaskEvent) => Promise<void>): void {
  TaskManager.defineTask<TaskData>(name, ({ data, error }) => {
    const locations = data?.locations;
    return run({ data: locations ? { locations: toPositions(locations) } : data, error });
  });
}

/** What the phone passes to the tasks started here; null if there is an error. */
type TaskData = { locations?: Location.LocationObject[] } | null;

export function isTaskDefined(name: string): boolean {
  return TaskManager.isTaskDefined(name);
}

/** The task receives `{ locations: Position[] }`. Rejects unless the app is in the foreground. */
export async function startBackgroundUpdates(task: string, options: BackgroundUpdates): Promise<void> {
  const { notificationTitle, notificationBody, ...intervals } = options;
  await Location.startLocationUpdatesAsync(task, {
    ...intervals,
    accuracy: Location.Accuracy.High,
    activityType: Location.ActivityType.AutomotiveNavigation,
    mayShowUserSettingsDialog: false,
    pausesUpdatesAutomatically: false,
    showsBackgroundLocationIndicator: true,
    foregroundService: { notificationTitle, notificationBody, killServiceOnDestroy: true },
  });
}

export async function stopBackgroundUpdates(task: string): Promise<void> {
  await Location.stopLocationUpdatesAsync(task);
}

export async function backgroundUpdatesRunning(task: string): Promise<boolean> {
  return Location.hasStartedLocationUpdatesAsync(task);
}

/** Replaces the task's region. When the phone enters it, the task receives `{ eventType: 1, region }`. */
export async function startGeofence(task: string, region: GeofenceRegion): Promise<void> {
  await Location.startGeofencingAsync(task, [{ ...region, notifyOnEnter: true, notifyOnExit: false }]);
}

export async function stopGeofence(task: string): Promise<void> {
  if (await geofencesAllowed()) await Location.stopGeofencingAsync(task);
}

export async function geofenceRunning(task: string): Promise<boolean> {
  return (await geofencesAllowed()) && Location.hasStartedGeofencingAsync(task);
}

/** Without the background permission every call of the package about geofences throws, even "is it running". */
async function geofencesAllowed() {
  return (await backgroundLocationPermission()).granted;
}
