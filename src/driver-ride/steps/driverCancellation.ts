import { answerStatus, extractApiError, extractApiErrorCode, isOutcomeUnknown } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import type { Ride } from '@/rides/record/ride';
import { canDriverCancelRide } from '@/rides/record/rideStatus';
import { rideService } from '@/rides/service/rideService';
import { closeToScreenBelow, leaveRide } from '../screen/leaveRide';
import { isUndecided, type OpenedRide } from '../screen/openedRide';
import { ridePhase } from '../screen/ridePhase';
import { takeRecord } from '../screen/takeRecord';
import { skipShownOffer } from './answerOffer';
import { askAboutRide } from './askAboutRide';
import { onReportNoShow } from './noShow';
import { takeStep } from './rideSteps';

/** The driver skips an offer, or gives up a ride of theirs after they have confirmed that. */
export async function onCancel(opened: OpenedRide): Promise<void> {
  const { ride, work, exit } = opened.get();
  if (!ride || work || exit) return;
  if (ridePhase(ride, useAuthStore.getState().profile?.id) === 'offer') return skipShownOffer(opened);
  if (onReportNoShow(opened)) return;

  opened.set({ work: 'preparing' });
  const isWanted = () => isUndecided(opened.get().work) && canDriverCancelRide(opened.get().ride);
  try {
    const { applies, canReportNoShow } = await rideService.cancellationPolicy(ride.id);
    if (!isWanted()) return;
    if (canReportNoShow && opened.get().ride?.status === 'ARRIVED') {
      opened.set({ noShow: 'asked' });
      return;
    }
    opened.set({ work: 'asking' });
    const what = ride.status === 'RESERVED' ? 'lịch' : 'chuyến';
    await askAboutRide(opened, {
      title: `Huỷ ${what}`,
      question: `${applies ? 'Bạn có thể bị phạt.\n' : ''}Bạn muốn huỷ ${what} này?`,
      no: 'Quay lại',
      yes: `Huỷ ${what}`,
      isCurrent: () => isWanted() && !opened.get().noShow,
      onYes: () => void performDriverCancel(opened),
    });
    if (isWanted()) onReportNoShow(opened); // the wait is over by now, so cancelling is free of charge
  } catch (failure) {
    if (isWanted()) void explainUnreadTerms(opened, failure);
  } finally {
    if (isUndecided(opened.get().work)) opened.set({ work: null });
  }
}

/** If no answer came, the text is our own: the driver has to know that nothing was cancelled. */
function explainUnreadTerms({ isCurrentRideRoute }: OpenedRide, failure: unknown) {
  const unread = 'Không tải được chính sách huỷ. Vui lòng thử lại.';
  const text = isOutcomeUnknown(failure) ? unread : extractApiError(failure, unread);
  return showQueuedAlert('Không tải được chính sách huỷ', text, { isCurrent: isCurrentRideRoute });
}

const performDriverCancel = (opened: OpenedRide) =>
  takeStep(opened, ({ id, status }) => rideService.cancel(id, 'Tài xế huỷ', { confirmedHeld: status === 'RESERVED' }), {
    work: 'cancelling',
    take: takeCancelled,
    wordsFor: (refusal, { status }) =>
      status === 'RESERVED' && isScheduleChanged(refusal) ? 'Vui lòng mở lại lịch trước khi hủy.' : null,
  });

const isScheduleChanged = (refusal: unknown) =>
  answerStatus(refusal) === 403 || extractApiErrorCode(refusal) === 'RIDE_HELD_CANCEL_STATE_CHANGED';

/** After this, most rides go back to the search. */
function takeCancelled(opened: OpenedRide, ride: Ride) {
  const isGivenBack = !ride.driverId && (ride.status === 'SEARCHING' || ride.status === 'RESERVED');
  if (!isGivenBack) return takeRecord(opened, ride);
  const { releaseCancelledRide, syncOffers } = useDriverStore.getState();
  releaseCancelledRide(ride.id);
  leaveRide(opened, 'user', closeToScreenBelow);
  void syncOffers();
}
