import { failAfter, STORAGE_LIMIT_MS } from '@/core/api/resolveWithin';
import { storage } from '@/platform/storage';
import type { Ride } from '@/rides/record/ride';
import { mergeTravelSamples, type TravelSample } from './travelSamples';

const KEY = '@kivra/ride_travel_v1';

/** The recorded trip on the phone, with what the server does not hold yet. */
export interface TravelTrackingState {
  rideId: string;
  startedAt: string;
  pending: TravelSample[];
}

export type Trip = Pick<Ride, 'id' | 'startedAt'>;

export const startOf = ({ startedAt }: Pick<Trip, 'startedAt'>): number => Date.parse(startedAt ?? '');

/** The same moment may be written in two ways. */
export const isSameTrip = (a: Trip, b: Trip): boolean => a.id === b.id && startOf(a) === startOf(b);

/** null: none is stored. Fails when the phone does not say, since a trip taken for none would be lost. */
export async function readTravelState(): Promise<TravelTrackingState | null> {
  return parse(await failAfter(STORAGE_LIMIT_MS, storage.get(KEY)));
}

export const storeTravelState = (state: TravelTrackingState): Promise<void> =>
  failAfter(STORAGE_LIMIT_MS, storage.set(KEY, JSON.stringify(state)));

export const removeTravelState = (): Promise<void> => failAfter(STORAGE_LIMIT_MS, storage.remove(KEY));

function parse(text: string | null): TravelTrackingState | null {
  try {
    const { rideId, startedAt, pending } = JSON.parse(text ?? 'null');
    if (typeof rideId !== 'string' || typeof startedAt !== 'string' || !Array.isArray(pending)) return null;
    // Their times were judged when they came; the phone's clock may have been put back since.
    return { rideId, startedAt, pending: mergeTravelSamples(pending, [], Number.POSITIVE_INFINITY) };
  } catch {
    return null;
  }
}
