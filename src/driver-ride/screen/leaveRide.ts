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

/** The offer has ended for this driver: it does not open again, and the next one may. */
export function forgetOffer({ rideId, get }: OpenedRide): void {
  const { dismissOfferLocally, clearPresentedOffer } = useDriverStore.getState();
  dismissOfferLocally(rideId, get().offer.id);
  clearPresentedOffer(rideId);
}

/** The offer has lapsed. */
export function leaveLapsedOffer(opened: OpenedRide): void {
  const { rideId } = opened;
  const { offer, ride, unconfirmed, work, exit } = opened.get();
  if (work === 'accepting' || work === 'skipping' || exit) return; // the answer that is still to come decides
  if (!unconfirmed || unconfirmed !== ride) tellOfLapsedOffer(rideId); // otherwise `findOwner` tells the driver
  const { dismissOfferLocally, scheduleOfferSyncBurst } = useDriverStore.getState();
  dismissOfferLocally(rideId, offer.id);
  scheduleOfferSyncBurst();
  leaveRide(opened, 'timeout');
}

export const tellOfLapsedOffer = (rideId: string): void =>
  showRideNotice({ key: `${rideId}:OFFER_EXPIRED`, message: 'Yêu cầu chuyến đã hết hạn.', variant: 'info' });

/** Closes the page of a ride that is over for this driver. If the page is covered, it closes when they come back to it. */
export function leaveRide(opened: OpenedRide, exit: RideExitReason, close = closePage): void {
  opened.set({ exit });
  if (opened.isCurrentRideRoute()) close(opened);
}

/** Goes back to the active ride if this page lies over it or offers a ride to follow it. Otherwise goes home, as a rule. */
export function closePage(opened: OpenedRide): void {
  const { activeRide } = useDriverStore.getState();
  if (activeRide && (opened.get().runningRideId || liesOverPageOf(activeRide.id, opened))) {
    showRunningRide(opened, activeRide.id);
  } else if (opened.get().exit !== 'completed' && liesOverEarnings(opened)) opened.navigation.goBack();
  else goDriverHome(opened.navigation);
}

/** Goes back to the page of the active ride, as the driver left it. */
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

/** The ride comes after the one under way. The driver goes back to that one's page, because only it guides them. */
export function leaveHeldRide(opened: OpenedRide): void {
  const { activeRide, heldRelayRide } = useDriverStore.getState();
  if (!activeRide || heldRelayRide?.id !== opened.rideId || !opened.isCurrentRideRoute()) return;
  tellOfHeldRide(opened.rideId);
  showRunningRide(opened, activeRide.id);
}

const isPageOf = (rideId: string, { name, params }: { name: string; params?: object }) =>
  name === 'DriverRideRequest' && (params as RideRoute['params']).rideId === rideId;

/** Whether the offer came while the driver was looking at the earnings of their last ride. */
function liesOverEarnings(opened: OpenedRide): boolean {
  const below = pagesBelow(opened).at(-1);
  return below?.name === 'DriverRideRequest' && Boolean((below.params as RideRoute['params']).showsEarnings);
}

/** Goes back to what the driver was doing before this page opened. */
export function closeToScreenBelow(opened: OpenedRide): void {
  if (!opened.get().runningRideId && opened.navigation.canGoBack()) opened.navigation.goBack();
  else closePage(opened);
}

/** Ends the ride for the rest of the app, while its page still shows the earnings. */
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

/** After the end of a ride, shows the ride that waited behind it. False if there is none. */
export function openPromotedHeldRide({ rideId: shownId, navigation }: OpenedRide, endedId: string): boolean {
  const next = useDriverStore.getState().promoteHeldRelayAfterComplete(endedId);
  if (!next || next.id === endedId || !isDriverActiveStatus(next.status)) return false;
  if (next.id === shownId) return true;
  if (navigation.getState().routes.some((route) => isPageOf(next.id, route))) return false; // that page lies over this one
  navigation.replace('DriverRideRequest', { rideId: next.id });
  return true;
}

export async function leaveCancelledRide(opened: OpenedRide, ride: Ride): Promise<void> {
  if (opened.get().exit) return;
  const dispatch = useDriverStore.getState();
  const { releaseCancelledRide, syncOffers } = dispatch;
  tellOfCancellation(dispatch, ride); // after the release, nothing could tell the driver
  releaseCancelledRide(ride.id);
  opened.set({ exit: 'timeout' });
  const syncing = syncOffers();
  if (!useDriverStore.getState().foundRideId) await syncing; // an offer may open in place of this page
  if (opened.isCurrentRideRoute()) closePage(opened);
}

/** The ride was over before its page was opened, for example by a notification. The driver sees its details instead. */
export function showEndedRide({ rideId, navigation, set }: OpenedRide): void {
  set({ exit: 'completed' });
  navigation.replace('DriverTripDetails', { rideId });
}

/** The ride has gone to another driver, or back to the search. */
export function leaveLostRide(opened: OpenedRide): void {
  const { releaseCancelledRide, syncOffers } = useDriverStore.getState();
  releaseCancelledRide(opened.rideId);
  void syncOffers();
  showRideNotice({ key: `${opened.rideId}:LOST`, message: 'Chuyến không còn hoạt động.', variant: 'info' });
  leaveRide(opened, 'taken');
}
