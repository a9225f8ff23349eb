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

/** Call it while the module loads: Android may start the app without any screen, just to run a task. */
export function defineTask(name: string, run: (event: TaskEvent) => Promise<void>): void {
  TaskManager.defineTask<TaskData>(name, ({ data, error }) => {
    const locations = data?.locations;
    return run({ data: locations ? { locations: toPositions(locations) } : data, error });
  });
}

/** What the phone hands to the tasks that this file starts; nothing beside an error. */
type TaskData = { locations?: Location.LocationObject[] } | null;

export function isTaskDefined(name: string): boolean {
  return TaskManager.isTaskDefined(name);
}

/** Delivers `{ locations: Position[] }` to the task. Rejects unless the app is in the foreground. */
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

/** Replaces the task's region. The task receives `{ eventType: 1, region }` when the phone enters it. */
export async function startGeofence(task: string, region: GeofenceRegion): Promise<void> {
  await Location.startGeofencingAsync(task, [{ ...region, notifyOnEnter: true, notifyOnExit: false }]);
}

export async function stopGeofence(task: string): Promise<void> {
  if (await geofencesAllowed()) await Location.stopGeofencingAsync(task);
}

export async function geofenceRunning(task: string): Promise<boolean> {
  return (await geofencesAllowed()) && Location.hasStartedGeofencingAsync(task);
}

/** Without the background permission the package throws at every call about geofences, even at "is it running". */
async function geofencesAllowed() {
  return (await backgroundLocationPermission()).granted;
}
