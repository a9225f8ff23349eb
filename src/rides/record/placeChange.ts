import type { Ride } from './ride';
import { isDriverActiveStatus } from './rideStatus';
import { isPickupRouteStatus } from './rideStops';

export type ChangedField = 'pickup' | 'dropoff';

/** A pickup can move until the rider gets in, a drop-off until the rider gets out. */
export const canChangePlace = (field: ChangedField, ride: Ride | null): boolean =>
  isPickupRouteStatus(ride?.status) || (field === 'dropoff' && ride?.status === 'ON_RIDE');

/** Whether the place stays where it is. While another driver is sought, it can move again later. */
export const isPlaceFinal = (field: ChangedField, ride: Ride | null): boolean =>
  isDriverActiveStatus(ride?.status) && !canChangePlace(field, ride);

const NAMES: Record<ChangedField, string> = { pickup: 'điểm đón', dropoff: 'điểm đến' };

/** What the rider reads when a place did not move. */
export const placeChangeFailed = (field: ChangedField): string => `Không đổi được ${NAMES[field]}`;

/** Why a place cannot move now. */
export const whyPlaceStays = (field: ChangedField, ride: Ride | null): string =>
  ride?.status === 'SEARCHING'
    ? `Đang tìm tài xế khác. Có tài xế rồi hãy đổi ${NAMES[field]}.`
    : `Chuyến đi không còn đổi được ${NAMES[field]}.`;
