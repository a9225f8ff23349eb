import { createSerialQueue } from '@/core/clock/serialQueue';
import { isDriverApp } from '@/core/config/appVariant';
import { hasAcceptedDriverBackgroundLocation } from '@/core/session/driverPrivacyAcceptance';
import { deliveryProximityTarget } from '@/delivery/model/deliveryProximityTarget';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import { appState } from '@/platform/appState';
import type { GeofenceRegion, TaskEvent } from '@/platform/backgroundTasks';
import { backgroundLocationPermission, locationServicesOn } from '@/platform/location';
import {
  cancelNotification,
  dismissNotification,
  notificationPermission,
  postNotification,
  setChannel,
} from '@/platform/notifications';
import { resolveWithin } from '@/platform/resolveWithin';
import type { PermissionAnswer } from '@/platform/types';
import { PROXIMITY_RADIUS_M, type ProximityTarget, rideProximityTarget } from '@/rides/record/proximityTarget';
import type { Ride } from '@/rides/record/ride';
import {
  type ProximityReminderState,
  type ReminderOwner,
  readReminder,
  removeReminder,
  storeReminder,
} from './proximityRecord';
import { forgetWatched, isWatched, PHONE_LIMIT_MS, stopWatching, watchRegion } from './proximityRegion';

export const RIDE_PROXIMITY_CHANNEL_ID = 'ride-proximity';
const ENTERED = 1;

/** Everything that changes the reminder runs in this queue, whether the app or the phone asks for it. */
const inTurn = createSerialQueue();

/**
 * While the driver uses another app, the phone reminds them when the ride's next point is near. Null removes the reminder.
 * Returns whether it is set or has already been given; never fails.
 */
export async function syncRideProximityReminder(ride: Ride | null): Promise<boolean> {
  if (!isDriverApp()) return false;
  const target = ride && rideProximityTarget(ride);
  return inTurn(() => applyTarget(ride && { rideId: ride.id }, target)).catch(() => false);
}

/** The same for a parcel. The phone watches only one point at a time. */
export async function syncDeliveryProximityReminder(order: DeliveryOrder): Promise<boolean> {
  if (!isDriverApp()) return false;
  return inTurn(() => applyTarget({ deliveryId: order.id }, deliveryProximityTarget(order))).catch(() => false);
}

async function applyTarget(owner: ReminderOwner | null, target: ProximityTarget | null): Promise<boolean> {
  const stored = await readReminder();
  if (!owner || !target || !(await hasAcceptedDriverBackgroundLocation())) {
    await stopWatching();
    if (stored) await clearProximityNotification(stored);
    await removeReminder();
    return false;
  }
  const reminder = stateFor(owner, target);
  const isKnown = stored?.regionIdentifier === reminder.regionIdentifier;
  if (stored && !isKnown) await clearProximityNotification(stored);
  if (!(await mayRemind())) {
    await stopWatching();
    return false;
  }

  const { latitude, longitude } = target;
  const region = { identifier: reminder.regionIdentifier, latitude, longitude, radius: PROXIMITY_RADIUS_M };
  if (!isKnown || !(stored.fired || (await isWatched(region)))) return arm(reminder, region);
  if (stored.title !== reminder.title) await storeReminder({ ...stored, title: reminder.title });
  return true;
}

async function arm(reminder: ProximityReminderState, region: GeofenceRegion): Promise<boolean> {
  await declareChannel();
  await storeReminder(reminder);
  try {
    await watchRegion(region);
    return true;
  } catch {
    await removeReminder(); // the next change, or the driver's return to the app, tries again
    return false;
  }
}

function stateFor(owner: ReminderOwner, { kind, latitude, longitude, title }: ProximityTarget): ProximityReminderState {
  const ownerId = owner.rideId ?? `delivery:${owner.deliveryId}`;
  // A drop-off that has moved is another point and reminds again. A pickup stays the same point wherever the rider waits.
  const place = owner.rideId && kind !== 'pickup' ? [latitude, longitude] : [];
  const regionIdentifier = ['kivra-ride-proximity', ownerId, kind, ...place].join(':');
  return { ...owner, regionIdentifier, target: kind, title, fired: false };
}

async function mayRemind(): Promise<boolean> {
  const isGranted = async (permission: Promise<PermissionAnswer>) =>
    (await resolveWithin(permission, PHONE_LIMIT_MS, null))?.granted ?? false;
  const isAllowed = (await isGranted(backgroundLocationPermission())) && (await isGranted(notificationPermission()));
  // While location services are off, the phone accepts a region but drops it without a word.
  return isAllowed && resolveWithin(locationServicesOn(), PHONE_LIMIT_MS, false);
}

/** The phone says that the driver has entered the region. For this, it may have started the app without a screen. */
export async function takeProximityEvent({ data, error }: TaskEvent): Promise<void> {
  if (error) return forgetWatched();
  const { eventType, region } = (data ?? {}) as { eventType?: number; region?: { identifier?: string } };
  if (eventType === ENTERED) await inTurn(() => remind(region?.identifier)).catch(() => {});
}

async function remind(regionIdentifier: string | undefined): Promise<void> {
  if (!(await hasAcceptedDriverBackgroundLocation())) {
    await stopWatching();
    return removeReminder();
  }
  const reminder = await readReminder();
  if (!reminder || reminder.fired || reminder.regionIdentifier !== regionIdentifier) return;
  // If the mark cannot be stored, the reminder may come twice: better than not at all.
  await storeReminder({ ...reminder, fired: true }).catch(() => {});
  await stopWatching();
  if (appState() === 'active') return; // the app itself shows it
  await declareChannel();
  await resolveWithin(postReminder(reminder), PHONE_LIMIT_MS, null);
}

function postReminder({ rideId, deliveryId, regionIdentifier, title }: ProximityReminderState): Promise<string> {
  const type = deliveryId ? 'DELIVERY_PROXIMITY' : 'RIDE_PROXIMITY';
  return postNotification({
    id: regionIdentifier,
    channel: RIDE_PROXIMITY_CHANNEL_ID,
    title,
    body: 'Chạm để quay lại zuvo.',
    data: { type, notificationType: type, ...(deliveryId ? { deliveryId } : { rideId }) },
  });
}

/** A failure does not matter: the app has declared the channel at its start, under another name. */
function declareChannel(): Promise<void> {
  const channel = setChannel({
    id: RIDE_PROXIMITY_CHANNEL_ID,
    name: 'Sắp đến điểm làm việc',
    description: 'Nhắc tài xế quay lại zuvo khi gần điểm đón, lấy hàng hoặc giao hàng',
    importance: 'max',
    vibration: [0, 250, 120, 250],
    sound: true,
    publicOnLockScreen: true,
  });
  return resolveWithin(channel, PHONE_LIMIT_MS, undefined);
}

/** Removes the reminder of a point to which the driver is no longer on the way. */
async function clearProximityNotification({ regionIdentifier }: ProximityReminderState): Promise<void> {
  await resolveWithin(cancelNotification(regionIdentifier), PHONE_LIMIT_MS, undefined);
  await resolveWithin(dismissNotification(regionIdentifier), PHONE_LIMIT_MS, undefined);
}
