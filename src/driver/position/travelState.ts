import { readText } from '@/core/api/readFields';
import { assumeServerClock, serverNow } from '@/core/api/serverClock';
import { createSerialQueue } from '@/core/clock/serialQueue';
import { storage } from '@/platform/storage';
import type { Ride } from '@/rides/record/ride';
import { mergeTravelSamples, type TravelSample } from './travelSamples';

const KEY = '@kivra/ride_travel_v1';

/** The recorded trip on the phone, with what the server does not hold yet. Of a parcel only the last position counts. */
export interface TravelTrackingState {
  /** Empty for a parcel. */
  rideId: string;
  deliveryId?: string;
  deliveryRunId?: string;
  startedAt: string;
  pending: TravelSample[];
  /** How much the phone's clock was slow when this was stored. */
  serverAheadMs?: number;
}

export const trackedIdOf = ({ rideId, deliveryId, deliveryRunId }: TravelTrackingState): string =>
  deliveryRunId ?? deliveryId ?? rideId;

export type Trip = Pick<Ride, 'id' | 'startedAt'>;

export const startOf = ({ startedAt }: Pick<Trip, 'startedAt'>): number => Date.parse(startedAt ?? '');

/** The same moment may be written in two ways. */
export const isSameTrip = (a: Trip, b: Trip): boolean => a.id === b.id && startOf(a) === startOf(b);

/** Whatever changes the stored trip or the phone's updates runs here. */
export const inTurn = createSerialQueue();

/** null: none is stored. Fails when the phone does not say, since a trip taken for none would be lost. */
export async function readTravelState(): Promise<TravelTrackingState | null> {
  const state = parse(await storage.get(KEY));
  if (state?.serverAheadMs) assumeServerClock(state.serverAheadMs); // its answers may not have told the time yet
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
      // Their times were judged when they came; the phone's clock may have been put back since.
      pending: mergeTravelSamples(pending, [], Number.POSITIVE_INFINITY),
      serverAheadMs: Number.isFinite(serverAheadMs) ? serverAheadMs : 0,
    };
  } catch {
    return null;
  }
}
