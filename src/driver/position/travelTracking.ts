import { isDriverApp } from '@/core/config/appVariant';
import { hasAcceptedTripRecording } from '@/core/session/driverPrivacyAcceptance';
import { TOKEN_KEY } from '@/core/session/sessionTypes';
import { backgroundLocationPermission, locationPermission } from '@/platform/location';
import { resolveWithin } from '@/platform/resolveWithin';
import { secureStorage } from '@/platform/secureStorage';
import type { Ride } from '@/rides/record/ride';
import { adoptTrip, forgetTrip, sendRestOfTrip } from './travelQueue';
import { inTurn, readTravelState, removeTravelState, startOf, trackedIdOf } from './travelState';
import {
  keepTravelUpdates,
  setTracked,
  startTravelUpdates,
  stopTravelUpdates,
  trackedId,
  travelUpdatesRunning,
} from './travelUpdates';
import { cancelTravelUpload } from './travelUpload';

type TrackedRide = Pick<Ride, 'id' | 'status' | 'startedAt'>;

const PERMISSION_LIMIT_MS = 5_000;
const RETRY_MS = 5_000;

let latest: { key: string; answer: Promise<boolean> } | null = null;
let retry: ReturnType<typeof setTimeout> | undefined;

/**
 * Records the driver's ride while a passenger is on board, and only then. With `restoring` the ride is not known yet, and
 * a recording that the last run of the app began goes on. Answers whether the phone records; never fails.
 */
export function syncRideTravelTracking(ride: TrackedRide | null, restoring = false): Promise<boolean> {
  if (!isDriverApp()) return Promise.resolve(false);
  const key = ride ? `${ride.id}:${ride.status}:${ride.startedAt}` : restoring ? 'restoring' : 'stopped';
  if (!mayUploadGoOn(ride, restoring)) cancelTravelUpload();
  return keepUpWith(key, () => follow(ride, restoring));
}

/** Brings the phone in step with the driver's work, which `key` stands for. Never fails. */
export function keepUpWith(key: string, follow: () => Promise<boolean>): Promise<boolean> {
  if (latest?.key === key) return latest.answer;

  clearTimeout(retry);
  const answer = inTurn(follow).catch(() => {
    // The phone's storage has failed, or a trip comes first. A newer call does the same for the work of its time.
    if (latest?.answer === answer) retry = setTimeout(keepUpWith, RETRY_MS, key, follow);
    return false;
  });
  latest = { key, answer };
  return answer.finally(() => {
    if (latest?.answer === answer) latest = null;
  });
}

function mayUploadGoOn(ride: TrackedRide | null, restoring: boolean): boolean {
  if (!ride) return restoring;
  const tracked = trackedId();
  return isOnBoard(ride) && (tracked === null || tracked === ride.id);
}

const isOnBoard = ({ status }: TrackedRide) => status === 'ON_RIDE' || status === 'ARRIVED_DROPOFF';

async function follow(ride: TrackedRide | null, restoring: boolean): Promise<boolean> {
  if (ride?.status === 'ON_RIDE' && !Number.isNaN(startOf(ride))) return record(ride);
  if (!ride && restoring) return restoreTrip();

  await stopTravelUpdates();
  if (ride?.status === 'ARRIVED_DROPOFF') sendRestOfTrip();
  else if (ride || !(await isSessionStored())) await forgetTrip();
  return false;
}

async function record(ride: TrackedRide): Promise<boolean> {
  await adoptTrip(ride);
  if (!(await hasAcceptedTripRecording()) || !(await mayReadPositionInBackground())) {
    await stopTravelUpdates(); // the positions of the foreground still go through the queue
    return false;
  }
  if (await keepTravelUpdates(ride.id, 'ride')) return true;
  try {
    await startTravelUpdates(ride.id, 'ride');
    return true;
  } catch {
    await stopTravelUpdates();
    return false;
  }
}

/**
 * The app knows of no ride, and the phone of a trip: it is recorded on, or its rest is sent. Answers whether the phone
 * records.
 */
export async function restoreTrip(): Promise<boolean> {
  if (!(await hasAcceptedTripRecording())) {
    await stopTravelUpdates();
    return false;
  }
  const state = await readTravelState();
  const isRecording = state !== null && (await travelUpdatesRunning());
  setTracked(isRecording ? trackedIdOf(state) : null);
  if (state && !isRecording) {
    if (state.pending.length > 0) sendRestOfTrip();
    else await removeTravelState();
  }
  return isRecording;
}

/** The permission for the background does not tell whether it gives only approximate positions, which nobody is paid by. */
export async function mayReadPositionInBackground(): Promise<boolean> {
  const reading = Promise.all([backgroundLocationPermission(), locationPermission()]);
  const answers = await resolveWithin(reading, PERMISSION_LIMIT_MS, null);
  if (!answers) return false;
  const [background, foreground] = answers;
  return background.granted && !foreground.isApproximate;
}

/** A session that could not be read when the app started is not over, and neither is its trip. */
const isSessionStored = async () => (await secureStorage.get(TOKEN_KEY)) !== null;
