import {
  type BackgroundUpdates,
  backgroundUpdatesRunning,
  startBackgroundUpdates,
  stopBackgroundUpdates,
} from '@/platform/backgroundTasks';
import { locationServicesOn } from '@/platform/location';
import { failAfter, resolveWithin } from '@/platform/resolveWithin';

export const RIDE_TRAVEL_TASK = 'kivra-ride-travel-v1';
const PHONE_LIMIT_MS = 5_000;

/** The ride, parcel or run for which the phone reports positions by itself, whichever app is in front. */
let tracked: string | null = null;

export const isRideTravelTrackingRunning = (rideId: string): boolean => tracked === rideId;
export const isDeliveryTrackingRunning = (deliveryOrRunId: string): boolean => tracked === deliveryOrRunId;
export const trackedId = () => tracked;

export function setTracked(id: string | null): void {
  tracked = id;
}

const RIDE_UPDATES: BackgroundUpdates = {
  timeInterval: 5_000,
  distanceInterval: 0,
  deferredUpdatesInterval: 5_000,
  notificationTitle: 'Đang ghi quãng đường chuyến',
  notificationBody: 'zuvo ghi GPS khi chở khách để tính đúng quãng đường nếu đổi điểm đến.',
};

/** Drivers are not paid by the distance of a parcel, so fewer positions are enough. */
const DELIVERY_UPDATES: BackgroundUpdates = {
  timeInterval: 10_000,
  distanceInterval: 0, // senders see a position for 30 s, so drivers who stand still report, too
  deferredUpdatesInterval: 10_000,
  notificationTitle: 'Đang giao hàng',
  notificationBody: 'zuvo cập nhật vị trí cho đơn giao hàng đang thực hiện.',
};

export const travelUpdatesRunning = () => failAfter(PHONE_LIMIT_MS, backgroundUpdatesRunning(RIDE_TRAVEL_TASK));

type Kind = 'ride' | 'delivery';

/** Fails unless the app is in the foreground. */
export async function startTravelUpdates(id: string, kind: Kind): Promise<void> {
  const updates = kind === 'ride' ? RIDE_UPDATES : DELIVERY_UPDATES;
  await failAfter(PHONE_LIMIT_MS, startBackgroundUpdates(RIDE_TRAVEL_TASK, updates));
  tracked = id;
}

/**
 * If the phone already reports positions, keeps it going and returns true. When a driver swipes the app away, Android
 * keeps the reports but ends the service behind them. Without it, few of them come while another app is in front. Only
 * another start brings it back.
 */
export async function keepTravelUpdates(id: string, kind: Kind): Promise<boolean> {
  if (!(await travelUpdatesRunning())) return false;
  tracked = id;
  // While the phone's position is switched off, another start would end the reports.
  const canStart = await resolveWithin(locationServicesOn(), PHONE_LIMIT_MS, false);
  if (canStart) await startTravelUpdates(id, kind).catch(() => {}); // if this fails, the next return to the app tries again
  return true;
}

/** Never fails. What is stored of the trip stays. */
export async function stopTravelUpdates(): Promise<void> {
  tracked = null;
  try {
    if (await travelUpdatesRunning()) await failAfter(PHONE_LIMIT_MS, stopBackgroundUpdates(RIDE_TRAVEL_TASK));
  } catch {
    // The next batch finds no trip and stops the updates.
  }
}
