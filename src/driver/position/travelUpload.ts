import { apiClient } from '@/core/api/apiClient';
import { answerStatus } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { steadyNow } from '@/core/clock/steadyNow';
import { appState } from '@/platform/appState';
import { acknowledgeTravelSamples, TRAVEL_UPLOAD_BATCH_SIZE, type TravelSample } from './travelSamples';
import { storeTravelState, type TravelTrackingState } from './travelState';

const UPLOAD_LIMIT_MS = 5_000;
const UPLOADS_IN_A_ROW = 2;
const REST_MS = 10_000;
const MOST_FAILURES = 6;
const LONGEST_WAIT_MS = 60_000;

interface TravelAnswer {
  travelTrackingActive?: boolean;
  travelHistoryAvailable?: boolean;
  /** Epoch ms up to which the server holds the positions. */
  travelAcknowledgedAt?: number;
}

let nextUploadAt = 0;
let failures = 0;
let running: AbortController | null = null;

export const cancelTravelUpload = (): void => running?.abort();
export const msUntilTravelUpload = (): number => Math.max(0, nextUploadAt - steadyNow());

export function forgetTravelWaits(): void {
  nextUploadAt = 0;
  failures = 0;
}

/** The rest after a success is over; the wait after a failure goes on. */
export function endTravelRest(): void {
  if (failures === 0) nextUploadAt = 0;
}

/**
 * Sends the oldest pending samples of the trip, unless it is too early, and drops those that the server holds then.
 * False: the server wants nothing more of this trip.
 */
export async function uploadTravelSamples(state: TravelTrackingState): Promise<boolean> {
  if (msUntilTravelUpload() > 0) return true;
  for (let uploads = 0; uploads < UPLOADS_IN_A_ROW && state.pending.length > 0; uploads += 1) {
    const batch = state.pending.slice(0, TRAVEL_UPLOAD_BATCH_SIZE);
    const isSameSession = captureApiAuthSession();
    let answer: TravelAnswer | null;
    try {
      answer = await send(state, batch);
    } catch (error) {
      const isRefused = [401, 403].includes(answerStatus(error) ?? 0) && isSameSession();
      if (!isRefused) waitAfterFailure();
      return !isRefused;
    }
    if (answer?.travelTrackingActive === false || answer?.travelHistoryAvailable === false) return false;

    failures = 0;
    nextUploadAt = steadyNow() + REST_MS;
    const heldUntil = answer?.travelAcknowledgedAt ?? Number.NEGATIVE_INFINITY;
    const held = batch.filter(({ sampledAt }) => sampledAt <= heldUntil); // it cannot hold what was never sent
    if (held.length === 0) return true;
    state.pending = acknowledgeTravelSamples(state.pending, held);
    await storeTravelState(state);
  }
  return true;
}

async function send({ rideId, pending }: TravelTrackingState, travelFixes: TravelSample[]) {
  running = new AbortController();
  const options = { signal: running.signal, timeout: UPLOAD_LIMIT_MS, skipNetworkNotice: true };
  const report = { ...pending.at(-1), rideId, travelFixes, shareWithRider: appState() === 'active' };
  try {
    return (await apiClient.patch<TravelAnswer | null>('/drivers/me/location', report, options)).data;
  } finally {
    running = null;
  }
}

function waitAfterFailure(): void {
  failures = Math.min(failures + 1, MOST_FAILURES);
  nextUploadAt = steadyNow() + Math.min(LONGEST_WAIT_MS, 1_000 * 2 ** failures);
}
