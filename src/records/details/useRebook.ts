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

/** Begins a new booking from where the rider is, unless a ride of theirs still runs. */
export function useRebook(rideId: string) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes>>();
  const startPermissionAction = usePermissionAction(rideId);
  /** "explaining": an alert says why it cannot be. */
  const [state, setState] = useState<'idle' | 'loading' | 'explaining'>('idle');
  const isRunning = useRef(false);

  const rebook = async () => {
    if (isRunning.current) return;
    const scope = startPermissionAction();
    if (!scope.shouldContinue()) return;
    isRunning.current = true;
    setState('loading');
    try {
      const explain = await startFromHere(scope, navigation);
      if (!explain || !scope.shouldContinue()) return;
      setState('explaining');
      await explain(scope.shouldContinue);
    } finally {
      isRunning.current = false;
      setState('idle');
    }
  };

  return { state, rebook };
}

/** Tells the rider what is in the way. */
type Explain = (isCurrent: () => boolean) => Promise<void>;

const explainWith =
  (title: string, text: string): Explain =>
  (isCurrent) =>
    showQueuedAlert(title, text, { isCurrent });

/** Answers how to say what is in the way. Null when nothing is, or when the rider has been told it already. */
async function startFromHere(
  scope: PermissionActionScope,
  navigation: NativeStackNavigationProp<RiderRoutes>,
): Promise<Explain | null> {
  const title = 'Chưa thể đặt lại';
  let openRide: Ride | null;
  try {
    openRide = await rideService.openRide();
  } catch (error) {
    const text = extractFormError(error, 'Không kiểm tra được chuyến đang mở. Vui lòng thử lại.');
    return text ? explainWith(title, text) : null;
  }
  if (openRide && blocksRiderNewBooking(openRide.status, openRide.scheduledPhase)) {
    return explainWith(title, 'Bạn cần hoàn tất chuyến đang mở trước khi đặt lại.');
  }
  if (!scope.shouldContinue()) return null;

  const mayAsk = await canPresentPermissionPrompt('location');
  const search = { ...scope, preferFresh: true, openSettingsWhenBlocked: true };
  const fix = await ensureCoreLocationPermission(search).catch(() => null);
  if (!scope.shouldContinue()) return null;
  if (!fix) {
    const blockedReason = await getLocationBlockedReason().catch(() => null);
    if (!blockedReason) {
      return explainWith('Chưa lấy được vị trí', 'Không lấy được vị trí hiện tại. Vui lòng thử lại.');
    }
    return mayAsk ? null : (isCurrent) => explainMissingLocation(blockedReason, isCurrent);
  }
  const address = await reverseGeocode(fix.lat, fix.lng);
  if (!scope.shouldContinue()) return null;

  useRideStore.getState().clear();
  useBookingStore.getState().reset();
  useBookingStore.getState().setPickup({ ...fix, address });
  // To the tabs that are there: new ones would draw the home again and open a reservation by itself.
  goRiderHome(navigation);
  navigation.navigate('RiderLocationPicker', {
    source: 'home',
    activeField: 'dropoff',
    autoFocus: true,
    initialStep: 'search',
  });
  return null;
}
