import { apiClient } from '@/core/api/apiClient';
import { answerStatus } from '@/core/api/apiErrors';
import { captureApiToken } from '@/core/api/apiToken';
import { steadyNow } from '@/core/clock/steadyNow';
import { appState } from '@/platform/appState';
import { acknowledgeTravelSamples, TRAVEL_UPLOAD_BATCH_SIZE, type TravelSample } from './travelSamples';
import { inTurn, readTravelState, storeTravelState, type TravelTrackingState, trackedIdOf } from './travelState';

const UPLOAD_LIMIT_MS = 5_000;
const UPLOADS_IN_A_ROW = 2;
const PAUSE_MS = 10_000;
const MOST_FAILURES = 6;
const LONGEST_WAIT_MS = 60_000;

interface TravelAnswer {
  travelTrackingActive?: boolean;
  travelHistoryAvailable?: boolean;
  deliveryTrackingActive?: boolean;
  /** Epoch ms up to which the server holds the positions. */
  travelAcknowledgedAt?: number;
}

let nextUploadAt = 0;
let failures = 0;
let running: AbortController | null = null;

export const cancelTravelUpload = (): void => running?.abort();
export const msUntilTravelUpload = (): number => Math.max(0, nextUploadAt - steadyNow());

export function resetUploadWaits(): void {
  nextUploadAt = 0;
  failures = 0;
}

/** Ends the pause after a successful upload, but not the wait after a failure. */
export function endUploadPause(): void {
  if (failures === 0) nextUploadAt = 0;
}

/**
 * Sends the oldest positions of the stored trip, unless it is too early, and removes those that the server has. Others can
 * be stored at the same time. `refused`: the server wants no more of this trip.
 */
export async function uploadTravelSamples(): Promise<'sent' | 'left' | 'refused'> {
  for (let uploads = 0; uploads < UPLOADS_IN_A_ROW; uploads += 1) {
    const state = await inTurn(readTravelState);
    if (!state || state.pending.length === 0) return 'sent';
    if (uploads === 0 && msUntilTravelUpload() > 0) return 'left';

    const isTrip = state.rideId !== '';
    const batch = isTrip ? state.pending.slice(0, TRAVEL_UPLOAD_BATCH_SIZE) : state.pending;
    const answer = await send(isTrip ? tripReport(state, batch) : parcelReport(state));
    if (answer === 'cancelled') return 'sent'; // the trip is over
    if (answer === 'failed') return 'left';
    if (answer === 'refused' || (isTrip ? isTripOver(answer) : answer?.deliveryTrackingActive === false)) {
      return 'refused';
    }
    const heldUntil = isTrip ? (answer?.travelAcknowledgedAt ?? Number.NEGATIVE_INFINITY) : Number.POSITIVE_INFINITY;
    const held = batch.filter(({ sampledAt }) => sampledAt <= heldUntil); // never drop what was not sent
    if (held.length === 0) return 'left';
    await inTurn(() => drop(held, state));
  }
  return 'left';
}

const tripReport = ({ rideId, pending }: TravelTrackingState, travelFixes: TravelSample[]) => ({
  ...pending.at(-1),
  rideId,
  travelFixes,
  shareWithRider: appState() === 'active',
});

/** For a parcel, only the present position is sent. */
const parcelReport = ({ deliveryRunId, deliveryId, pending }: TravelTrackingState) => ({
  ...pending.at(-1),
  ...(deliveryRunId ? { deliveryRunId } : { deliveryId }),
  shareWithRider: true,
});

const isTripOver = (answer: TravelAnswer | null): boolean =>
  answer?.travelTrackingActive === false || answer?.travelHistoryAvailable === false;

async function send(report: object) {
  const upload = new AbortController();
  running = upload;
  const isSameToken = captureApiToken();
  const options = { signal: upload.signal, timeout: UPLOAD_LIMIT_MS, skipNetworkNotice: true };
  try {
    const { data } = await apiClient.patch<TravelAnswer | null>('/drivers/me/location', report, options);
    failures = 0;
    nextUploadAt = steadyNow() + PAUSE_MS;
    return data;
  } catch (error) {
    if (upload.signal.aborted) return 'cancelled';
    if ([401, 403].includes(answerStatus(error) ?? 0) && isSameToken()) return 'refused';
    waitAfterFailure();
    return 'failed';
  }
}

async function drop(held: TravelSample[], sent: TravelTrackingState): Promise<void> {
  const state = await readTravelState();
  if (!state || trackedIdOf(state) !== trackedIdOf(sent)) return;
  await storeTravelState({ ...state, pending: acknowledgeTravelSamples(state.pending, held) });
}

function waitAfterFailure(): void {
  failures = Math.min(failures + 1, MOST_FAILURES);
  nextUploadAt = steadyNow() + Math.min(LONGEST_WAIT_MS, 1_000 * 2 ** failures);
}
