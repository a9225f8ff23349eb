/*
 * Checks for an open ride, finds the phone's position and its address, and then replaces the
 * booking draft and opens the location picker at the drop-off. `rebook` guards against repeated
 * presses and keeps the button state, while `startFromHere` does the work and returns null or a
 * function that tells the rider why it stopped. `rebook` runs that function itself, so the state
 * is "explaining" until the explanation has ended. Between the waits, the permission scope is
 * asked whether the action still counts, so that a late answer does not navigate or change the
 * draft.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useRef, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { canPresentPermissionPrompt } from '@/core/permissions/promptCooldown';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { RiderRoutes } from '@/core/screen/routes';
import { ensureCoreLocationPermission, explainMissingLocation } from '@/maps/location/ensureLocation';
import { getLocationBlockedReason } from '@/maps/location/locationAccess';
import { reverseGeocode } from '@/maps/places/addressLookup';
import type { Ride } from '@/rides/record/ride';
import { goRiderHome } from '@/rides/record/riderRoutes';
import { blocksRiderNewBooking } from '@/rides/record/rideStatus';
import { rideService } from '@/rides/service/rideService';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';

/** Starts a new booking from the rider's position, unless an open ride prevents it. */
export function useRebook(rideId: string) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes>>();
  const startPermissionAction = usePermissionAction(rideId);
  /** "explaining": an alert says why no booking can be started. */
  const [state, setState] = useState<'idle' | 'loading' | 'explaining'>('idle');
  // A ref changes at once, while state changes only with the next render, so a second press before
  // that render is stopped too.
  const isRunning = useRef(false);

  const rebook = async () => {
    if (isRunning.current) return;
    const scope = startPermissionAction();
    // Checked before the lock is set: leaving here skips the `finally` below, which is what would
    // release the lock.
    if (!scope.shouldContinue()) return;
    isRunning.current = true;
    setState('loading');
    try {
      const explain = await startFromHere(scope, navigation);
      // Null stands both for a booking that was started and for a stop that needs no words, so
      // neither case shows an alert.
      if (!explain || !scope.shouldContinue()) return;
      setState('explaining');
      await explain(scope.shouldContinue);
    } finally {
      // Runs after the early return and after an error as well. Otherwise, the lock would stay set
      // and later presses would do nothing.
      isRunning.current = false;
      setState('idle');
    }
  };

  return { state, rebook };
}

/** Tells the rider why no booking can be started. */
type Explain = (isCurrent: () => boolean) => Promise<void>;

const explainWith =
  (title: string, text: string): Explain =>
  (isCurrent) =>
    showQueuedAlert(title, text, { isCurrent });

/**
 * Starts the booking. If that is not possible, returns the function that tells the rider why, or null if they know it
 * already.
 */
async function startFromHere(
  scope: PermissionActionScope,
  navigation: NativeStackNavigationProp<RiderRoutes>,
): Promise<Explain | null> {
  const title = 'Chưa thể đặt lại';
  let openRide: Ride | null;
  try {
    // Comes before anything about the location, so that a rider with an open ride is not asked for
    // a permission that could not help them.
    openRide = await rideService.openRide();
  } catch (error) {
    const text = extractFormError(error, 'Không kiểm tra được chuyến đang mở. Vui lòng thử lại.');
    return text ? explainWith(title, text) : null;
  }
  if (openRide && blocksRiderNewBooking(openRide.status, openRide.scheduledPhase)) {
    return explainWith(title, 'Bạn cần hoàn tất chuyến đang mở trước khi đặt lại.');
  }
  if (!scope.shouldContinue()) return null;

  // Read before the permission is requested, because the choice further down depends on whether a
  // prompt could be presented at this moment.
  const mayAsk = await canPresentPermissionPrompt('location');
  const search = { ...scope, preferFresh: true, openSettingsWhenBlocked: true };
  // A rejected request becomes null, so an error and a missing position take the same path below.
  const fix = await ensureCoreLocationPermission(search).catch(() => null);
  if (!scope.shouldContinue()) return null;
  if (!fix) {
    const blockedReason = await getLocationBlockedReason().catch(() => null);
    if (!blockedReason) {
      return explainWith('Chưa lấy được vị trí', 'Không lấy được vị trí hiện tại. Vui lòng thử lại.');
    }
    // If a prompt could be presented, the rider has met the question already and nothing more is
    // said. Otherwise, they would see no reaction to their press, so the blocked reason is
    // explained.
    return mayAsk ? null : (isCurrent) => explainMissingLocation(blockedReason, isCurrent);
  }
  const address = await reverseGeocode(fix.lat, fix.lng);
  if (!scope.shouldContinue()) return null;

  // Up to here, this function has touched neither store, so each earlier return leaves the rider's
  // draft as it was. The reset has to come before `setPickup`, or it would wipe the new pickup.
  useRideStore.getState().clear();
  useBookingStore.getState().reset();
  useBookingStore.getState().setPickup({ ...fix, address });
  // Goes back to the tabs that are open. New ones would contain another home, which would open a reservation by itself.
  goRiderHome(navigation);
  navigation.navigate('RiderLocationPicker', {
    source: 'home',
    activeField: 'dropoff',
    autoFocus: true,
    initialStep: 'search',
  });
  return null;
}
