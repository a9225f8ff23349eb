import { serverNow } from '@/core/api/serverClock';
import { isDriverApp } from '@/core/config/appVariant';
import { mergeTravelSamples, onServerTime, type TravelSample } from './travelSamples';
import {
  inTurn,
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
  endUploadPause,
  msUntilTravelUpload,
  resetUploadWaits,
  uploadTravelSamples,
} from './travelUpload';

const RETRY_MS = 2_000;
const ANY_TIME = Number.POSITIVE_INFINITY; // times are checked once, in `storeBuffer`: the clock may be set back later

/** Samples that are not stored yet, with the phone's times. Those of the background task come without a trip. */
interface Buffer {
  samples: TravelSample[];
  trip: Trip | null;
}

const EMPTY: Buffer = { samples: [], trip: null };
let buffer = EMPTY;
let storing: Promise<void> | null = null;
let sending: Promise<void> | null = null;
let nextTry: ReturnType<typeof setTimeout> | undefined;

/** For positions of a started trip that the phone does not record by itself. Waits until the position is stored. */
export async function submitForegroundTravelFix(ride: Trip, sample: TravelSample): Promise<void> {
  if (!isDriverApp() || Number.isNaN(startOf(ride))) return;
  await storeTravelSamples([sample], ride);
  void sendTravelSamples();
}

/** Fails if the phone cannot store the samples. The next try includes them. */
export function storeTravelSamples(samples: TravelSample[], trip: Trip | null = null): Promise<void> {
  const isOfAnother = trip && buffer.trip && !isSameTrip(buffer.trip, trip);
  buffer = {
    samples: mergeTravelSamples(isOfAnother ? [] : buffer.samples, samples, ANY_TIME),
    trip: trip ?? buffer.trip,
  };
  return emptyBuffer();
}

/** Sends what is due, and plans another try for the rest. Never fails. */
export function sendTravelSamples(): Promise<void> {
  sending ??= uploadTravelSamples()
    .catch(() => 'left') // the phone's storage has failed
    .then((outcome) => {
      sending = null;
      if (outcome === 'left') tryAgain();
      if (outcome === 'refused') return inTurn(forgetTrip).catch(() => {});
    });
  return sending;
}

/** At the end of a trip, sends the rest at once: the price depends on the positions that the server has. */
export function sendRestOfTrip(): void {
  endUploadPause();
  void storeAndSend();
}

function tryAgain(): void {
  clearTimeout(nextTry);
  nextTry = setTimeout(storeAndSend, msUntilTravelUpload() || RETRY_MS);
}

async function storeAndSend(): Promise<void> {
  await emptyBuffer().catch(() => {});
  await sendTravelSamples();
}

/** Returns the stored trip if it is this one. Otherwise this one replaces it. */
export async function adoptTrip(trip: Trip): Promise<TravelTrackingState> {
  const stored = await readTravelState();
  if (stored && isSameTrip({ id: stored.rideId, startedAt: stored.startedAt }, trip)) return stored;
  cancelTravelUpload();
  resetUploadWaits();
  await stopTravelUpdates();
  const state = { rideId: trip.id, startedAt: trip.startedAt ?? '', pending: [] };
  await storeTravelState(state);
  return state;
}

/** Stops the recording, and removes the trip from the phone. */
export async function forgetTrip(): Promise<void> {
  cancelTravelUpload();
  clearTimeout(nextTry);
  buffer = EMPTY;
  resetUploadWaits();
  await stopTravelUpdates();
  await removeTravelState();
}

function emptyBuffer(): Promise<void> {
  storing ??= inTurn(async () => {
    try {
      while (buffer.samples.length > 0) await storeBuffer();
    } catch (error) {
      tryAgain();
      throw error;
    } finally {
      storing = null;
    }
  });
  return storing;
}

async function storeBuffer(): Promise<void> {
  const taken = buffer;
  buffer = EMPTY;
  try {
    const state = taken.trip ? await adoptTrip(taken.trip) : await readTravelState();
    if (!state) return await forgetTrip();
    const now = serverNow();
    const measured = mergeTravelSamples([], onServerTime(taken.samples, now - Date.now()), now);
    const ofTrip = measured.filter(({ sampledAt }) => sampledAt >= startOf(state));
    await storeTravelState({ ...state, pending: mergeTravelSamples(state.pending, ofTrip, ANY_TIME) });
  } catch (error) {
    giveBack(taken);
    throw error;
  }
}

/** What could not be stored waits for the next try, unless another trip has begun meanwhile. */
function giveBack({ samples, trip }: Buffer): void {
  if (trip && buffer.trip && !isSameTrip(buffer.trip, trip)) return;
  buffer = {
    samples: mergeTravelSamples(samples, buffer.samples, ANY_TIME),
    trip: buffer.trip ?? trip,
  };
}
