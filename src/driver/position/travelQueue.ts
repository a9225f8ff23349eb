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
let storing: Promise<void> | null = null;
let sending: Promise<void> | null = null;
let nextTry: ReturnType<typeof setTimeout> | undefined;

/** For positions of a started trip while the phone does not record it by itself. Done when the position is stored. */
export async function submitForegroundTravelFix(ride: Trip, sample: TravelSample): Promise<void> {
  if (!isDriverApp() || Number.isNaN(startOf(ride))) return;
  await storeTravelSamples([sample], ride);
  void sendTravelSamples();
}

/** Fails when the phone could not store them; they wait for the next try then. */
export function storeTravelSamples(samples: TravelSample[], trip: Trip | null = null): Promise<void> {
  const isOfAnother = trip && buffer.trip && !isSameTrip(buffer.trip, trip);
  buffer = {
    samples: mergeTravelSamples(isOfAnother ? [] : buffer.samples, samples, WHENEVER),
    trip: trip ?? buffer.trip,
  };
  return emptyBuffer();
}

/** Sends what is due, and comes back for the rest. Never fails. */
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

/** At the end of a trip: no more positions will come, and the price is made of those that the server has. */
export function sendRestOfTrip(): void {
  endTravelRest();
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

/** The stored trip, if it is this one. Otherwise a new one takes its place. */
export async function adoptTrip(trip: Trip): Promise<TravelTrackingState> {
  const stored = await readTravelState();
  if (stored && isSameTrip({ id: stored.rideId, startedAt: stored.startedAt }, trip)) return stored;
  cancelTravelUpload();
  forgetTravelWaits();
  await stopTravelUpdates();
  const state = { rideId: trip.id, startedAt: trip.startedAt ?? '', pending: [] };
  await storeTravelState(state);
  return state;
}

/** Nothing is recorded any more, and nothing of the trip stays on the phone. */
export async function forgetTrip(): Promise<void> {
  cancelTravelUpload();
  clearTimeout(nextTry);
  buffer = EMPTY;
  forgetTravelWaits();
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
    await storeTravelState({ ...state, pending: mergeTravelSamples(state.pending, ofTrip, WHENEVER) });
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
