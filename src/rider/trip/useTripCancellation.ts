import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useRef } from 'react';
import { extractApiError, Unconfirmed } from '@/core/api/apiErrors';
import type { RiderRoutes } from '@/core/screen/routes';
import { showAlert } from '@/platform/alert';
import { announce } from '@/platform/announce';
import { showRideNotice } from '@/rides/live/rideNoticeStore';
import type { Ride } from '@/rides/record/ride';
import { isRiderRequestedCancellation } from '@/rides/record/rideCancellation';
import { goRiderHome } from '@/rides/record/riderRoutes';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { cancellationOf } from '@/rides/store/leaveRide';
import { useRideStore } from '@/rides/store/rideStore';

/**
 * Asks the rider whether to cancel the current ride, and cancels it. If that was a search, the booking form appears
 * again, otherwise the home. On the details of a reservation, `useScheduleCancellation` asks instead.
 */
export function useTripCancellation(onSearchStopped: () => void) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes>>();
  const busy = useRideStore((state) => state.cancelling);
  const isAsking = useRef(false);

  const cancel = async ({ id, status }: Ride) => {
    const store = useRideStore.getState();
    if (store.activeRide && store.activeRide.id !== id) {
      // Another ride has appeared while the alert was open.
      return showAlert('', 'Không huỷ được chuyến. Chuyến đang xem đã thay đổi.');
    }
    const wasSearching = status === 'SEARCHING';
    store.clearEstimates();
    let ended: Ride | null;
    try {
      ended = await store.cancelActive('Khách huỷ', { rideId: id, confirmedSearching: wasSearching });
    } catch (error) {
      if (error instanceof Unconfirmed) void followUp(error, cancellationOf(id), wasSearching);
      else showAlert('Không huỷ được chuyến', extractApiError(error, 'Thử lại sau.'));
      return;
    }
    if (!ended || !isRiderRequestedCancellation(ended)) return;
    announce(resultOf(wasSearching));
    if (useRideStore.getState().activeRide) return;
    if (wasSearching) return onSearchStopped();
    if (!navigation.isFocused()) return; // they may have begun another booking
    store.clear();
    useBookingStore.getState().reset();
    goRiderHome(navigation);
  };

  /**
   * It is not known whether the ride is cancelled. The rider is told so, sees the ride as it is now, and is told later
   * if it is cancelled after all.
   */
  const followUp = async ({ message }: Error, confirmed: Promise<Ride>, wasSearching: boolean) => {
    const hasRead = new Promise<void>((onPress) =>
      showAlert('Chưa xác nhận', message, { buttons: [{ text: 'OK', onPress }] }),
    );
    void hasRead.then(() => useRideStore.getState().refreshActive());

    const ended = await confirmed;
    if (!isRiderRequestedCancellation(ended)) return; // other cancellations have a notice of their own
    if (wasSearching) onSearchStopped();
    await hasRead; // the alert would hide the notice
    const result = resultOf(wasSearching);
    showRideNotice({
      key: `${ended.id}:CANCELLATION_CONFIRMED`,
      message: result,
      ofEarlierRide: result, // also fits beside another ride: they know which one they cancelled
      variant: 'success',
    });
  };

  const onCancel = () => {
    const { activeRide, cancelling } = useRideStore.getState();
    if (!activeRide || cancelling || isAsking.current) return;
    isAsking.current = true;
    const end = () => {
      isAsking.current = false;
    };
    const isSearching = activeRide.status === 'SEARCHING';
    const [title, message, confirmation] = isSearching
      ? ['Huỷ tìm?', 'Dừng tìm tài xế? Bạn có thể tìm lại.', 'Huỷ tìm']
      : ['Huỷ chuyến?', 'Không tính phí huỷ.', 'Huỷ chuyến'];
    showAlert(title, message, {
      buttons: [
        { text: 'Không', style: 'cancel', onPress: end },
        { text: confirmation, style: 'destructive', onPress: () => void cancel(activeRide).finally(end) },
      ],
    });
  };

  return { busy, onCancel };
}

const resultOf = (wasSearching: boolean) => (wasSearching ? 'Đã dừng tìm tài xế.' : 'Chuyến đã được huỷ.');
