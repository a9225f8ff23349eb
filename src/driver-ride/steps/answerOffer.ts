import { extractApiError, isOutcomeUnknown, isRideConflictError, Unconfirmed } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { tellOfHeldRide } from '@/driver/dispatch/heldRideNotice';
import { resolveWithin } from '@/platform/resolveWithin';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { rideService } from '@/rides/service/rideService';
import { closeToScreenBelow, forgetOffer, leaveHeldRide, leaveRide, tellOfLapsedOffer } from '../screen/leaveRide';
import type { OpenedRide } from '../screen/openedRide';
import { load } from '../screen/readRide';
import { takeRecord } from '../screen/takeRecord';
import { shownSecondsLeft } from './offerView';

const LOOK_UP_LIMIT_MS = 4_000;
const AGAIN_AFTER_MS = 5_000;

/** The driver accepts the ride, or the reservation that they are invited to hold. */
export async function onAccept(opened: OpenedRide): Promise<void> {
  const { ride, offer, work, exit } = opened.get();
  const driverId = useAuthStore.getState().profile?.id;
  if (!ride || work || exit || !driverId || shownSecondsLeft(opened) === 0) return;

  const { beginAcceptance, endAcceptance } = useDriverStore.getState();
  const isSameSession = captureApiAuthSession();
  opened.set({ work: 'accepting' });
  beginAcceptance(ride.id);
  try {
    const accepted = await rideService.acceptAndConfirm(ride.id, offer.id ?? ride.offerId, driverId, isSameSession);
    if (isSameSession()) takeAccepted(opened, accepted);
  } catch (failure) {
    if (isSameSession()) await explainAcceptance(opened, failure, driverId);
  } finally {
    endAcceptance(ride.id);
    opened.set({ work: null });
  }
  leaveHeldRide(opened);
}

/** The ride is the driver's, even if its page has been closed. */
function takeAccepted(opened: OpenedRide, ride: Ride) {
  if (opened.get().ride?.status === 'CANCELLED') return; // the rider cancelled before the answer came
  const { clearPresentedOffer, keepReservation, setActiveRide } = useDriverStore.getState();
  if (ride.status === 'RESERVED') {
    clearPresentedOffer(ride.id);
    keepReservation(ride);
  } else if (isDriverActiveStatus(ride.status)) {
    setActiveRide(ride);
  }
  takeRecord(opened, ride);
}

async function explainAcceptance(opened: OpenedRide, failure: unknown, driverId: string) {
  const isWanted = () => opened.isCurrentRideRoute() && opened.get().ride?.driverId !== driverId;
  if (failure instanceof Unconfirmed) return lookUpAcceptance(opened, failure, driverId, isWanted);
  if (!isWanted()) return;
  if (isRideConflictError(failure)) {
    forgetOffer(opened);
    leaveRide(opened, 'taken', closeToScreenBelow);
  } else {
    const text = extractApiError(failure, 'Lời mời có thể đã hết hạn.');
    void showQueuedAlert('Không nhận được', text, { isCurrent: isWanted });
  }
}

/**
 * It is not known yet whether the driver has got the ride. The alert closes by itself if they have. Other offers wait for
 * the answer, but only for some seconds: on a bad connection it may take half a minute, and it still counts then.
 */
async function lookUpAcceptance(opened: OpenedRide, { message }: Error, driverId: string, isWanted: () => boolean) {
  const found = new AbortController();
  void showQueuedAlert('Chưa xác nhận', message, { isCurrent: isWanted, dismissOn: found.signal });
  opened.set({ unconfirmed: opened.get().ride });
  setTimeout(findOwner, AGAIN_AFTER_MS, opened, driverId, found, captureApiAuthSession());
  const lookUp = async () => {
    await useDriverStore.getState().restoreOpenRide();
    if (opened.isCurrentRideRoute()) await load(opened); // this also finds a reservation
    if (!isWanted()) found.abort();
  };
  await resolveWithin(lookUp(), LOOK_UP_LIMIT_MS, null);
}

/** Asks until the server says whose ride it is. The page may be closed by then, and the driver on their way. */
async function findOwner(opened: OpenedRide, driverId: string, found: AbortController, isSameSession: () => boolean) {
  if (!isSameSession()) return;
  const { rideId } = opened;
  try {
    const ride = await rideService.getRide(rideId, { skipNetworkNotice: true });
    if (!isSameSession()) return;
    takeRecord(opened, ride);
    if (ride.driverId !== driverId) {
      const { exit, unconfirmed, ride: known } = opened.get();
      if (exit === 'timeout' && unconfirmed === known) tellOfLapsedOffer(rideId); // the driver may be counting on the ride
      return;
    }
    found.abort();
    // With no active ride, the store finds this one by itself.
    const { activeRide, heldRelayRide, setActiveRide } = useDriverStore.getState();
    const isKnown = [activeRide?.id, heldRelayRide?.id].includes(rideId);
    if (activeRide && !isKnown && isDriverActiveStatus(ride.status)) setActiveRide(ride);
    if (useDriverStore.getState().heldRelayRide?.id === rideId) tellOfHeldRide(rideId);
  } catch (error) {
    if (isOutcomeUnknown(error)) setTimeout(findOwner, AGAIN_AFTER_MS, opened, driverId, found, isSameSession);
  }
}

/** The driver refuses the offer. */
export async function skipShownOffer(opened: OpenedRide): Promise<void> {
  const { ride, offer, work, exit } = opened.get();
  if (!ride || work || exit) return;
  const isWanted = () => opened.isCurrentRideRoute() && opened.get().offer.id === offer.id && !isRunning(opened);

  opened.set({ work: 'skipping' });
  try {
    await useDriverStore.getState().skipOffer(ride.id, offer.id ?? ride.offerId);
  } catch (failure) {
    if (opened.get().offer.id === offer.id) opened.set({ work: null });
    const text = extractApiError(failure, 'Kiểm tra kết nối và thử lại.');
    void showQueuedAlert('Chưa bỏ qua được', text, { isCurrent: isWanted });
    return;
  }
  if (opened.get().offer.id !== offer.id) return; // the ride was offered again, and can be answered again
  opened.set({ work: null });
  if (isRunning(opened)) return;
  useDriverStore.getState().clearPresentedOffer(ride.id);
  leaveRide(opened, 'user', closeToScreenBelow);
}

/** The service may give the ride to the driver while they are skipping it. */
const isRunning = (opened: OpenedRide) => isDriverActiveStatus(opened.get().ride?.status);
