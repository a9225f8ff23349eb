import { hasAcceptedTripRecording } from '@/core/session/driverPrivacyAcceptance';
import { readForegroundPermission } from '@/maps/location/locationAccess';
import { byPhoneClock } from '@/maps/location/locationSample';
import type { TaskEvent } from '@/platform/backgroundTasks';
import type { Position } from '@/platform/location';
import { forgetTrip, sendTravelSamples, storeTravelSamples } from './travelQueue';
import { type TravelSample, WORST_ACCURACY_M } from './travelSamples';
import { inTurn } from './travelState';
import { setTracked } from './travelUpdates';

/** Takes the positions that the phone has recorded in the background. */
export async function takeTravelBatch({ data, error }: TaskEvent): Promise<void> {
  if (error) return setTracked(null); // the app reports positions by itself again
  const { locations } = (data ?? {}) as { locations?: Position[] };
  if (!locations?.length) return;

  // The driver agreed before the recording began. That still holds if the phone cannot read it now.
  const isAccepted = await hasAcceptedTripRecording().catch(() => true);
  // The driver may have switched precise positions off during the recording.
  const isApproximate = (await readForegroundPermission())?.isApproximate;
  const samples = isApproximate ? [] : toSamples(locations);
  const taken = isAccepted ? storeTravelSamples(samples) : inTurn(forgetTrip);
  await taken.catch(() => {});
  await sendTravelSamples(); // the phone may stop the app as soon as the task ends
}

function toSamples(locations: Position[]): TravelSample[] {
  const newestAt = Math.max(...locations.map(({ timestamp }) => timestamp));
  const shiftMs = byPhoneClock(newestAt) - newestAt; // one shift for all, so that their order stays
  return locations.map(({ coords: { latitude, longitude, accuracy }, timestamp }) => ({
    lat: latitude,
    lng: longitude,
    accuracy: accuracy ?? WORST_ACCURACY_M,
    sampledAt: timestamp + shiftMs,
  }));
}
