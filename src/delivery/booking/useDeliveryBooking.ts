import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useEffectEvent, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { answerStatus } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { RiderRoutes } from '@/core/screen/routes';
import { useSharedLastingAction } from '@/core/screen/useLastingAction';
import { usePhoneDetour } from '@/core/screen/usePhoneDetour';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { useAuthStore } from '@/core/session/authStore';
import { formatCurrency } from '@/core/text/format';
import { formValidationMessage } from '@/core/text/validators';
import { hasRiderContactPhone } from '@/core/text/vietnamPhone';
import { showAlert } from '@/platform/alert';
import type { FormScrollRequest } from '@/ui/forms/KeyboardForm';
import { bookingLimits, isLevelOpen } from '../model/bookingLimits';
import { deliveryCreateInput, deliveryEstimateInput } from '../model/deliveryBookingInput';
import type { DeliveryDraft } from '../model/deliveryDraft';
import type { DeliveryQuote } from '../model/deliveryRecords';
import type { DeliveryCreateRequest } from '../model/deliveryRequests';
import { deliveryIsOpen, deliveryLevelLabel } from '../model/deliveryStatus';
import {
  bookDelivery,
  bookingFailureText,
  deliveryBooking,
  findBookedDelivery,
  needsRiderPhone,
} from '../store/bookDelivery';
import { useDeliveryStore } from '../store/deliveryStore';
import { useDeliveryQuote } from './useDeliveryQuote';

type BookingStep = 'route' | 'contacts';
export type FieldErrors = Partial<Record<string, string>>;

/** The anchor of the line that says why a request failed. */
export const ERROR_LINE = 'error';

/**
 * The state of the booking form. Its first step is the route, which gives a price; the second has the sender and the
 * recipient.
 */
export function useDeliveryBooking() {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes>>();
  // the draft that was sent, shown until the page of its order replaces the form
  const [bookedDraft, setBookedDraft] = useState<DeliveryDraft | null>(null);
  const typed = useDeliveryStore((state) => state.draft);
  const draft = bookedDraft ?? typed;
  const terms = useDeliveryTerms();
  const isOpen = isLevelOpen(terms, draft.serviceLevel);

  const estimate = deliveryEstimateInput(draft, bookingLimits(terms, draft.serviceLevel));
  const quote = useDeliveryQuote(estimate.ok ? estimate.value : null);
  const create = estimate.ok ? deliveryCreateInput(draft, estimate.value) : null;

  const [isEditingRoute, setEditingRoute] = useState(true);
  const step: BookingStep = isEditingRoute || !quote.current ? 'route' : 'contacts';
  const [error, setError] = useState('');
  // errors are shown only after the rider has pressed the button of this step
  const [checkedStep, setCheckedStep] = useState<BookingStep | null>(null);
  const [scrollRequest, setScrollRequest] = useState<FormScrollRequest>();
  const failedCheck = step === 'route' ? estimate : create;
  const errors: FieldErrors = checkedStep === step && failedCheck && !failedCheck.ok ? failedCheck.fieldErrors : {};
  useSenderFilledIn(draft);

  const action = useScreenAction('delivery-booking', { networkAware: true });
  const notePhoneDetour = usePhoneDetour(() => setError('Chưa đặt giao hàng. Xác nhận lại để tiếp tục.'));
  const enterPhone = () => {
    notePhoneDetour();
    navigation.navigate('RiderPersonalInfo', { completePhone: true, returnToBooking: true });
  };
  const openOrder = (deliveryId: string) => {
    setBookedDraft(draft);
    navigation.replace('RiderDelivery', { deliveryId });
  };
  const booking = useSharedLastingAction(deliveryBooking, {
    onDone({ id, status }) {
      // a closed order that this form does not wait for comes from an earlier form
      const isWaitedFor = bookedDraft !== null || deliveryIsOpen(status);
      if (isWaitedFor) openOrder(id);
    },
    onFailed(failure) {
      setBookedDraft(null);
      if (needsRiderPhone(failure)) return enterPhone();
      const text = bookingFailureText(failure) ?? '';
      setError(text);
      if (answerStatus(failure) !== 409) return;
      quote.drop(); // the fee has changed
      void explain(text, ERROR_LINE);
    },
  });
  const orderUnderWay = useDeliveryStore(({ active }) => active);
  // an open order that does not come from this form
  const hasOrder = orderUnderWay !== null && !booking.busy && !bookedDraft;

  const openBookedOrder = useEffectEvent(() =>
    action.run(async ({ leave }) => {
      const order = await findBookedDelivery();
      if (order) leave(() => openOrder(order.id));
    }),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each order that becomes known may be the one of an unanswered booking
  useEffect(() => {
    if (useDeliveryStore.getState().sent && !booking.isRunning()) void openBookedOrder();
  }, [hasOrder]);

  const isBusy = () => action.isBusy() || booking.isRunning() || bookedDraft !== null;

  const showStep = (next: BookingStep) => {
    setEditingRoute(next === 'route');
    setCheckedStep(null);
    setError('');
  };

  /** Shows the text in an alert, then scrolls to the field that it is about. */
  const explain = async (text: string, target: string) => {
    await showQueuedAlert('Kiểm tra thông tin giao hàng', text);
    setScrollRequest((before) => ({ target, requestId: (before?.requestId ?? 0) + 1 }));
  };

  const refuse = (fieldErrors: FieldErrors) => {
    setError('');
    setCheckedStep(step);
    void explain(formValidationMessage(fieldErrors), Object.keys(fieldErrors)[0]);
  };

  const seePrice = () => {
    if (!estimate.ok) return refuse(estimate.fieldErrors);
    if (quote.current) return showStep('contacts');
    setError('');
    void action.run(async (context) => {
      const failure = await quote.loadQuote(estimate.value, context);
      if (!context.isCurrent()) return;
      if (failure) setError(failure);
      else showStep('contacts');
    });
  };

  const confirm = () => {
    if (!quote.current || !create) return;
    if (!create.ok) return refuse(create.fieldErrors);
    const request = { ...create.value, expectedFeeVnd: quote.current.feeVnd };
    showAlert(`Đặt ${deliveryLevelLabel(draft.serviceLevel)}?`, priceToConfirm(request, quote.current), {
      buttons: [
        { text: 'Xem lại', style: 'cancel' },
        { text: 'Đặt giao hàng', onPress: () => book(request) },
      ],
    });
  };

  const book = (request: DeliveryCreateRequest) => {
    const now = useDeliveryStore.getState(); // the form may have changed while the dialog was open
    if (isBusy() || now.active || now.draft !== draft || !isLevelOpen(now, draft.serviceLevel)) return;
    if (!hasRiderContactPhone(useAuthStore.getState().profile?.phone)) return enterPhone();
    setError('');
    setBookedDraft(draft);
    void booking.run('book', () => bookDelivery(request));
  };

  return {
    draft,
    terms,
    step,
    quote: quote.current,
    errors,
    error: hasOrder ? 'Bạn đang có một đơn giao hàng chưa kết thúc.' : error,
    scrollRequest,
    isOpen,
    /** The account has an open order. It is shown in place of the button, because there can be only one at a time. */
    hasOrder,
    seeOrder: openOrder,
    busy: action.busy || booking.busy !== null || bookedDraft !== null,
    editRoute: () => {
      setEditingRoute(true);
      setError('');
    },
    goOn: () => {
      if (isBusy() || !isOpen) return;
      if (step === 'route') seePrice();
      else confirm();
    },
  };
}

/** What the service offers this rider at the moment. */
const useDeliveryTerms = () =>
  useDeliveryStore(useShallow(({ available, maxWeightKg, levels, cod }) => ({ available, maxWeightKg, levels, cod })));

/**
 * Fills in the account as the sender, once. When the phone number of the account changes, the sender gets the new one,
 * too, unless the rider has typed another.
 */
function useSenderFilledIn({ sender, accountPhone }: DeliveryDraft): void {
  const profile = useAuthStore((state) => state.profile);
  const phone = profile?.phone ?? '';
  const isWanted = profile !== null && phone !== accountPhone;
  useEffect(() => {
    if (!isWanted) return;
    const isFirst = accountPhone === undefined;
    const isBlank = !sender.name && !sender.phone;
    useDeliveryStore.getState().patchDraft({
      accountPhone: phone,
      ...(isFirst && isBlank && { sender: { name: profile.name ?? '', phone } }),
      ...(!isFirst && sender.phone === accountPhone && { sender: { ...sender, phone } }),
    });
  }, [isWanted, profile, phone, accountPhone, sender]);
}

function priceToConfirm({ feePayer }: DeliveryCreateRequest, { feeVnd, cod }: DeliveryQuote): string {
  const payer = feePayer === 'SENDER' ? 'Người gửi trả tại điểm lấy.' : 'Người nhận trả tại điểm giao.';
  const total = cod ? ` Người nhận trả tổng ${formatCurrency(cod.instructions.dropoff.totalVnd)}.` : '';
  return `Cước ${formatCurrency(feeVnd)}. ${payer}${total}`;
}
