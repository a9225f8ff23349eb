import { useRef, useState } from 'react';
import { extractApiError, Unconfirmed } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { showAlert } from '@/platform/alert';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { useRideStore } from '@/rides/store/rideStore';
import type { TripDetails } from './useTripDetails';

/**
 * For the details of a reservation: asks the rider whether to cancel it, and does so. On the booking screen,
 * `useTripCancellation` asks instead.
 */
export function useScheduleCancellation(ride: Ride, { take, readAgain }: TripDetails) {
  const begin = useFocusedRequestScope(ride.id);
  const [busy, setBusy] = useState(false);
  const isAsking = useRef(false);

  const cancel = async () => {
    const isCurrent = begin();
    if (!isCurrent) return;
    const isSameSession = captureApiAuthSession();
    setBusy(true);
    try {
      const ended = await cancelSchedule(ride);
      if (ended && isCurrent()) take(ended);
    } catch (error) {
      if (!isCurrent()) return void tellElsewhere(error, isSameSession);
      if (error instanceof Unconfirmed) showAlert('Chưa xác nhận', error.message);
      else showAlert('Chưa hủy được', extractApiError(error, 'Kiểm tra kết nối và thử lại.'));
      void readAgain();
    } finally {
      setBusy(false);
    }
  };

  const ask = () => {
    if (isAsking.current) return;
    isAsking.current = true;
    const end = () => {
      isAsking.current = false;
    };
    showAlert('Hủy lịch đặt trước?', 'Bạn muốn hủy lịch này?', {
      buttons: [
        { text: 'Không', style: 'cancel', onPress: end },
        { text: 'Hủy lịch', style: 'destructive', onPress: () => void cancel().finally(end) },
      ],
    });
  };

  return { busy, ask };
}

/** For a rider who has left the page: they think that the reservation is cancelled, but a driver will come. */
function tellElsewhere(error: unknown, isSameSession: () => boolean): Promise<void> {
  const text =
    error instanceof Unconfirmed
      ? 'Chưa xác nhận được việc hủy lịch đặt trước. Vui lòng kiểm tra lại trạng thái chuyến.'
      : `Lịch đặt trước chưa được hủy. ${extractApiError(error, 'Kiểm tra kết nối và thử lại.')}`;
  return showQueuedAlert('Chưa hủy được', text, { isCurrent: isSameSession });
}

/** If the ride store has this ride, it does the cancelling, because it has to know that the rider wanted it. */
function cancelSchedule({ id, status, driverId }: Ride): Promise<Ride | null> {
  const reason = 'Khách hủy lịch đặt trước';
  const confirmedSearching = status === 'SEARCHING' && !driverId;
  const { activeRide, cancelActive } = useRideStore.getState();
  if (activeRide?.id === id) return cancelActive(reason, { rideId: id, confirmedSearching });
  return rideService.cancel(id, reason, { confirmedSearching });
}
