import type { AxiosRequestConfig } from 'axios';
import { fieldsOf, textIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { readPosition, readRides, requireRide, requireRides } from '../record/readRide';
import type { Ride } from '../record/ride';
import type {
  RideHistoryPage,
  RideHistoryQuery,
  RiderLocationState,
  RideTransportContract,
} from '../record/rideAnswers';
import { isRiderCancelledUnmatchedSearch } from '../record/rideCancellation';
import { ridePath } from './ridePath';
import { confirmRideTransition } from './rideTransition';

export type ReadOptions = Pick<AxiosRequestConfig, 'signal' | 'skipNetworkNotice' | 'skipTransientReadRetry'>;

export async function getRide(rideId: string, options?: ReadOptions): Promise<Ride> {
  // Without this header, browsers delay the request until an earlier one that hangs has ended.
  const headers = { 'Cache-Control': 'no-cache' };
  return requireRide((await apiClient.get<unknown>(ridePath(rideId), { ...options, headers })).data);
}

/** The rider's ride that is under way or reserved; null when there is none. */
export async function openRide(): Promise<Ride | null> {
  const { data } = await apiClient.get<unknown>('/rides/open');
  return data ? requireRide(data) : null;
}

/** The user's latest rides, running ones first. */
export async function history(options?: ReadOptions): Promise<Ride[]> {
  return requireRides((await apiClient.get<unknown>('/rides/', options)).data);
}

export async function inProgressRides(): Promise<Ride[]> {
  return (await historyPage({ filter: 'IN_PROGRESS', take: 30 })).rides;
}

/**
 * One page, without searches that the rider stopped before a driver accepted. So it may hold fewer rides than asked
 * for.
 */
export async function riderHistory(query: RideHistoryQuery, signal?: AbortSignal): Promise<RideHistoryPage> {
  const { rides, nextCursor } = await historyPage(query, signal);
  return { rides: rides.filter((ride) => !isRiderCancelledUnmatchedSearch(ride)), nextCursor };
}

export const driverHistory = (query: RideHistoryQuery): Promise<RideHistoryPage> => historyPage(query);

async function historyPage(params: RideHistoryQuery, signal?: AbortSignal): Promise<RideHistoryPage> {
  const { data } = await apiClient.get<unknown>('/rides/history', { params, signal });
  const { rides, nextCursor } = fieldsOf(data);
  // An empty page may come without a list. If `nextCursor` is missing, too, the answer is not a page: fail.
  return { rides: nextCursor === undefined ? requireRides(rides) : readRides(rides), nextCursor: textIn(nextCursor) };
}

/** By the code that users see, without its "#". */
export async function lookupByCode(code: string): Promise<Ride> {
  return requireRide((await apiClient.get<unknown>('/rides/lookup', { params: { code } })).data);
}

export async function transportContract(
  rideId: string,
  { signal }: { signal?: AbortSignal } = {},
): Promise<RideTransportContract> {
  return (await apiClient.get<RideTransportContract>(ridePath(rideId, '/transport-contract'), { signal })).data;
}

export async function riderLocationState(rideId: string, options?: ReadOptions): Promise<RiderLocationState> {
  const { data } = await apiClient.get<unknown>(ridePath(rideId, '/rider-location'), options);
  const { location, requestedAt } = fieldsOf(data);
  return { location: readPosition(location), requestedAt: textIn(requestedAt) };
}

/** What the user has confirmed: to stop a running search, or to cancel a reservation that a driver holds. */
export interface CancelAgreement {
  confirmedSearching?: boolean;
  confirmedHeld?: boolean;
}

/**
 * Cancels a ride, for riders and drivers, and answers the ride afterwards. Fails if the server refuses because the trip
 * has started. If its answer is lost and the ride turns out to have started, answers the running ride.
 */
export function cancel(
  rideId: string,
  reason: string,
  { confirmedSearching, confirmedHeld }: CancelAgreement = {},
): Promise<Ride> {
  return confirmRideTransition(
    rideId,
    () => {
      const body = {
        reason,
        confirmedSearching: confirmedSearching || undefined,
        confirmedHeld: confirmedHeld || undefined,
      };
      return apiClient.post<unknown>(ridePath(rideId, '/cancel'), body, { skipNetworkNotice: true });
    },
    ({ status }, isUnknown) =>
      status === 'CANCELLED' || (isUnknown && ['ON_RIDE', 'ARRIVED_DROPOFF', 'COMPLETED'].includes(status)),
  );
}
