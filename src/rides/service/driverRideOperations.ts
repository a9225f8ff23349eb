import { fieldsOf } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import { isRecord, isTrue, number, type Readers, readFields, time } from '@/core/api/readFields';
import { onServerClock } from '@/core/api/serverClock';
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { requireRide } from '../record/readRide';
import type { Ride, Time } from '../record/ride';
import { ridePath } from './ridePath';
import { confirmRideTransition } from './rideTransition';
import { invalidateDriverTodayEarnings } from './todayEarnings';

const SILENT = { skipNetworkNotice: true }; // the caller tells the driver of a lost answer

export async function accept(rideId: string): Promise<Ride> {
  return requireRide((await apiClient.post<unknown>(ridePath(rideId, '/accept'), undefined, SILENT)).data);
}

export async function acceptOffer(offerId: string): Promise<Ride> {
  return requireRide((await apiClient.post<unknown>(`/offers/${pathId(offerId)}/accept`, undefined, SILENT)).data);
}

/** False if the offer was not skipped, for example because the ride already belongs to the driver. */
export async function skip(rideId: string, offerId?: string | null): Promise<boolean> {
  const body = { offerId: offerId ?? undefined };
  return fieldsOf((await apiClient.post<unknown>(ridePath(rideId, '/skip'), body)).data).skipped === true;
}

/** Sends one step of the ride. If no answer comes, the ride is read to see whether the step was done. */
function step(rideId: string, path: string, body: object, isDone: (ride: Ride) => boolean): Promise<Ride> {
  const send = () => apiClient.post<unknown>(ridePath(rideId, path), body, SILENT);
  return confirmRideTransition(rideId, send, isDone);
}

/** Converts the time to the server's clock. If the phone's clock is wrong, the position could seem old. */
const byServerClock = (position: LocationFix): LocationFix => ({
  ...position,
  sampledAt: position.sampledAt && onServerClock(position.sampledAt),
});

interface Arrival {
  /**
   * The driver confirms that they have arrived, although they are far away. The server refuses such an arrival until it
   * is sent again with this.
   */
  confirmFarAway?: boolean;
}

interface ArrivalAt<Destination> extends Arrival {
  /** The destination that the driver saw: an arrival at another one does not count. */
  expectedDestination?: Destination;
}

interface AtPickup {
  /** Says which pickup the driver saw: an arrival at an earlier one does not count. */
  pickupChangedAt?: Time | null;
}

/** Reports the arrival at the pickup. */
export function arrived(
  rideId: string,
  position: LocationFix,
  { confirmFarAway = false, pickupChangedAt = null }: Arrival & AtPickup = {},
): Promise<Ride> {
  return step(
    rideId,
    '/arrived',
    { ...byServerClock(position), confirmFarAway, pickupChangedAt },
    (ride) =>
      ride.status === 'CANCELLED' || (Boolean(ride.arrivedAt) && (ride.pickupChangedAt ?? null) === pickupChangedAt),
  );
}

export function start(
  rideId: string,
  position?: LocationFix | null,
  { pickupChangedAt = null }: AtPickup = {},
): Promise<Ride> {
  return step(
    rideId,
    '/start',
    { position: measured(position), pickupChangedAt },
    (ride) => ride.status === 'CANCELLED' || Boolean(ride.startedAt),
  );
}

/** Undefined if accuracy or time are unknown: such a position cannot say where the trip began. */
function measured(position: LocationFix | null | undefined) {
  if (position?.accuracy === undefined || position.sampledAt === undefined) return undefined;
  const { lat, lng, accuracy, sampledAt } = position;
  return byServerClock({ lat, lng, accuracy, sampledAt });
}

export function arrivedIntermediateDestination(
  rideId: string,
  position: LocationFix,
  { confirmFarAway = false, expectedDestination }: ArrivalAt<LatLng> = {},
): Promise<Ride> {
  return step(
    rideId,
    '/arrived-intermediate-destination',
    { ...byServerClock(position), confirmFarAway, expectedDestination },
    (ride) =>
      Boolean(ride.intermediateDestinationArrivedAt) &&
      (!expectedDestination ||
        (ride.intermediateDestinationLat === expectedDestination.lat &&
          ride.intermediateDestinationLng === expectedDestination.lng)),
  );
}

export function arrivedDropoff(
  rideId: string,
  position: LocationFix,
  { confirmFarAway = false, expectedDestination }: ArrivalAt<LatLng & { changeCount?: number }> = {},
): Promise<Ride> {
  return step(
    rideId,
    '/arrived-dropoff',
    { ...byServerClock(position), confirmFarAway, expectedDestination },
    (ride) => Boolean(ride.arrivedDropoffAt) && (!expectedDestination || endsAt(ride, expectedDestination)),
  );
}

const endsAt = (ride: Ride, { lat, lng, changeCount }: LatLng & { changeCount?: number }) =>
  ride.dropoffLat === lat &&
  ride.dropoffLng === lng &&
  (changeCount === undefined || (ride.dropoffChangeCount ?? 0) === changeCount);

/** What the driver confirms of the payment. */
export interface PaymentConfirmation {
  cashCollected: boolean;
  bankTransferReceived: boolean;
  /** The total that the driver saw. */
  expectedTotalVnd: number;
}

/** Completes the ride once it is paid. */
export async function complete(rideId: string, payment: PaymentConfirmation): Promise<Ride> {
  const ride = await step(rideId, '/complete', payment, ({ status }) => status === 'COMPLETED');
  invalidateDriverTodayEarnings();
  return ride;
}

/** What a cancellation costs the driver, and when they may report that the rider did not come. */
export interface RideCancellationPolicy {
  /** A penalty may apply. */
  applies: boolean;
  canReportNoShow: boolean;
  waitedSeconds?: number | null;
  noShowWaitSeconds?: number | null;
  waitingStartsAt?: Time | null;
  serverNow?: Time | null;
  noShowEligibleAt?: Time | null;
}

const POLICY: Readers<RideCancellationPolicy> = {
  applies: (value) => value !== false, // if unclear, true: drivers must be warned before they pay a penalty
  canReportNoShow: isTrue,
  waitedSeconds: number,
  noShowWaitSeconds: number,
  waitingStartsAt: time,
  serverNow: time,
  noShowEligibleAt: time,
};

/** The driver waits for this answer, so it fails after some seconds instead of being retried. */
export async function cancellationPolicy(rideId: string): Promise<RideCancellationPolicy> {
  const options = { timeout: 8_000, skipTransientReadRetry: true, skipNetworkNotice: true };
  const { data } = await apiClient.get<unknown>(ridePath(rideId, '/cancellation-policy'), options);
  const { applies, canReportNoShow } = fieldsOf(data);
  const isPolicy = typeof applies === 'boolean' || typeof canReportNoShow === 'boolean';
  if (!isRecord(data) || !isPolicy) throw new Error('The answer holds no policy.');
  return readFields(data, POLICY);
}

export async function requestRiderLocation(rideId: string): Promise<unknown> {
  return (await apiClient.post<unknown>(ridePath(rideId, '/request-rider-location'))).data;
}
