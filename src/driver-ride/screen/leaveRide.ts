import { tellOfCancellation } from '@/driver/dispatch/cancellationNotice';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { tellOfHeldRide } from '@/driver/dispatch/heldRideNotice';
import { endActiveRideActivity } from '@/rides/live/activeRideActivity';
import { clearActiveRideMovement } from '@/rides/live/rideMovement';
import { showRideNotice } from '@/rides/live/rideNoticeStore';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import type { OpenedRide, RideExitReason, RideNavigation, RideRoute } from './openedRide';

export function goDriverHome(navigation: RideNavigation): void {
  if (navigation.canGoBack()) navigation.popToTop();
  else navigation.replace('DriverDashboard');
}

/** The offer has ended without this driver: it opens no second time, and the next one may. */
export function forgetOffer({ rideId, get }: OpenedRide): void {
  const { dismissOfferLocally, clearPresentedOffer } = useDriverStore.getState();
  dismissOfferLocally(rideId, get().offer.id);
  clearPresentedOffer(rideId);
}

/** The time of the offer is over. */
export function leaveLapsedOffer(opened: OpenedRide): void {
  const { rideId } = opened;
  const { offer, ride, unconfirmed, work, exit } = opened.get();
  if (work === 'accepting' || work === 'skipping' || exit) return; // the answer that is on its way decides
  if (!unconfirmed || unconfirmed !== ride) tellOfLapsedOffer(rideId); // else whoever finds out whose the ride is
  const { dismissOfferLocally, scheduleOfferSyncBurst } = useDriverStore.getState();
  dismissOfferLocally(rideId, offer.id);
  scheduleOfferSyncBurst();
  leaveRide(opened, 'timeout');
}

export const tellOfLapsedOffer = (rideId: string): void =>
  showRideNotice({ key: `${rideId}:OFFER_EXPIRED`, message: 'Yêu cầu chuyến đã hết hạn.', variant: 'info' });

/** Closes the page of a ride that is over for this driver, at the latest when they come back to it. */
export function leaveRide(opened: OpenedRide, exit: RideExitReason, close = closePage): void {
  opened.set({ exit });
  if (opened.isCurrentRideRoute()) close(opened);
}

/** From an offer that would follow the running ride, and from any ride opened over its page, the driver goes back to it. */
export function closePage(opened: OpenedRide): void {
  const { activeRide } = useDriverStore.getState();
  if (activeRide && (opened.get().runningRideId || liesOverPageOf(activeRide.id, opened))) {
    showRunningRide(opened, activeRide.id);
  } else if (opened.get().exit !== 'completed' && liesOverEarnings(opened)) opened.navigation.goBack();
  else goDriverHome(opened.navigation);
}

/** Back to its page, as the driver left it when this one came up. */
export function showRunningRide(opened: OpenedRide, rideId: string): void {
  const pages = pagesBelow(opened);
  const below = pages.findLastIndex((page) => isPageOf(rideId, page));
  if (below >= 0) opened.navigation.pop(pages.length - below);
  else opened.navigation.replace('DriverRideRequest', { rideId });
}

export const liesOverPageOf = (rideId: string, opened: OpenedRide): boolean =>
  pagesBelow(opened).some((page) => isPageOf(rideId, page));

function pagesBelow({ navigation, routeKey }: OpenedRide) {
  const { routes } = navigation.getState();
  const own = routes.findIndex(({ key }) => key === routeKey);
  return routes.slice(0, own);
}

/** The ride waits for the end of the one under way, whose customer is on board: only its own page leads the driver. */
export function leaveHeldRide(opened: OpenedRide): void {
  const { activeRide, heldRelayRide } = useDriverStore.getState();
  if (!activeRide || heldRelayRide?.id !== opened.rideId || !opened.isCurrentRideRoute()) return;
  tellOfHeldRide(opened.rideId);
  showRunningRide(opened, activeRide.id);
}

const isPageOf = (rideId: string, { name, params }: { name: string; params?: object }) =>
  name === 'DriverRideRequest' && (params as RideRoute['params']).rideId === rideId;

/** Whether an offer came while the driver looked at what their last ride has brought. */
function liesOverEarnings(opened: OpenedRide): boolean {
  const below = pagesBelow(opened).at(-1);
  return below?.name === 'DriverRideRequest' && Boolean((below.params as RideRoute['params']).showsEarnings);
}

/** To whatever the driver was doing before this page came up. */
export function closeToScreenBelow(opened: OpenedRide): void {
  if (!opened.get().runningRideId && opened.navigation.canGoBack()) opened.navigation.goBack();
  else closePage(opened);
}

/** The ride is over for the rest of the app, while its page still shows what it brought. */
export function settleCompletedRide(ride: Ride): void {
  const { activeRide, setActiveRide } = useDriverStore.getState();
  if (activeRide?.id === ride.id) setActiveRide(ride);
  clearActiveRideMovement(ride.id);
  void endActiveRideActivity(ride.id);
}

export function finishCompletedRide(opened: OpenedRide): void {
  if (openPromotedHeldRide(opened, opened.rideId)) return;
  const { activeRide, setActiveRide, syncOffers } = useDriverStore.getState();
  if (!activeRide || activeRide.id === opened.rideId) setActiveRide(null);
  void syncOffers();
  leaveRide(opened, 'completed');
}

/** After the end of a ride: shows the one that waited behind it, if there is one. */
export function openPromotedHeldRide({ rideId: shownId, navigation }: OpenedRide, endedId: string): boolean {
  const next = useDriverStore.getState().promoteHeldRelayAfterComplete(endedId);
  if (!next || next.id === endedId || !isDriverActiveStatus(next.status)) return false;
  if (next.id === shownId) return true;
  if (navigation.getState().routes.some((route) => isPageOf(next.id, route))) return false; // it lies over this page
  navigation.replace('DriverRideRequest', { rideId: next.id });
  return true;
}

export async function leaveCancelledRide(opened: OpenedRide, ride: Ride): Promise<void> {
  if (opened.get().exit) return;
  const dispatch = useDriverStore.getState();
  const { releaseCancelledRide, syncOffers } = dispatch;
  tellOfCancellation(dispatch, ride); // nobody else can once it is released
  releaseCancelledRide(ride.id);
  opened.set({ exit: 'timeout' });
  const syncing = syncOffers();
  if (!useDriverStore.getState().foundRideId) await syncing; // an offer may open in place of this page
  if (opened.isCurrentRideRoute()) closePage(opened);
}

/** A notification speaks of a ride that ended long ago: the driver wants to read of it. */
export function showEndedRide({ rideId, navigation, set }: OpenedRide): void {
  set({ exit: 'completed' });
  navigation.replace('DriverTripDetails', { rideId });
}

/** The ride has gone to somebody else, or back to the search. */
export function leaveLostRide(opened: OpenedRide): void {
  const { releaseCancelledRide, syncOffers } = useDriverStore.getState();
  releaseCancelledRide(opened.rideId);
  void syncOffers();
  showRideNotice({ key: `${opened.rideId}:LOST`, message: 'Chuyến không còn hoạt động.', variant: 'info' });
  leaveRide(opened, 'taken');
}
