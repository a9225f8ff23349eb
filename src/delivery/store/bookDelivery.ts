// One press makes one parcel, although answers get lost and the rider may change the form or leave it meanwhile.
//
// The server makes one order of one key. The store keeps the key of the last booking in `sent` until its outcome is certain,
// and `deliveryService.createResult` tells by it which order the booking has become. It is asked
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

/** The account has no phone number yet: it is entered first, then the same booking is sent again. */
export const needsRiderPhone = (error: unknown): boolean => extractApiErrorCode(error) === 'RIDER_PHONE_REQUIRED';

export const bookingFailureText = (error: unknown): string | null =>
  deliveryFailureText(error, 'Chưa xác nhận được kết quả đặt đơn. Thử lại để tra đúng đơn.');

/** The booking under way. It goes on when the rider leaves the form: a second one would send a second driver. */
export const deliveryBooking = createLastingAction<'book', DeliveryOrder>(bookingFailureText);

/**
 * Books the parcel of the draft, and takes the order in wherever the rider is by then. A booking whose outcome is unclear
 * can be sent again. Before a changed one is sent, the server is asked about the earlier one: if that is under way, its order
 * is the answer. Null: the account has been left meanwhile.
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
      store.noteSent(null); // whoever presses again means another parcel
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
      store.noteSent(mayStillArrive);
      void findOpenOrder(isSameAccount);
    }
    throw error;
  }
  if (!isSameAccount()) return null;
  store.acceptOrder(order);
  if (isSentAgain && order.status === 'CANCELLED') {
    store.noteSent(null); // the parcel is still to be sent
    throw new DeliveryRefusal('Đơn đặt trước đó đã bị hủy. Bạn có thể đặt lại.');
  }
  store.resetDraft();
  return order;
}

/** On a poor line an open order becomes known long before the answer comes. The server tells whether it is this booking's. */
async function sendUntilKnown(request: DeliveryCreateRequest, key: string): Promise<DeliveryOrder> {
  let stopWatching = () => {};
  const known = new Promise<DeliveryOrder>((resolve) => {
    stopWatching = useDeliveryStore.subscribe(({ active }) => {
      if (!active) return;
      stopWatching();
      deliveryService.createResult(key).then(
        (order) => order && resolve(order),
        () => {}, // the booking has an answer of its own
      );
    });
  });
  return Promise.race([send(request, key), known]).finally(stopWatching);
}

async function send(request: DeliveryCreateRequest, key: string): Promise<DeliveryOrder> {
  const sentAt = steadyNow();
  const order = await lastingRequest(() => deliveryService.create(request, key));
  const isLate = steadyNow() - sentAt > LATE_MS; // the parcel may be over by now, and its rider at another form
  return isLate ? resolveWithin(deliveryService.read(order.id), SEARCH_LIMIT_MS, order) : order;
}

/**
 * Looks for the order that an unanswered booking has become. Answers it while it is under way. If it was delivered, the form
 * is emptied; if it was cancelled, the form stays as it is, to be sent anew.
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
    else if (now.draft === draft) now.resetDraft(); // after a late answer the rider may be typing already
    return null;
  });
  const order = await resolveWithin(search, SEARCH_LIMIT_MS, null);
  if (order) takeEarlierOrder(order);
  return order;
}

const LATE_MS = 3_000;
const SEARCH_LIMIT_MS = 3_000; // the form waits for it

/**
 * The rider is led to an order that was booked without an answer. What they have changed since is not in it: they hear so,
 * and find it in the form once the order is cancelled.
 */
function takeEarlierOrder(order: DeliveryOrder): void {
  const { sent, draft, acceptOrder, resetDraft } = useDeliveryStore.getState();
  acceptOrder(order);
  if (sent?.draft === draft) resetDraft();
  else if (sent) void showQueuedAlert('', CHANGES_ARE_MISSING, { isCurrent: captureApiAuthSession() });
}

const CHANGES_ARE_MISSING =
  'Đơn đặt trước đó đã được ghi nhận, chưa có những gì bạn vừa sửa. Hãy báo tài xế, hoặc hủy đơn rồi đặt lại: nội dung đã sửa vẫn còn.';

/** The refusal may come from an order that this phone does not know of. */
async function findOpenOrder(isSameAccount: () => boolean): Promise<void> {
  const order = await deliveryService.open().catch(() => null);
  if (order && isSameAccount()) useDeliveryStore.getState().acceptOrder(order);
}

function captureAccount(): () => boolean {
  const accountId = () => useAuthStore.getState().profile?.id;
  const account = accountId();
  return () => accountId() === account;
}
