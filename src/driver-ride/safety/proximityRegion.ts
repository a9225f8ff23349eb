import { type GeofenceRegion, geofenceRunning, startGeofence, stopGeofence } from '@/platform/backgroundTasks';
import { failAfter, resolveWithin } from '@/platform/resolveWithin';

export const RIDE_PROXIMITY_TASK = 'kivra-ride-proximity-v1';
export const PHONE_LIMIT_MS = 5_000;

/** What this run of the app has asked the phone to watch. The phone itself does not say where its region lies. */
let watched: GeofenceRegion | null = null;

/** False also after a restart of the app: the region is then set again, because its point may have moved. */
export async function isWatched({ identifier, latitude, longitude }: GeofenceRegion): Promise<boolean> {
  const isSamePlace =
    watched?.identifier === identifier && watched.latitude === latitude && watched.longitude === longitude;
  return isSamePlace && resolveWithin(geofenceRunning(RIDE_PROXIMITY_TASK), PHONE_LIMIT_MS, false);
}

/** From now on, the phone tells the task when the driver enters the region. It replaces the region before it. */
export async function watchRegion(region: GeofenceRegion): Promise<void> {
  watched = null;
  await failAfter(PHONE_LIMIT_MS, startGeofence(RIDE_PROXIMITY_TASK, region));
  watched = region;
}

/** Never fails. */
export async function stopWatching(): Promise<void> {
  watched = null;
  await resolveWithin(stopGeofence(RIDE_PROXIMITY_TASK), PHONE_LIMIT_MS, undefined);
}

/** The phone has dropped the region, and does not set it again by itself. */
export function forgetWatched(): void {
  watched = null;
}
