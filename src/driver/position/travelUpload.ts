import { apiClient } from '@/core/api/apiClient';
import { answerStatus } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { steadyNow } from '@/core/clock/steadyNow';
import { appState } from '@/platform/appState';
import { acknowledgeTravelSamples, TRAVEL_UPLOAD_BATCH_SIZE, type TravelSample } from './travelSamples';
import { inTurn, readTravelState, storeTravelState, type TravelTrackingState } from './travelState';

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
 * Sends the oldest positions of the stored trip, unless it is too early, and drops those that the server holds then.
 * Positions are stored meanwhile. `refused`: the server wants nothing more of this trip.
 */
export async function uploadTravelSamples(): Promise<'sent' | 'left' | 'refused'> {
  for (let uploads = 0; uploads < UPLOADS_IN_A_ROW; uploads += 1) {
    const state = await inTurn(readTravelState);
    if (!state || state.pending.length === 0) return 'sent';
    if (uploads === 0 && msUntilTravelUpload() > 0) return 'left';

    const batch = state.pending.slice(0, TRAVEL_UPLOAD_BATCH_SIZE);
    const answer = await send(state, batch);
    if (answer === 'cancelled') return 'sent'; // its trip is over
    if (answer === 'failed') return 'left';
    if (answer === 'refused' || answer?.travelTrackingActive === false || answer?.travelHistoryAvailable === false) {
      return 'refused';
    }
    const heldUntil = answer?.travelAcknowledgedAt ?? Number.NEGATIVE_INFINITY;
    const held = batch.filter(({ sampledAt }) => sampledAt <= heldUntil); // it cannot hold what was never sent
    if (held.length === 0) return 'left';
    await inTurn(() => drop(held, state));
  }
  return 'left';
}

async function send({ rideId, pending }: TravelTrackingState, travelFixes: TravelSample[]) {
  const upload = new AbortController();
  running = upload;
  const isSameSession = captureApiAuthSession();
  const options = { signal: upload.signal, timeout: UPLOAD_LIMIT_MS, skipNetworkNotice: true };
  const report = { ...pending.at(-1), rideId, travelFixes, shareWithRider: appState() === 'active' };
  try {
    const { data } = await apiClient.patch<TravelAnswer | null>('/drivers/me/location', report, options);
    failures = 0;
    nextUploadAt = steadyNow() + REST_MS;
    return data;
  } catch (error) {
    if (upload.signal.aborted) return 'cancelled';
    if ([401, 403].includes(answerStatus(error) ?? 0) && isSameSession()) return 'refused';
    waitAfterFailure();
    return 'failed';
  }
}

async function drop(held: TravelSample[], { rideId }: TravelTrackingState): Promise<void> {
  const state = await readTravelState();
  if (state?.rideId !== rideId) return;
  await storeTravelState({ ...state, pending: acknowledgeTravelSamples(state.pending, held) });
}

function waitAfterFailure(): void {
  failures = Math.min(failures + 1, MOST_FAILURES);
  nextUploadAt = steadyNow() + Math.min(LONGEST_WAIT_MS, 1_000 * 2 ** failures);
}
