import type { Ride } from './ride';
import { isDriverActiveStatus } from './rideStatus';
import { isPickupRouteStatus } from './rideStops';

export type ChangedField = 'pickup' | 'dropoff';

/** Once a driver has accepted, the pickup can change until the trip starts, and the drop-off until the trip ends. */
export const canChangePlace = (field: ChangedField, ride: Ride | null): boolean =>
  isPickupRouteStatus(ride?.status) || (field === 'dropoff' && ride?.status === 'ON_RIDE');

/**
 * Whether the place can never change again. False during the search for another driver: the place can change once there
 * is one.
 */
export const isPlaceFinal = (field: ChangedField, ride: Ride | null): boolean =>
  isDriverActiveStatus(ride?.status) && !canChangePlace(field, ride);

const NAMES: Record<ChangedField, string> = { pickup: 'điểm đón', dropoff: 'điểm đến' };

/** What the rider reads if the change failed. */
export const placeChangeFailed = (field: ChangedField): string => `Không đổi được ${NAMES[field]}`;

/** Why the place cannot change now. */
export const whyPlaceCannotChange = (field: ChangedField, ride: Ride | null): string =>
  ride?.status === 'SEARCHING'
    ? `Đang tìm tài xế khác. Có tài xế rồi hãy đổi ${NAMES[field]}.`
    : `Chuyến đi không còn đổi được ${NAMES[field]}.`;
