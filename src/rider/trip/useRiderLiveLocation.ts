import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import type { LocationFix } from '@/core/geo/locationFix';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { ensureCoreLocationPermission, locatePrecisely } from '@/maps/location/ensureLocation';
import { getLastKnownCoords, subscribeLocationFix } from '@/maps/location/lastKnownLocation';
import { getLocationBlockedReason } from '@/maps/location/locationAccess';
import { isTooVague } from '@/maps/location/pickupFix';
import { appState } from '@/platform/appState';
import type { Ride } from '@/rides/record/ride';
import { isPickupRouteStatus } from '@/rides/record/rideStops';
import { rideService } from '@/rides/service/rideService';
import { useRideStore } from '@/rides/store/rideStore';
import type { BookingToast } from '../booking/useBookingToast';
import { hasHandledRiderLocationRequest, rememberHandledRiderLocationRequest } from './handledLocationRequests';
import { mayPushPosition, type PushedPosition } from './mayPushPosition';
import { useLocationRequests } from './useLocationRequests';

/**
 * Shows an approaching driver where the rider is. This begins when the rider shares their position or the driver asks
 * for it; from then on, new positions are sent automatically. Use one instance for each ride.
 */
export function useRiderLiveLocation(ride: Pick<Ride, 'id' | 'status'>, toast: BookingToast) {
  const rideId = ride.id;
  const [state, setState] = useState<'waiting' | 'sharing' | 'unavailable'>('waiting');
  const [busy, setBusy] = useState(false);
  const startPermissionAction = usePermissionAction(rideId);
  const isSending = useRef(false);
  /** Null until the server has a position of the rider for this ride. */
  const lastPush = useRef<PushedPosition>(null);

  /** Null once the driver is no longer on the way to the rider or waiting for them. */
  const approachingRide = () => {
    const { activeRide } = useRideStore.getState();
    return activeRide?.id === rideId && isPickupRouteStatus(activeRide.status) ? activeRide : null;
  };

  const send = async (fix: LocationFix): Promise<boolean> => {
    lastPush.current = { lat: fix.lat, lng: fix.lng, at: steadyNow() };
    const { shared } = await rideService.patchRiderLocation(rideId, fix);
    if (shared) setState('sharing');
    return shared;
  };

  /** Sends the first position. The later ones are then sent automatically. */
  const begin = async (locate: () => Promise<LocationFix | null>, isCurrent: () => boolean): Promise<Outcome> => {
    isSending.current = true;
    setBusy(true);
    let outcome: Outcome;
    try {
      const fix = await locate();
      if (!isCurrent()) return 'given up';
      outcome = !fix || isTooVague(fix) ? 'no position' : (await send(fix)) ? 'shared' : 'not shared';
    } catch {
      outcome = 'failed';
    } finally {
      isSending.current = false;
      setBusy(false);
    }
    if (outcome !== 'shared') {
      lastPush.current = null;
      setState('unavailable');
    }
    return outcome;
  };

  const shareRiderLocation = async () => {
    if (isSending.current || !approachingRide()) return;
    const { signal, shouldContinue } = startPermissionAction();
    const isCurrent = () => shouldContinue() && approachingRide() !== null;
    const question = { signal, shouldContinue: isCurrent, ...exactSearch(), openSettingsWhenBlocked: true };
    const locate = async () => {
      const fix = await ensureCoreLocationPermission(question);
      return fix && isTooVague(fix) ? locatePrecisely(isCurrent) : fix;
    };
    const outcome = await begin(locate, isCurrent);
    // If the permission is missing, the rider has already been told.
    if (outcome === 'no position' && (await getLocationBlockedReason().catch(() => null))) return;
    const text = FAILURE_TEXTS[outcome];
    if (text && isCurrent()) toast.show(text);
  };

  /** Answers the driver's request without asking the rider anything. */
  const answerRequest = async () => {
    const mayShare = () => {
      const approaching = approachingRide();
      return approaching !== null && approaching.shareLiveLocation !== false;
    };
    if (isSending.current || !mayShare()) return;
    await begin(() => getCurrentCoords({ ...exactSearch(), shouldContinue: mayShare }), mayShare);
  };

  const requestInHand = useRef<string>(null);
  const handleRiderLocationRequest = async (requestedAt: string) => {
    if (requestInHand.current || lastPush.current) return;
    requestInHand.current = requestedAt;
    const isHandled = await hasHandledRiderLocationRequest(rideId, requestedAt).catch(() => false);
    if (!isHandled && !lastPush.current && approachingRide()) {
      await rememberHandledRiderLocationRequest(rideId, requestedAt).catch(() => {});
      await answerRequest();
    }
    requestInHand.current = null;
  };

  useLocationRequests(ride, {
    onKnownLocation({ lat, lng, observedAt }) {
      if (!approachingRide()) return;
      lastPush.current = { lat, lng, at: Date.parse(observedAt ?? '') || steadyNow() };
      setState('sharing');
    },
    onRequest: handleRiderLocationRequest,
  });

  const pushRiderLocation = useEffectEvent(async (fix: LocationFix) => {
    const isWanted = appState() === 'active' && lastPush.current !== null && approachingRide() !== null;
    if (!isWanted || isSending.current || isTooVague(fix) || !mayPushPosition(fix, lastPush.current, steadyNow()))
      return;
    isSending.current = true;
    await send(fix).catch(() => undefined); // the next position follows soon
    isSending.current = false;
  });
  useEffect(() => subscribeLocationFix(pushRiderLocation), []);

  return { state, busy, shareRiderLocation };
}

/** If the last known position is inaccurate, the phone must find a new one. */
function exactSearch() {
  const known = getLastKnownCoords();
  return { preferFresh: true, ...(known && isTooVague(known) && { maxAgeMs: 0 }) };
}

type Outcome = 'shared' | 'given up' | 'no position' | 'not shared' | 'failed';

const FAILURE_TEXTS: Partial<Record<Outcome, string>> = {
  'no position': 'Không lấy được vị trí. Thử lại.',
  'not shared': 'Chưa chia sẻ được vị trí. Thử lại.',
  failed: 'Không chia sẻ được vị trí. Thử lại.',
};
