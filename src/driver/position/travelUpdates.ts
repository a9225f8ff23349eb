import { failAfter } from '@/core/api/resolveWithin';
import { backgroundUpdatesRunning, startBackgroundUpdates, stopBackgroundUpdates } from '@/platform/backgroundTasks';

export const RIDE_TRAVEL_TASK = 'kivra-ride-travel-v1';
const PHONE_LIMIT_MS = 5_000;

/** The ride for which the phone reports positions by itself, whichever app is in front. */
let recordedRideId: string | null = null;

export const isRideTravelTrackingRunning = (rideId: string): boolean => recordedRideId === rideId;
export const recordedRide = () => recordedRideId;

export function setRecordedRide(rideId: string | null): void {
  recordedRideId = rideId;
}

export const travelUpdatesRunning = () => failAfter(PHONE_LIMIT_MS, backgroundUpdatesRunning(RIDE_TRAVEL_TASK));

/** Fails unless the app is in the foreground. */
export async function startTravelUpdates(rideId: string): Promise<void> {
  const start = startBackgroundUpdates(RIDE_TRAVEL_TASK, {
    timeInterval: 5_000,
    distanceInterval: 0,
    deferredUpdatesInterval: 5_000,
    notificationTitle: 'Đang ghi quãng đường chuyến',
    notificationBody: 'zuvo ghi GPS khi chở khách để tính đúng quãng đường nếu đổi điểm đến.',
  });
  await failAfter(PHONE_LIMIT_MS, start);
  recordedRideId = rideId;
}

/** Never fails. What is stored of the trip stays. */
export async function stopTravelUpdates(): Promise<void> {
  recordedRideId = null;
  try {
    if (await travelUpdatesRunning()) await failAfter(PHONE_LIMIT_MS, stopBackgroundUpdates(RIDE_TRAVEL_TASK));
  } catch {
    // The next batch finds no trip and stops them.
  }
}
