import { useNavigation } from '@react-navigation/native';
import { useShallow } from 'zustand/react/shallow';
import { extractFormError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { isActionConnectionFailure } from '@/core/network/actionFailures';
import { usePhoneDetour } from '@/core/screen/usePhoneDetour';
import type { ScreenActionContext } from '@/core/screen/useScreenAction';
import { useAuthStore } from '@/core/session/authStore';
import { hasRiderContactPhone } from '@/core/text/vietnamPhone';
import type { Ride } from '@/rides/record/ride';
import { rideEstimateTotalVnd } from '@/rides/record/ridePrices';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { isRideCatalogConflict } from '@/rides/store/rideEstimate';
import { useRideStore } from '@/rides/store/rideStore';
import type { PickupTime } from '../bookingControls/usePickupTime';
import { type ReferralBalance, shortfallText } from '../bookingControls/useReferralBalance';
import type { AppliedVouchers } from '../vouchers/useAppliedVouchers';
import { bookedDraft, buildRideCreateRequest, isConfirmedDraft } from './buildRideCreateRequest';
import { bookingTotalVnd, canBook } from './canBook';
import type { BookingAction } from './useBookingAction';
import type { BookingCatalog } from './useBookingCatalog';
import type { BookingEstimates } from './useBookingEstimates';
import type { BookingToast } from './useBookingToast';
import { isCarBooking, overCapacity } from './vehicleChoice';

interface BookRideParts {
  catalog: BookingCatalog;
  estimates: BookingEstimates;
  vouchers: AppliedVouchers;
  wallet: ReferralBalance;
  pickupTime: PickupTime;
  action: BookingAction;
  toast: BookingToast;
}

export interface BookRide {
  canBook: boolean;
  /** Null while it is not certain. */
  totalVnd: number | null;
  onBook(): void;
}

/** Books the ride when the rider presses "Đặt xe". Sends exactly what they saw at that moment. */
export function useBookRide(parts: BookRideParts): BookRide {
  const { catalog, estimates, vouchers, wallet, pickupTime, action, toast } = parts;
  const navigation = useNavigation();
  const draft = useBookingStore(useShallow(bookedDraft));
  const isCancelling = useRideStore((state) => state.cancelling);
  const { selected: vehicle } = catalog;
  const { selected: estimate, hasQuote } = estimates;
  const isPriceCurrent = hasQuote && estimates.isCurrent();
  const isSettled = hasQuote && vouchers.settled && estimate?.durationSource !== 'ESTIMATED';
  const totalVnd = isSettled && estimate ? bookingTotalVnd(draft, estimate) : Number.NaN;

  const notePhoneDetour = usePhoneDetour(() => toast.show('Chưa đặt xe. Nhấn Đặt xe để tiếp tục.'));

  const isUnchanged = () => isConfirmedDraft(useBookingStore.getState(), draft);
  const addPhone = ({ leave }: ScreenActionContext) => {
    const canEditPhone = navigation.getState()?.routeNames.includes('RiderContactEdit');
    if (!canEditPhone) return toast.show('Vui lòng thêm số điện thoại trước khi đặt xe.');
    notePhoneDetour();
    leave(() => navigation.navigate('RiderContactEdit', { field: 'phone' }));
  };

  const book = async (context: ScreenActionContext) => {
    toast.hide(); // it is about the last attempt
    const { pickup, dropoff, vehicleType, passengerCount, paymentMethod } = draft;
    const { booking, cancelling, bookRide } = useRideStore.getState();
    if (booking || cancelling || !isUnchanged() || overCapacity(vehicle, vehicleType, passengerCount)) return;
    if (pickupTime.checkMissed()) return; // the control of the pickup time says so
    if (!hasRiderContactPhone(useAuthStore.getState().profile?.phone)) return addPhone(context);
    if (!pickup || !dropoff || !vehicle) return;
    if (estimate?.durationSource === 'ESTIMATED') {
      return toast.show('Chưa xác định được tuyến đường hợp lệ. Vui lòng thử lại báo giá.');
    }
    // Fetch new prices instead of booking. The rider can press again once they see them.
    if (!estimate?.priceSummary || !hasQuote || !estimates.isCurrent() || !vouchers.settled) return estimates.refresh();

    if (paymentMethod === 'REFERRAL_WALLET') {
      if (!(await coveredByWallet(rideEstimateTotalVnd(estimate), context))) return;
      if (!estimates.isCurrent()) return estimates.refresh();
    }

    const request = buildRideCreateRequest({
      draft: { ...draft, pickup, dropoff },
      isCar: isCarBooking(vehicle, vehicleType),
      expectedTotalVnd: bookingTotalVnd(draft, estimate),
    });
    const ride = await bookRide(request, context.signal);
    if (!context.isCurrent()) return;
    if (ride) offerNotifications(ride, navigation.isFocused);
    else await explainRefusal(context);
  };

  const coveredByWallet = async (totalToPayVnd: number, { signal, isCurrent }: ScreenActionContext) => {
    let balanceVnd: number;
    try {
      balanceVnd = await wallet.readAnew(signal);
    } catch (error) {
      if (!isCurrent()) return false;
      if (isActionConnectionFailure(error)) throw error; // the screen action tells the rider
      const text = extractFormError(error, 'Không kiểm tra được ví thưởng. Thử lại.');
      if (text) toast.show(text);
      return false;
    }
    if (!isCurrent() || !isUnchanged()) return false;
    const isCovered = balanceVnd >= totalToPayVnd;
    if (!isCovered) toast.show(shortfallText(totalToPayVnd - balanceVnd));
    return isCovered;
  };

  const explainRefusal = async (context: ScreenActionContext) => {
    const { bookingErrorCode: code, error, bookingUnsettled, clearEstimates } = useRideStore.getState();
    if (code === 'RIDER_PHONE_REQUIRED') return addPhone(context);
    if (code === 'RIDE_FARE_CHANGED') {
      toast.show('Giá đã đổi. Kiểm tra giá mới rồi đặt lại.');
      return estimates.refresh(true);
    }
    if (error) toast.show(error);
    if (isRideCatalogConflict(code)) {
      clearEstimates();
      return catalog.reloadCatalogWithout([draft.vehicleType], context.isCurrent);
    }
    // A code may have expired: each further booking with it would be refused.
    if (!bookingUnsettled && draft.vouchers.length > 0) vouchers.checkAgain();
  };

  return {
    canBook:
      !isCancelling &&
      !pickupTime.isMissed &&
      canBook({ draft, vehicle, estimate, isPriceCurrent, areVouchersSettled: vouchers.settled }),
    totalVnd: Number.isFinite(totalVnd) ? totalVnd : null,
    onBook: () => void action.run(book),
  };
}

/**
 * Asks for the permission to send notifications, so that the rider learns about their driver. Nothing waits for the
 * answer: on Android the question puts the app into the background, which ends the running action of the screen.
 */
async function offerNotifications(ride: Ride, isFocused: () => boolean): Promise<void> {
  const isSameSession = captureApiAuthSession();
  const shouldContinue = () => isFocused() && isSameSession() && useRideStore.getState().activeRide?.id === ride.id;
  try {
    const { registerRelayPushNotifications } = await import('@/notifications/push/pushRegistration');
    await registerRelayPushNotifications({ remindWhenDisabled: true, shouldContinue });
  } catch {
    // The next return to the app registers again.
  }
}
