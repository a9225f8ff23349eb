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
 * Records the driver's ride while a rider is on board, and only then. `restoring`: the ride is not known yet, and a
 * recording that began before the app was restarted goes on. Returns whether the phone records; never fails.
 */
export function syncRideTravelTracking(ride: TrackedRide | null, restoring = false): Promise<boolean> {
  if (!isDriverApp()) return Promise.resolve(false);
  const key = ride ? `${ride.id}:${ride.status}:${ride.startedAt}` : restoring ? 'restoring' : 'stopped';
  if (!mayUploadGoOn(ride, restoring)) cancelTravelUpload();
  return followWork(key, () => follow(ride, restoring));
}

/** Adapts the recording to the driver's present work, which `key` identifies. Repeats this after a failure; never fails. */
export function followWork(key: string, follow: () => Promise<boolean>): Promise<boolean> {
  if (latest?.key === key) return latest.answer;

  clearTimeout(retry);
  const answer = inTurn(follow).catch(() => {
    // The phone's storage has failed, or another trip has to end first. A newer call replaces this one.
    if (latest?.answer === answer) retry = setTimeout(followWork, RETRY_MS, key, follow);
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
    await stopTravelUpdates(); // positions taken while the app is open still go through the queue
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

/** The app knows of no ride. If a trip is stored, goes on recording it or sends the rest. Returns whether it records. */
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

/** The background permission does not say whether positions are only approximate, and drivers are not paid by those. */
export async function mayReadPositionInBackground(): Promise<boolean> {
  const reading = Promise.all([backgroundLocationPermission(), locationPermission()]);
  const answers = await resolveWithin(reading, PERMISSION_LIMIT_MS, null);
  if (!answers) return false;
  const [background, foreground] = answers;
  return background.granted && !foreground.isApproximate;
}

/** If the session could not be read when the app started, it is not over, and neither is its trip. */
const isSessionStored = async () => (await secureStorage.get(TOKEN_KEY)) !== null;
