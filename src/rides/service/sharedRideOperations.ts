import { apiClient } from '@/core/api/apiClient';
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

export async function getRide(
  rideId: string,
  options?: { signal?: AbortSignal; skipNetworkNotice?: boolean },
): Promise<Ride> {
  return (await apiClient.get<Ride>(ridePath(rideId), options)).data;
}

/** The rider's ride that is under way or reserved; null when there is none. */
export async function openRide(): Promise<Ride | null> {
  return (await apiClient.get<Ride | null>('/rides/open')).data || null;
}

/** The caller's latest rides, running ones first. */
export async function history(): Promise<Ride[]> {
  return rideList((await apiClient.get<unknown>('/rides/')).data);
}

export async function inProgressRides(): Promise<Ride[]> {
  return (await historyPage({ filter: 'IN_PROGRESS', take: 30 })).rides;
}

/** One page, without the searches that the rider stopped before anybody took them: it may be shorter than asked. */
export async function riderHistory(query: RideHistoryQuery, signal?: AbortSignal): Promise<RideHistoryPage> {
  const { rides, nextCursor } = await historyPage(query, signal);
  return { rides: rides.filter((ride) => !isRiderCancelledUnmatchedSearch(ride)), nextCursor };
}

export const driverHistory = (query: RideHistoryQuery): Promise<RideHistoryPage> => historyPage(query);

async function historyPage(params: RideHistoryQuery, signal?: AbortSignal): Promise<RideHistoryPage> {
  const { data } = await apiClient.get<{ rides?: unknown; nextCursor?: unknown } | null>('/rides/history', {
    params,
    signal,
  });
  return { rides: rideList(data?.rides), nextCursor: typeof data?.nextCursor === 'string' ? data.nextCursor : null };
}

const rideList = (answer: unknown): Ride[] =>
  Array.isArray(answer) ? answer.filter((ride: Ride | null) => ride !== null) : [];

/** By the code that users see, without its "#". */
export async function lookupByCode(code: string): Promise<Ride> {
  return (await apiClient.get<Ride>('/rides/lookup', { params: { code } })).data;
}

export async function transportContract(
  rideId: string,
  { signal }: { signal?: AbortSignal } = {},
): Promise<RideTransportContract> {
  return (await apiClient.get<RideTransportContract>(ridePath(rideId, '/transport-contract'), { signal })).data;
}

export async function riderLocationState(rideId: string): Promise<RiderLocationState> {
  return (await apiClient.get<RiderLocationState>(ridePath(rideId, '/rider-location'))).data;
}

/**
 * Cancels, for either role. The answer is the ride as it then stands: when the trip had started meanwhile, it is that
 * trip. The flags say what the user agreed to give up: a running search, or a reservation that he holds.
 */
export function cancel(
  rideId: string,
  reason: string,
  confirmedSearching = false,
  confirmedHeld = false,
): Promise<Ride> {
  return confirmRideTransition(
    rideId,
    async () => {
      const body = {
        reason,
        confirmedSearching: confirmedSearching || undefined,
        confirmedHeld: confirmedHeld || undefined,
      };
      return (await apiClient.post<Ride>(ridePath(rideId, '/cancel'), body, { skipNetworkNotice: true })).data;
    },
    ({ status }, uncertain) =>
      status === 'CANCELLED' || (uncertain && ['ON_RIDE', 'ARRIVED_DROPOFF', 'COMPLETED'].includes(status)),
  );
}
