import { type EventArg, type NavigationAction, useIsFocused, useRoute } from '@react-navigation/native';
import { useEffect } from 'react';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { canDriverCancelRide } from '@/rides/record/rideStatus';
import { knownAutoAccept } from '@/rides/service/knownAutoAccept';
import { useTripCancellationRequest } from '@/rides/tripSheet/useTripCancellationRequest';
import { onCancel } from '../steps/driverCancellation';
import { closePage, forgetOffer } from './leaveRide';
import { type OpenedRide, type RideRoute, useOpenedRideState } from './openedRide';
import { ridePhase } from './ridePhase';

/** What happens when the page is left, and when the ride ends while the page is covered. */
export function useWayOut(opened: OpenedRide): void {
  const { navigation } = opened;
  const isFocused = useIsFocused();
  useEffect(
    () => navigation.addListener('beforeRemove', (event) => setOfferAside(opened, event)),
    [opened, navigation],
  );
  useEffect(() => {
    if (isFocused && opened.get().exit) closePage(opened); // the ride ended while another screen was in front
  }, [isFocused, opened]);
  useCancellationFromDetails(opened, isFocused);
}

/** The driver has left an offer without answering. It does not open again by itself, and the next one may open. */
function setOfferAside(opened: OpenedRide, { data }: EventArg<'beforeRemove', true, { action: NavigationAction }>) {
  const { rideId } = opened;
  const { ride, work, exit } = opened.get();
  const dispatch = useDriverStore.getState();
  const isAnswered = work === 'accepting' || work === 'skipping' || exit !== null || dispatch.isSelfSkipped(rideId);
  if (isAnswered || !ride || leadsTo(data.action, rideId)) return;
  if (ridePhase(ride, useAuthStore.getState().profile?.id) !== 'offer') return;

  if (ride.status === 'SEARCHING') forgetOffer(opened);
  else dispatch.clearPresentedOffer(rideId); // an invitation stays open on the board of customers
}

/** Whether another page of the same ride replaces this one. */
const leadsTo = ({ type, payload }: NavigationAction, rideId: string) =>
  type === 'REPLACE' && (payload as { params?: { rideId?: string } } | undefined)?.params?.rideId === rideId;

/** The details of the ride lie above this page and hand a cancellation back to it. */
function useCancellationFromDetails(opened: OpenedRide, focused: boolean) {
  const { cancelRideId } = useRoute<RideRoute>().params;
  const ride = useOpenedRideState(opened, (state) => state.ride);
  useTripCancellationRequest({
    requestedRideId: cancelRideId,
    rideId: opened.rideId,
    focused,
    ready: ride !== null,
    allowed: canDriverCancelRide(ride, knownAutoAccept()),
    onConsume: () => opened.navigation.setParams({ cancelRideId: undefined }),
    onCancel: () => void onCancel(opened),
  });
}
