/*
 * Returns a function that puts the ride in 'follow' mode at once and then, if no usable position
 * is known, looks into the location permission. The mode is set before any wait and is not taken
 * back here, so a refusal or an error leaves it as it is.
 */
import { useRef } from 'react';
import { usePermissionAction } from '@/core/permissions/permissionAction';
import { ensureCoreLocationPermission } from '@/maps/location/ensureLocation';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { getLocationAccessState } from '@/maps/location/locationAccess';
import { usableNavigationFix } from '@/maps/routing/navFixes';
import { getRideNavigationMode, setRideNavigationMode } from '@/maps/routing/rideNavigationChoice';
import type { OpenedRide } from '../screen/openedRide';

/**
 * Starts the guidance. If the permission for the position is missing, the driver is asked while they already see the route.
 */
export function useInAppNavigation(opened: OpenedRide): () => Promise<void> {
  const { rideId } = opened;
  const startPermission = usePermissionAction(rideId);
  // A ref changes without a render, so a second press during the wait sets the mode again but does
  // not ask twice.
  const isAsking = useRef(false);

  return async function beginInAppNavigation() {
    setRideNavigationMode(rideId, 'follow');
    if (isAsking.current || usableNavigationFix(getLastKnownCoords())) return;
    isAsking.current = true;
    const { signal, shouldContinue: isHere } = startPermission();
    // Reads the mode and the status afresh at each call, since both can change while the request
    // waits.
    const shouldContinue = () => {
      const status = opened.get().ride?.status;
      return isHere() && getRideNavigationMode(rideId) === 'follow' && (status === 'ACCEPTED' || status === 'ON_RIDE');
    };
    try {
      const access = await getLocationAccessState();
      if (access === 'granted' || access === 'unavailable' || !shouldContinue()) return;
      await ensureCoreLocationPermission({ signal, shouldContinue, role: 'driver', openSettingsWhenBlocked: true });
    } catch {
      // The route is shown without the driver on it.
    } finally {
      isAsking.current = false;
    }
  };
}
