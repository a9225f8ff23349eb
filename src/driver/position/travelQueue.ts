import { serverNow } from '@/core/api/serverClock';
import { isDriverApp } from '@/core/config/appVariant';
import { mergeTravelSamples, onServerTime, type TravelSample } from './travelSamples';
import {
  isSameTrip,
  readTravelState,
  removeTravelState,
  startOf,
  storeTravelState,
  type TravelTrackingState,
  type Trip,
} from './travelState';
import { stopTravelUpdates } from './travelUpdates';
import {
  cancelTravelUpload,
  endTravelRest,
  forgetTravelWaits,
  msUntilTravelUpload,
  uploadTravelSamples,
} from './travelUpload';

const RETRY_MS = 2_000;
const WHENEVER = Number.POSITIVE_INFINITY; // times are judged once, as samples are stored: clocks are put back

/** Samples as the phone dated them, not stored yet. Those of the background task do not know their trip. */
interface Buffer {
  samples: TravelSample[];
  trip: Trip | null;
}

const EMPTY: Buffer = { samples: [], trip: null };
let buffer = EMPTY;
let collecting: Promise<void> | null = null;
let rest: ReturnType<typeof setTimeout> | undefined;
let lastStep: Promise<unknown> = Promise.resolve();

/** Whatever changes the stored trip or the phone's updates runs here, one step after the other. */
export function inTurn<T>(step: () => Promise<T>): Promise<T> {
  const result = lastStep.then(step);
  lastStep = result.catch(() => {});
  return result;
}

/** For positions of a started trip while the phone does not record it by itself. Done when the sample is stored. */
export async function submitForegroundTravelFix(ride: Trip, sample: TravelSample): Promise<void> {
  if (isDriverApp() && !Number.isNaN(startOf(ride))) await queueTravelSamples([sample], ride);
}

export function queueTravelSamples(samples: TravelSample[], trip: Trip | null = null): Promise<void> {
  const isOfAnother = trip && buffer.trip && !isSameTrip(buffer.trip, trip);
  buffer = {
    samples: mergeTravelSamples(isOfAnother ? [] : buffer.samples, samples, WHENEVER),
    trip: trip ?? buffer.trip,
  };
  return collect();
}

/** At the end of a trip: no more positions will come, and the price is made of those that the server has. */
export function sendRestOfTrip(): void {
  endTravelRest();
  collect().catch(() => {}); // it comes back by itself
}

/** The stored trip, if it is this one. Otherwise a new one takes its place. */
export async function adoptTrip(trip: Trip): Promise<TravelTrackingState> {
  const stored = await readTravelState();
  if (stored && isSameTrip({ id: stored.rideId, startedAt: stored.startedAt }, trip)) return stored;
  await stopTravelUpdates();
  forgetTravelWaits();
  const state = { rideId: trip.id, startedAt: trip.startedAt ?? '', pending: [] };
  await storeTravelState(state);
  return state;
}

/** Nothing is recorded any more, and nothing of the trip stays on the phone. */
export async function forgetTrip(): Promise<void> {
  cancelTravelUpload();
  clearTimeout(rest);
  buffer = EMPTY;
  forgetTravelWaits();
  await stopTravelUpdates();
  await removeTravelState();
}

/** Stores what is buffered and sends what is due, until nothing new has come meanwhile. */
function collect(): Promise<void> {
  collecting ??= inTurn(async () => {
    clearTimeout(rest);
    let isLeft = true;
    try {
      do {
        const state = await storeBuffer();
        if (!state || !(await uploadTravelSamples(state))) {
          isLeft = false;
          return await forgetTrip();
        }
        isLeft = state.pending.length > 0;
      } while (buffer.samples.length > 0);
    } finally {
      collecting = null;
      if (isLeft || buffer.samples.length > 0) {
        rest = setTimeout(() => collect().catch(() => {}), msUntilTravelUpload() || RETRY_MS);
      }
    }
  });
  return collecting;
}

/** The trip as it is stored then; null when there is none. */
async function storeBuffer(): Promise<TravelTrackingState | null> {
  const taken = buffer;
  buffer = EMPTY;
  try {
    const state = taken.trip ? await adoptTrip(taken.trip) : await readTravelState();
    if (!state || taken.samples.length === 0) return state;
    const now = serverNow();
    const measured = mergeTravelSamples([], onServerTime(taken.samples, now - Date.now()), now);
    const ofTrip = measured.filter(({ sampledAt }) => sampledAt >= startOf(state));
    state.pending = mergeTravelSamples(state.pending, ofTrip, WHENEVER);
    await storeTravelState(state);
    return state;
  } catch (error) {
    giveBack(taken);
    throw error;
  }
}

/** What could not be stored waits for the next try, unless another trip has begun meanwhile. */
function giveBack({ samples, trip }: Buffer): void {
  if (trip && buffer.trip && !isSameTrip(buffer.trip, trip)) return;
  buffer = {
    samples: mergeTravelSamples(samples, buffer.samples, WHENEVER),
    trip: buffer.trip ?? trip,
  };
}
