import { storage } from '@/platform/storage';
import type { ProximityTarget } from '@/rides/record/proximityTarget';

const KEY = '@kivra/ride_proximity_state_v1';

/** The ride or parcel to which the point belongs. */
export type ReminderOwner = { rideId: string; deliveryId?: null } | { deliveryId: string; rideId?: null };

/** The one reminder on the phone. It outlives a restart of the app. */
export type ProximityReminderState = ReminderOwner & {
  /** Also the id of the notification. */
  regionIdentifier: string;
  target: ProximityTarget['kind'];
  title: string;
  /** The driver has been near, so this region does not remind them again. */
  fired: boolean;
};

const KINDS: readonly ProximityTarget['kind'][] = [
  'pickup',
  'destination-1',
  'destination-2',
  'destination',
  'delivery-pickup',
  'delivery-return',
  'delivery-dropoff',
];

/** A reminder that cannot be read counts as none. */
export async function readReminder(): Promise<ProximityReminderState | null> {
  try {
    const record = JSON.parse((await storage.get(KEY)) ?? 'null');
    return isReminder(record) ? record : null;
  } catch {
    return null;
  }
}

export const storeReminder = (reminder: ProximityReminderState): Promise<void> =>
  storage.set(KEY, JSON.stringify(reminder));

/** Never fails. */
export const removeReminder = (): Promise<void> => storage.remove(KEY).catch(() => undefined);

function isReminder(record: Partial<ProximityReminderState> | null): record is ProximityReminderState {
  if (!record) return false;
  const { rideId, deliveryId, regionIdentifier, target, title, fired } = record;
  const owners = [rideId, deliveryId].filter((id) => id !== undefined && id !== null);
  return (
    owners.length === 1 &&
    [...owners, regionIdentifier, title].every((text) => typeof text === 'string') &&
    typeof fired === 'boolean' &&
    KINDS.some((kind) => kind === target)
  );
}
