import { onServerClock } from '@/core/api/serverClock';
import { steadyNow } from '@/core/clock/steadyNow';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import { distanceMeters } from '@/core/geo/geoMath';
import { type DriverLocationSample, isUsableDriverLocation } from '@/core/geo/locationFreshness';
import { hooks } from '@/core/hooks';
import { onReturnToApp } from '@/core/screen/onReturnToApp';
import type { CarriedDelivery } from '@/delivery/model/deliveryStops';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { appState } from '@/platform/appState';
import { resolveWithin } from '@/platform/resolveWithin';
import type { Unsubscribe } from '@/platform/types';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverService } from '@/rides/service/driverService';
import { useDriverStore } from '../dispatch/driverStore';
import { decideDriverTelemetryPush } from './driverTelemetry';
import { submitForegroundTravelFix } from './travelQueue';
import { isDeliveryTrackingRunning, isRideTravelTrackingRunning } from './travelUpdates';

/** The least time between two searches for a position, unless one is forced. */
export const DRIVER_LOCATION_RECOVERY_MS = 120_000;
const PARCEL_REPORT_MS = 5_000;
const PUSH_LIMIT_MS = 20_000; // a report that hangs must not block all later ones

interface Listeners {
  /** Called when it changes whether the phone can tell where the driver is. */
  onAvailability(isAvailable: boolean): void;
  onFix(fix: DriverLocationSample): void;
}

/** Tells the server where the driver is, as often as needed. Each account has its own reporter, which `start` starts. */
export function createPositionReporter({ onAvailability, onFix }: Listeners) {
  let isStarted = false;
  let last: { fix: DriverLocationSample; rideId?: string } | null = null;
  let pushedAt = Number.NEGATIVE_INFINITY;
  let isPushing = false;
  let reading: object | null = null;
  let readAt = Number.NEGATIVE_INFINITY;
  let isUnavailable = false;

  const isReporting = () => isStarted && appState() === 'active';

  async function pushLocation(fix: DriverLocationSample, silent = false): Promise<void> {
    if (!isReporting() || !isUsable(fix)) return;
    if (!silent) onFix(fix);
    if (isUnavailable) {
      isUnavailable = false;
      onAvailability(true);
    }

    const ride = drivenRide();
    const parcel = isOnTheWay(ride) ? null : hooks.carriedDelivery(); // positions of a started trip have their own queue
    const isTracked =
      (ride && isRideTravelTrackingRunning(ride.id)) || (parcel && isDeliveryTrackingRunning(idOf(parcel)));
    if (isPushing || isTracked) return; // tracked: the phone reports by itself
    if (!isWorthPushing(fix, ride, parcel) || (parcel && !mayReportParcel(parcel))) return;
    last = { fix, rideId: ride?.id };
    pushedAt = steadyNow();
    isPushing = true;
    await resolveWithin(send(fix, ride, parcel), PUSH_LIMIT_MS, null); // the next position makes up for a lost one
    isPushing = false;
  }

  function isWorthPushing(fix: DriverLocationSample, ride: Ride | null, parcel: CarriedDelivery | null): boolean {
    const isSameRide = last !== null && last.rideId === ride?.id;
    return decideDriverTelemetryPush({
      onTrip: ride !== null || parcel !== null,
      elapsedMs: steadyNow() - pushedAt,
      distanceFromLastPushM: last && isSameRide ? distanceMeters(last.fix, fix) : undefined,
    }).shouldPush;
  }

  /** Reports the position that the app knows. If there is none, asks the phone: at once with `force`, else now and then. */
  async function refreshLocation(force = false): Promise<void> {
    if (!isReporting() || (reading && !force)) return;
    const known = getLastKnownCoords();
    if (isUsable(known)) return pushLocation(known);

    const isDue = steadyNow() - Math.max(pushedAt, readAt) >= DRIVER_LOCATION_RECOVERY_MS;
    if (!force && (!isDue || drivenRide())) return;

    const own = {}; // a forced search replaces one that began before the driver left the app
    reading = own;
    readAt = steadyNow();
    const isCurrent = () => reading === own && isReporting();
    const fix = await getCurrentCoords({ preferFresh: true, shouldContinue: isCurrent }).catch(() => null);
    const isWanted = isCurrent();
    if (reading === own) reading = null;
    if (!isWanted) return;
    if (fix) await pushLocation(fix);
    else if (!isUnavailable && !isUsable(getLastKnownCoords())) {
      isUnavailable = true;
      onAvailability(false);
    }
  }

  return {
    pushLocation,
    refreshLocation,
    /** Reports until the returned function is called, beginning with the present position. */
    start(): Unsubscribe {
      isStarted = true;
      const refresh = () => void refreshLocation(true);
      const stopListening = onReturnToApp(refresh);
      refresh();
      return () => {
        isStarted = false;
        reading = null;
        stopListening();
      };
    },
  };
}

/** Simulators give positions without a time, and those count, too. */
const isUsable = (fix: DriverLocationSample | null): fix is DriverLocationSample =>
  isUsableDriverLocation(fix, isSimulatorRuntime());

function drivenRide(): Ride | null {
  const { activeRide } = useDriverStore.getState();
  return isDriverActiveStatus(activeRide?.status) ? activeRide : null;
}

const isOnTheWay = (ride: Ride | null): ride is Ride => ride?.status === 'ON_RIDE' && Boolean(ride.startedAt);

const idOf = ({ deliveryRunId, deliveryId }: CarriedDelivery): string => deliveryRunId ?? deliveryId ?? '';

/** The home and the page of a parcel may report at the same time, so one limit holds for both. */
let parcelReport = { id: '', at: 0 };

function mayReportParcel(parcel: CarriedDelivery): boolean {
  const id = idOf(parcel);
  if (parcelReport.id === id && steadyNow() - parcelReport.at < PARCEL_REPORT_MS) return false;
  parcelReport = { id, at: steadyNow() };
  return true;
}

async function send(
  { lat, lng, accuracy, sampledAt }: DriverLocationSample,
  ride: Ride | null,
  parcel: CarriedDelivery | null,
): Promise<void> {
  const watchedBy = { shareWithRider: ride !== null || parcel !== null, rideId: ride?.id, ...parcel };
  if (!isOnTheWay(ride)) {
    const serverTime = sampledAt && onServerClock(sampledAt);
    await driverService.updateLocation(lat, lng, { ...watchedBy, accuracy, sampledAt: serverTime });
  } else if (accuracy === undefined || sampledAt === undefined) {
    await driverService.updateLocation(lat, lng, { ...watchedBy, travelFixes: [] });
  } else {
    // Drivers are paid by the positions of a started trip. Their queue keeps what cannot be sent. It is not awaited, so
    // that the next position is taken, too.
    submitForegroundTravelFix(ride, { lat, lng, accuracy, sampledAt }).catch(() => {});
  }
}
