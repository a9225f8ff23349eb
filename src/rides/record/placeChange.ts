import type { Ride } from './ride';
import { isPickupRouteStatus } from './rideStops';

export type ChangedField = 'pickup' | 'dropoff';

/** A pickup can move until the rider gets in, a drop-off until the rider gets out. */
export const canChangePlace = (field: ChangedField, ride: Ride | null): boolean =>
  isPickupRouteStatus(ride?.status) || (field === 'dropoff' && ride?.status === 'ON_RIDE');

/** What the rider reads when a place did not move. */
export const PLACE_CHANGE_TEXTS: Record<ChangedField, { failed: string; tooLate: string }> = {
  pickup: { failed: 'Không đổi được điểm đón', tooLate: 'Chuyến đi không còn đổi được điểm đón.' },
  dropoff: { failed: 'Không đổi được điểm đến', tooLate: 'Chuyến đi không còn đổi được điểm đến.' },
};
