import { CommonActions, StackActions } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { DriverRoutes } from '@/core/screen/routes';
import type { DispatchOffer } from '@/rides/record/ride';
import { useDriverStore } from './driverStore';
import { blocksNearbyWhileActive } from './offerRules';
import { isOpenOffer, OFFER_SKIP_NAV_SETTLE_MS, offerSecondsLeft } from './offerTiming';

/** The last page that an offer opened by itself. */
let openedRouteKey: string | undefined;

/**
 * Opens the ride page for the incoming offer, once for each offer. A driver with a parcel is offered no rides. After a
 * slow start, an offer may have opened before the parcel was known: its page is closed then.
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

/** Screens can be opened only after the first one has been drawn. */
function useNavigationReadiness(): boolean {
  const [isReady, setReady] = useState(() => rootNavigationRef.isReady());
  useEffect(() => rootNavigationRef.addListener('ready', () => setReady(true)), []);
  return isReady;
}

type DispatchState = ReturnType<typeof useDriverStore.getState>;

/** The answer to the offer on screen is on its way: the next one waits until it is known. */
const isAnsweringOffer = ({ skippingOfferKey, acceptingRideId }: DispatchState) =>
  skippingOfferKey !== null || acceptingRideId !== null;

/** If the offer has to wait until another one has left the screen, this returns a function that cancels it. */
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
  useDriverStore.getState().markSelfSkipped(shownRideId); // no notice when the replaced offer ends
  const timer = setTimeout(() => openRideRequest(offer), OFFER_SKIP_NAV_SETTLE_MS);
  return () => clearTimeout(timer);
}

/** The open page already shows this offer. It must stay the presented one, or a later offer would replace it. */
function renewShownOffer(routeKey: string, { id, offerId, offerExpiresAt }: DispatchOffer) {
  if (offerId) {
    rootNavigationRef.dispatch({ ...CommonActions.setParams({ offerId, offerExpiresAt }), source: routeKey });
  }
  useDriverStore.getState().markOfferPresented(id);
}

function openRideRequest({ id: rideId, offerId }: DispatchOffer) {
  const dispatch = useDriverStore.getState();
  const offer = dispatch.incomingRequest; // the offer may have ended or changed during the delay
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

/** Goes back from the page, unless the driver opened it or is answering the offer. */
function closeOpenedOffer() {
  const dispatch = useDriverStore.getState();
  const shown = shownRideRoute();
  if (!shown || shown.key !== openedRouteKey || isAnsweringOffer(dispatch)) return;
  const offer = dispatch.offerCache[shown.params.rideId]; // undefined once the ride is the driver's
  if (offer && isOpenOffer(offer)) rootNavigationRef.goBack();
}

function shownRideRoute() {
  const route = rootNavigationRef.getCurrentRoute();
  if (route?.name !== 'DriverRideRequest') return null;
  return { key: route.key, params: route.params as DriverRoutes['DriverRideRequest'] };
}
