import { hasAcceptedTripRecording } from '@/core/session/driverPrivacyAcceptance';
import { readForegroundPermission } from '@/maps/location/locationAccess';
import { byPhoneClock } from '@/maps/location/locationSample';
import type { TaskEvent } from '@/platform/backgroundTasks';
import type { Position } from '@/platform/location';
import { forgetTrip, sendTravelSamples, storeTravelSamples } from './travelQueue';
import { type TravelSample, WORST_ACCURACY_M } from './travelSamples';
import { inTurn } from './travelState';
import { setTracked } from './travelUpdates';

/** Takes what the phone measured without a screen. */
export async function takeTravelBatch({ data, error }: TaskEvent): Promise<void> {
  if (error) return setTracked(null); // positions of the foreground count again
  const { locations } = (data ?? {}) as { locations?: Position[] };
  if (!locations?.length) return;

  // The recording began with the driver's consent; a phone that cannot say now does not take it back.
  const isAccepted = await hasAcceptedTripRecording().catch(() => true);
  const isApproximate = (await readForegroundPermission())?.isApproximate; // since the recording began
  const samples = isApproximate ? [] : toSamples(locations);
  const taken = isAccepted ? storeTravelSamples(samples) : inTurn(forgetTrip);
  await taken.catch(() => {});
  await sendTravelSamples(); // the phone may stop the app as soon as the task ends
}

function toSamples(locations: Position[]): TravelSample[] {
  const newestAt = Math.max(...locations.map(({ timestamp }) => timestamp));
  const shiftMs = byPhoneClock(newestAt) - newestAt; // the same for all, or they could change places
  return locations.map(({ coords: { latitude, longitude, accuracy }, timestamp }) => ({
    lat: latitude,
    lng: longitude,
    accuracy: accuracy ?? WORST_ACCURACY_M,
    sampledAt: timestamp + shiftMs,
  }));
}
