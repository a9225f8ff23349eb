import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';

/** Without a live socket, while the driver waits for a ride. */
export const INSTANT_OFFER_POLL_MS = 2_500;
/** Without a live socket, during a ride. */
export const DEFAULT_OFFER_POLL_MS = 3_000;
/** With a live socket, which tells of offers by itself. */
export const SOCKET_HEALTHY_OFFER_POLL_MS = 8_000;
export const OFFER_POLL_JITTER_RATIO = 0.2;

type ActiveRide = Pick<Ride, 'status'> | null;

/** Offers are polled while the driver waits for a ride or has a rider on board. */
export const shouldPollDriverOffers = (activeRide: ActiveRide): boolean =>
  !isDriverActiveStatus(activeRide?.status) || activeRide?.status === 'ON_RIDE';

export const driverOfferPollIntervalMs = (activeRide: ActiveRide): number =>
  isDriverActiveStatus(activeRide?.status) ? DEFAULT_OFFER_POLL_MS : INSTANT_OFFER_POLL_MS;

export const driverOfferPollIntervalMsSocketAware = (activeRide: ActiveRide, connected: boolean): number =>
  connected ? SOCKET_HEALTHY_OFFER_POLL_MS : driverOfferPollIntervalMs(activeRide);

/** Spreads the polls of many drivers. `random` lies between 0 and 1. */
export function jitterOfferPollMs(ms: number, random = Math.random()): number {
  const share = Math.min(1, Math.max(0, random));
  return Math.round(ms * (1 + OFFER_POLL_JITTER_RATIO * (2 * share - 1)));
}
