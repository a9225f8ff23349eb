// One press books one parcel, even if the answer is lost, or if the rider changes or leaves the form before it comes.
//
// The server creates one order for one key. The store keeps the key of the last booking in `sent` until its outcome is
// certain. With this key, `deliveryService.createResult` finds the order that the booking has created. It is called
// - while the booking waits for its answer, as soon as an open order becomes known (`sendUntilKnown`);
// - when that answer is lost (`deliveryService.create`);
// - before a changed booking is sent (`bookDelivery`);
// - when the rider opens the form, and when an open order appears or ends (`findBookedDelivery`).
import { isCancel } from 'axios';
import { extractApiErrorCode } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { createRideIdempotencyKey } from '@/core/api/idempotencyKey';
import { steadyNow } from '@/core/clock/steadyNow';
import { lastingRequest } from '@/core/network/lastingRequest';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { createLastingAction } from '@/core/screen/useLastingAction';
import { useAuthStore } from '@/core/session/authStore';
import { resolveWithin } from '@/platform/resolveWithin';
import type { DeliveryOrder } from '../model/deliveryRecords';
import type { DeliveryCreateRequest } from '../model/deliveryRequests';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { DeliveryRefusal, deliveryFailureText, isDeliveryResultUncertain } from './deliveryFailures';
import { deliveryService } from './deliveryService';
import type { SentBooking } from './deliveryState';
import { useDeliveryStore } from './deliveryStore';

/** The account has no phone number yet. The rider enters it first, then the same booking is sent again. */
export const needsRiderPhone = (error: unknown): boolean => extractApiErrorCode(error) === 'RIDER_PHONE_REQUIRED';

export const bookingFailureText = (error: unknown): string | null =>
  deliveryFailureText(error, 'Chưa xác nhận được kết quả đặt đơn. Thử lại để tra đúng đơn.');

/** The running booking. It goes on when the rider leaves the form, so that no second press can send a second driver. */
export const deliveryBooking = createLastingAction<'book', DeliveryOrder>(bookingFailureText);

/**
 * Books the parcel of the draft, and puts the order into the store wherever the rider is by then. If the outcome of a
 * booking is unknown, it can be sent again. If the form has changed since, the server is first asked about the earlier
 * booking; if its order is open, that order is returned, and nothing is sent. Null if the account has changed.
 */
export async function bookDelivery(request: DeliveryCreateRequest): Promise<DeliveryOrder | null> {
  const isSameAccount = captureAccount();
  const store = useDeliveryStore.getState();
  const { sent, draft } = store;
  const booking = JSON.stringify(request);
  const isSentAgain = sent?.booking === booking;
  let mayStillArrive: SentBooking | null = null;

  if (sent && !isSentAgain) {
    const earlier = await lastingRequest((signal) => deliveryService.createResult(sent.key, signal));
    if (!isSameAccount()) return null;
    if (earlier && deliveryIsOpen(earlier.status)) {
      takeEarlierOrder(earlier);
      return earlier;
    }
    if (earlier && earlier.status !== 'CANCELLED') {
      store.noteSent(null); // so that the next press books another parcel
      throw new DeliveryRefusal('Đơn đặt trước đó đã kết thúc. Nếu muốn gửi thêm một kiện nữa, bạn có thể đặt lại.');
    }
    if (!earlier) mayStillArrive = sent;
  }

  const key = isSentAgain ? sent.key : createRideIdempotencyKey();
  store.noteSent({ booking, key, draft });
  let order: DeliveryOrder;
  try {
    order = await sendUntilKnown(request, key);
  } catch (error) {
    if (!isSameAccount() || isCancel(error)) return null;
    if (!isDeliveryResultUncertain(error) && !needsRiderPhone(error)) {
      // An earlier booking may have arrived just now, and be the reason for this refusal. Its key finds the order.
      store.noteSent(mayStillArrive);
      void findOpenOrder(isSameAccount);
    }
    throw error;
  }
  if (!isSameAccount()) return null;
  store.acceptOrder(order);
  if (isSentAgain && order.status === 'CANCELLED') {
    store.noteSent(null); // so that the next press books again
    throw new DeliveryRefusal('Đơn đặt trước đó đã bị hủy. Bạn có thể đặt lại.');
  }
  store.resetDraft();
  return order;
}

/**
 * On a poor connection the store may read the new order long before the answer to the booking comes. So when an open
 * order appears, the server is asked whether it comes from this booking.
 */
async function sendUntilKnown(request: DeliveryCreateRequest, key: string): Promise<DeliveryOrder> {
  let stopWatching = () => {};
  const known = new Promise<DeliveryOrder>((resolve) => {
    stopWatching = useDeliveryStore.subscribe(({ active }) => {
      if (!active) return;
      stopWatching();
      deliveryService.createResult(key).then(
        (order) => order && resolve(order),
        () => {}, // the answer to the booking tells
      );
    });
  });
  return Promise.race([send(request, key), known]).finally(stopWatching);
}

async function send(request: DeliveryCreateRequest, key: string): Promise<DeliveryOrder> {
  const sentAt = steadyNow();
  const order = await lastingRequest(() => deliveryService.create(request, key));
  // the order may be closed by now, and the rider may be filling in the next form
  const isLate = steadyNow() - sentAt > LATE_MS;
  return isLate ? resolveWithin(deliveryService.read(order.id), SEARCH_LIMIT_MS, order) : order;
}

/**
 * Looks for the order that an unanswered booking has created, and returns it if it is open. If it was delivered, the
 * form is emptied. If it was cancelled, the form stays filled, so that the rider can book again.
 */
export async function findBookedDelivery(): Promise<DeliveryOrder | null> {
  const isSameAccount = captureAccount();
  const { sent, draft } = useDeliveryStore.getState();
  if (!sent) return null;
  const search = deliveryService.createResult(sent.key).then((order) => {
    const now = useDeliveryStore.getState();
    if (!order || !isSameAccount() || now.sent !== sent) return null;
    if (deliveryIsOpen(order.status)) return order;
    if (order.status === 'CANCELLED') now.noteSent(null);
    else if (now.draft === draft) now.resetDraft(); // not if the rider has changed the form since
    return null;
  });
  const order = await resolveWithin(search, SEARCH_LIMIT_MS, null);
  if (order) takeEarlierOrder(order);
  return order;
}

const LATE_MS = 3_000;
const SEARCH_LIMIT_MS = 3_000; // the form waits for this search

/**
 * Takes the order that an unanswered booking has created. If the rider has changed the form since, the order does not
 * have these changes: an alert says so, and the form keeps them in case the order is cancelled.
 */
function takeEarlierOrder(order: DeliveryOrder): void {
  const { sent, draft, acceptOrder, resetDraft } = useDeliveryStore.getState();
  acceptOrder(order);
  if (sent?.draft === draft) resetDraft();
  else if (sent) void showQueuedAlert('', CHANGES_ARE_MISSING, { isCurrent: captureApiAuthSession() });
}

const CHANGES_ARE_MISSING =
  'Đơn đặt trước đó đã được ghi nhận, chưa có những gì bạn vừa sửa. Hãy báo tài xế, hoặc hủy đơn rồi đặt lại: nội dung đã sửa vẫn còn.';

/** The booking may have been refused because of an open order that this phone does not know. */
async function findOpenOrder(isSameAccount: () => boolean): Promise<void> {
  const order = await deliveryService.open().catch(() => null);
  if (order && isSameAccount()) useDeliveryStore.getState().acceptOrder(order);
}

function captureAccount(): () => boolean {
  const accountId = () => useAuthStore.getState().profile?.id;
  const account = accountId();
  return () => accountId() === account;
}
