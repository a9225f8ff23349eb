import { readText } from '@/core/api/readFields';
import { assumeServerClock, serverNow } from '@/core/api/serverClock';
import { createSerialQueue } from '@/core/clock/serialQueue';
import { storage } from '@/platform/storage';
import type { Ride } from '@/rides/record/ride';
import { mergeTravelSamples, type TravelSample } from './travelSamples';

const KEY = '@kivra/ride_travel_v1';

/** The recorded trip, with the positions that the server does not have yet. For a parcel, only the last position counts. */
export interface TravelTrackingState {
  /** Empty for a parcel. */
  rideId: string;
  deliveryId?: string;
  deliveryRunId?: string;
  startedAt: string;
  pending: TravelSample[];
  /** How far the phone's clock was behind the server's when this was stored. */
  serverAheadMs?: number;
}

export const trackedIdOf = ({ rideId, deliveryId, deliveryRunId }: TravelTrackingState): string =>
  deliveryRunId ?? deliveryId ?? rideId;

export type Trip = Pick<Ride, 'id' | 'startedAt'>;

export const startOf = ({ startedAt }: Pick<Trip, 'startedAt'>): number => Date.parse(startedAt ?? '');

/** The same moment may be written in two ways. */
export const isSameTrip = (a: Trip, b: Trip): boolean => a.id === b.id && startOf(a) === startOf(b);

/** Everything that changes the stored trip or the phone's position updates runs in this queue. */
export const inTurn = createSerialQueue();

/** Null if no trip is stored. Fails if the phone cannot read it, because a trip that counts as missing would be lost. */
export async function readTravelState(): Promise<TravelTrackingState | null> {
  const state = parse(await storage.get(KEY));
  if (state?.serverAheadMs) assumeServerClock(state.serverAheadMs); // the server may not have told its time yet
  return state;
}

export function storeTravelState(state: TravelTrackingState): Promise<void> {
  const record: TravelTrackingState = { ...state, serverAheadMs: serverNow() - Date.now() };
  return storage.set(KEY, JSON.stringify(record));
}

export const removeTravelState = (): Promise<void> => storage.remove(KEY);

function parse(text: string | null): TravelTrackingState | null {
  try {
    const { rideId, deliveryId, deliveryRunId, startedAt, pending, serverAheadMs } = JSON.parse(text ?? 'null');
    if (typeof rideId !== 'string' || typeof startedAt !== 'string' || !Array.isArray(pending)) return null;
    return {
      rideId,
      deliveryId: readText(deliveryId) ?? undefined,
      deliveryRunId: readText(deliveryRunId) ?? undefined,
      startedAt,
      // Their times were checked when they came. The phone's clock may have been set back since.
      pending: mergeTravelSamples(pending, [], Number.POSITIVE_INFINITY),
      serverAheadMs: Number.isFinite(serverAheadMs) ? serverAheadMs : 0,
    };
  } catch {
    return null;
  }
}
