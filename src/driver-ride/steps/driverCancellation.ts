import { answerStatus, extractApiError, extractApiErrorCode, isRideConflictError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { RideTransitionUnconfirmed } from '@/rides/service/rideTransition';
import { closeToScreenBelow, leaveRide } from '../screen/leaveRide';
import type { OpenedRide } from '../screen/openedRide';
import { load } from '../screen/readRide';
import { ridePhase } from '../screen/ridePhase';
import { takeRecord } from '../screen/takeRecord';
import { skipShownOffer } from './answerOffer';

/** The driver wants no part in the ride: an offer is skipped, a reservation given back once they have confirmed it. */
export async function onCancel(opened: OpenedRide): Promise<void> {
  const { ride, work, exit } = opened.get();
  if (!ride || work || exit) return;
  if (isOffer(ride)) return skipShownOffer(opened);

  opened.set({ work: 'asking' });
  const isWanted = () => opened.isCurrentRideRoute() && opened.get().work === 'asking' && isHeld(opened.get().ride);
  const stopAsking = () => opened.get().work === 'asking' && opened.set({ work: null });
  try {
    const { applies } = await rideService.cancellationPolicy(ride.id);
    await showQueuedAlert('Huỷ lịch', `${applies ? 'Bạn có thể bị phạt.\n' : ''}Bạn muốn huỷ lịch này?`, {
      isCurrent: isWanted,
      buttons: [
        { text: 'Quay lại', style: 'cancel' },
        { text: 'Huỷ lịch', style: 'destructive', onPress: () => void performDriverCancel(opened) },
      ],
    });
  } catch (failure) {
    const text = extractApiError(failure, 'Vui lòng thử lại.');
    void showQueuedAlert('Không tải được chính sách huỷ', text, { isCurrent: opened.isCurrentRideRoute });
  } finally {
    stopAsking();
  }
}

const isOffer = (ride: Ride) => ridePhase(ride, ride.driverId ?? undefined) === 'offer';
const isHeld = (ride: Ride | null) => ride?.status === 'RESERVED' && Boolean(ride.driverId);

async function performDriverCancel(opened: OpenedRide) {
  const { rideId } = opened;
  const isSameSession = captureApiAuthSession();
  opened.set({ work: 'cancelling' });
  try {
    const ride = await rideService.cancel(rideId, 'Tài xế huỷ', { confirmedHeld: true });
    if (isSameSession()) takeCancelled(opened, ride);
  } catch (failure) {
    if (isSameSession() && opened.isCurrentRideRoute()) await explainCancellation(opened, failure);
  } finally {
    opened.set({ work: null });
  }
}

function takeCancelled(opened: OpenedRide, ride: Ride) {
  const isGivenBack = !ride.driverId && (ride.status === 'SEARCHING' || ride.status === 'RESERVED');
  if (!isGivenBack) return takeRecord(opened, ride);
  const { releaseCancelledRide, syncOffers } = useDriverStore.getState();
  releaseCancelledRide(ride.id);
  leaveRide(opened, 'user', closeToScreenBelow);
  void syncOffers();
}

async function explainCancellation(opened: OpenedRide, failure: unknown) {
  const tell = (title: string, text: string) =>
    void showQueuedAlert(title, text, { isCurrent: opened.isCurrentRideRoute });

  if (failure instanceof RideTransitionUnconfirmed) {
    tell('Chưa xác nhận', failure.message);
    await load(opened);
  } else if (answerStatus(failure) === 403 || extractApiErrorCode(failure) === 'RIDE_HELD_CANCEL_STATE_CHANGED') {
    tell('Lịch đã thay đổi', 'Vui lòng mở lại lịch trước khi hủy.');
    await load(opened);
  } else if (isRideConflictError(failure)) {
    useDriverStore.getState().clearPresentedOffer();
    leaveRide(opened, 'taken');
  } else {
    tell('Không thực hiện được', extractApiError(failure, 'Thử lại sau.'));
  }
}
