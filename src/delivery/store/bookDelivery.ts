import { extractApiErrorCode } from '@/core/api/apiErrors';
import { createRideIdempotencyKey } from '@/core/api/idempotencyKey';
import { resolveWithin } from '@/core/api/resolveWithin';
import { steadyNow } from '@/core/clock/steadyNow';
import { lastingRequest } from '@/core/network/lastingRequest';
import { createLastingAction } from '@/core/screen/useLastingAction';
import { useAuthStore } from '@/core/session/authStore';
import type { DeliveryOrder } from '../model/deliveryRecords';
import type { DeliveryCreateRequest } from '../model/deliveryRequests';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { deliveryFailureText, isDeliveryResultUncertain } from './deliveryFailures';
import { deliveryService } from './deliveryService';
import { useDeliveryStore } from './deliveryStore';

/** The account has no phone number yet: it is entered first, then the same booking is sent again. */
export const needsRiderPhone = (error: unknown): boolean => extractApiErrorCode(error) === 'RIDER_PHONE_REQUIRED';

export const bookingFailureText = (error: unknown): string | null =>
  deliveryFailureText(error, 'Chưa xác nhận được kết quả đặt đơn. Thử lại để tra đúng đơn.');

/** The booking under way. It goes on when the rider leaves the form: a second one would send a second driver. */
export const deliveryBooking = createLastingAction<'book', DeliveryOrder>(bookingFailureText);

/**
 * Books the parcel of the draft, and takes the order in wherever the rider is by then. The server makes one order of one
 * key, so a booking whose outcome is unclear can be sent again. Null: the account has been left meanwhile.
 */
export async function bookDelivery(request: DeliveryCreateRequest): Promise<DeliveryOrder | null> {
  const account = accountId();
  const key = keyOf(JSON.stringify(request));
  const store = useDeliveryStore.getState();

  const sentAt = steadyNow();
  let order: DeliveryOrder;
  try {
    order = await lastingRequest(() => deliveryService.create(request, key));
    const isLate = steadyNow() - sentAt > LATE_MS; // the parcel may be over by now, and its rider at another form
    if (isLate) order = await resolveWithin(deliveryService.read(order.id), SEARCH_LIMIT_MS, order);
  } catch (error) {
    if (accountId() !== account) return null;
    if (!isDeliveryResultUncertain(error) && !needsRiderPhone(error)) store.patchDraft({ sent: undefined });
    throw error;
  }
  if (accountId() !== account) return null;
  store.acceptOrder(order);
  store.resetDraft();
  return order;
}

/**
 * A booking without an answer may have become an order meanwhile. It is looked for before the rider goes on with its draft,
 * whose key would only lead to that order again. Answers the order while it is under way.
 */
export async function findBookedDelivery(): Promise<DeliveryOrder | null> {
  const account = accountId();
  const { draft, acceptOrder, resetDraft } = useDeliveryStore.getState();
  if (!draft.sent) return null;
  const order = await resolveWithin(deliveryService.createResult(draft.sent.key), SEARCH_LIMIT_MS, null);
  if (!order || accountId() !== account) return null;
  acceptOrder(order);
  resetDraft();
  return deliveryIsOpen(order.status) ? order : null;
}

const LATE_MS = 3_000;
const SEARCH_LIMIT_MS = 3_000; // the form waits for it

const accountId = () => useAuthStore.getState().profile?.id;

function keyOf(booking: string): string {
  const { draft, patchDraft } = useDeliveryStore.getState();
  if (draft.sent?.booking === booking) return draft.sent.key;
  const key = createRideIdempotencyKey();
  patchDraft({ sent: { booking, key } });
  return key;
}
