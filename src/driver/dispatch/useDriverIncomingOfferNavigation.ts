import { CommonActions, StackActions } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { DriverRoutes } from '@/core/screen/routes';
import type { DispatchOffer } from '@/rides/record/ride';
import { useDriverStore } from './driverStore';
import { blocksNearbyWhileActive } from './offerRules';
import { isOpenOffer, OFFER_SKIP_NAV_SETTLE_MS, offerSecondsLeft } from './offerTiming';

/** The page that was opened last without the driver's doing. */
let openedRouteKey: string | undefined;

/**
 * Opens the ride page for the offer that waits in the dispatch store. Each offer opens it once. With a parcel no ride is
 * offered; after a slow start, an offer may have come up before the parcel was known.
 */
export function useDriverIncomingOfferNavigation(hasParcel: boolean): void {
  const isNavigationReady = useNavigationReadiness();
  const rideId = useDriverStore((state) => state.incomingRequest?.id);
  const offerId = useDriverStore((state) => state.incomingRequest?.offerId);
  const offerExpiresAt = useDriverStore((state) => state.incomingRequest?.offerExpiresAt);
  const isAnswering = useDriverStore(isAnsweringOffer);
  const isOnRide = useDriverStore((state) => blocksNearbyWhileActive(state.activeRide));

  // biome-ignore lint/correctness/useExhaustiveDependencies: any of these changes may let the waiting offer open.
  useEffect(
    () => showIncomingOffer(hasParcel),
    [rideId, offerId, offerExpiresAt, isAnswering, isOnRide, isNavigationReady, hasParcel],
  );
  useEffect(() => {
    if (hasParcel) closeOpenedOffer();
  }, [hasParcel]);
}

/** Whether screens can be opened: not yet when the first one is being drawn. */
function useNavigationReadiness(): boolean {
  const [isReady, setReady] = useState(() => rootNavigationRef.isReady());
  useEffect(() => rootNavigationRef.addListener('ready', () => setReady(true)), []);
  return isReady;
}

type DispatchState = ReturnType<typeof useDriverStore.getState>;

/** The answer to the offer on screen is on its way: the next one waits until it is known. */
const isAnsweringOffer = ({ skippingOfferKey, acceptingRideId }: DispatchState) =>
  skippingOfferKey !== null || acceptingRideId !== null;

/** Answers how to call it off, while the page of another offer is about to give way. */
function showIncomingOffer(hasParcel: boolean): (() => void) | undefined {
  const dispatch = useDriverStore.getState();
  const offer = dispatch.incomingRequest;
  if (!offer || isAnsweringOffer(dispatch) || !rootNavigationRef.isReady()) return;

  const shown = shownRideRoute();
  if (hasParcel || blocksNearbyWhileActive(dispatch.activeRide)) dispatch.dismissRequest();
  else if (!shown) openRideRequest(offer);
  else if (shown.params.rideId === offer.id) renewShownOffer(shown.key, offer);
  else return replaceShownOffer(shown.params.rideId, offer);
}

function replaceShownOffer(shownRideId: string, offer: DispatchOffer) {
  useDriverStore.getState().markSelfSkipped(shownRideId); // the driver does not leave it, and need not hear of its end
  const timer = setTimeout(() => openRideRequest(offer), OFFER_SKIP_NAV_SETTLE_MS);
  return () => clearTimeout(timer);
}

/** The page that is open already shows the offer. It stays the presented one, or a later offer would push it aside. */
function renewShownOffer(routeKey: string, { id, offerId, offerExpiresAt }: DispatchOffer) {
  if (offerId) {
    rootNavigationRef.dispatch({ ...CommonActions.setParams({ offerId, offerExpiresAt }), source: routeKey });
  }
  useDriverStore.getState().markOfferPresented(id);
}

function openRideRequest({ id: rideId, offerId }: DispatchOffer) {
  const dispatch = useDriverStore.getState();
  const offer = dispatch.incomingRequest; // it may have gone, or changed, while another page gave way
  if (offer?.id !== rideId || offer.offerId !== offerId || offerSecondsLeft(offer) <= 0) return;
  if (isAnsweringOffer(dispatch)) return;
  if (blocksNearbyWhileActive(dispatch.activeRide)) return dispatch.dismissRequest();

  const { offerExpiresAt } = offer;
  const params = { rideId, ...(offerId && { offerId }), ...(offerExpiresAt && { offerExpiresAt }) };
  const shown = shownRideRoute();
  dispatch.markOfferPresented(rideId);
  if (shown?.params.showsEarnings) rootNavigationRef.dispatch(StackActions.push('DriverRideRequest', params));
  else if (shown) {
    dispatch.noteOfferReplaced(shown.params.rideId);
    rootNavigationRef.dispatch(StackActions.replace('DriverRideRequest', params));
  } else rootNavigationRef.navigate('DriverRideRequest', params);
  openedRouteKey = shownRideRoute()?.key;
}

/** As if the driver went back. What they have opened themselves stays, and so does what they are answering. */
function closeOpenedOffer() {
  const dispatch = useDriverStore.getState();
  const shown = shownRideRoute();
  if (!shown || shown.key !== openedRouteKey || isAnsweringOffer(dispatch)) return;
  const offer = dispatch.offerCache[shown.params.rideId]; // none once the ride is the driver's
  if (offer && isOpenOffer(offer)) rootNavigationRef.goBack();
}

function shownRideRoute() {
  const route = rootNavigationRef.getCurrentRoute();
  if (route?.name !== 'DriverRideRequest') return null;
  return { key: route.key, params: route.params as DriverRoutes['DriverRideRequest'] };
}
