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

/** False: the offer was not skipped, for example because the ride is already the driver's. */
export async function skip(rideId: string, offerId?: string | null): Promise<boolean> {
  const body = { offerId: offerId ?? undefined };
  return fieldsOf((await apiClient.post<unknown>(ridePath(rideId, '/skip'), body)).data).skipped === true;
}

/** Sends one step of the driver's and settles what became of it. */
function step(rideId: string, path: string, body: object, isDone: (ride: Ride) => boolean): Promise<Ride> {
  const send = () => apiClient.post<unknown>(ridePath(rideId, path), body, SILENT);
  return confirmRideTransition(rideId, send, isDone);
}

/** A phone whose clock is off must not seem to send an old position. */
const byServerClock = (position: LocationFix): LocationFix => ({
  ...position,
  sampledAt: position.sampledAt && onServerClock(position.sampledAt),
});

interface Arrival {
  /** From far away the server asks the driver first, and the same call is sent again with this. */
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

/** At the pickup. */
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

/** Only a position whose accuracy and time are known says where the trip began. */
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

/** The ride is paid. */
export async function complete(rideId: string, payment: PaymentConfirmation): Promise<Ride> {
  const ride = await step(rideId, '/complete', payment, ({ status }) => status === 'COMPLETED');
  invalidateDriverTodayEarnings();
  return ride;
}

/** What a cancellation would cost, and when a rider who does not come may be reported. */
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
  applies: (value) => value !== false, // nobody is to pay a penalty that they were not warned of
  canReportNoShow: isTrue,
  waitedSeconds: number,
  noShowWaitSeconds: number,
  waitingStartsAt: time,
  serverNow: time,
  noShowEligibleAt: time,
};

/** Who asks for it waits for the answer: it comes soon or not at all. */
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
