/*
 * Plays whole bookings on the real screen against a scripted server, with fake timers and a fake
 * alert. The usual path is `openBooking`, `agreeToPrice` and `book`; then a test looks at the
 * requests, the screen that was opened and what is left of the draft. Much of it is about bookings
 * whose answer is missing: the store keeps them as `sent`, and their key finds the order they may
 * have created. The session, the delivery store and `deliveryBooking` outlive a test, so the two
 * stores are set up again before each one, and a run that cannot end by itself has to be forgotten
 * by its test.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { later, leaveScreen, openScreen, press, returnToScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { DeliveryDraft } from '../model/deliveryDraft';
import { aDelivery } from '../model/testDeliveries';
import { deliveryBooking } from '../store/bookDelivery';
import { useDeliveryStore } from '../store/deliveryStore';
import { DeliveryBookingScreen } from './DeliveryBookingScreen';

/**
 * The distance and the duration are not round numbers on purpose: the screen shows 4.04 km as "4.0
 * km" and 12.2 minutes, rounded up, as 13.
 */
const QUOTE = {
  feeVnd: 32_000,
  distanceKm: 4.04,
  durationMin: 12.2,
  serviceLevel: 'INSTANT',
  pickupWithinMin: 20,
  batchEligible: false,
  cod: null,
};
const ORDER = aDelivery();
const SENDER = { name: 'Nguyễn Thị Mai', phone: '0912345678' };
/**
 * The sender is left out, because the form fills it in from the account. The weight has a decimal
 * comma, as a rider types it, and is sent as 1.5.
 */
const TYPED: Partial<DeliveryDraft> = {
  pickup: { lat: 10.7769, lng: 106.7009, address: '1 Lê Lợi' },
  dropoff: { lat: 10.7626, lng: 106.6822, address: '227 Nguyễn Văn Cừ' },
  weightKg: '1,5',
  recipient: { name: 'Trần Văn Hùng', phone: '0987654321' },
  description: 'Hộp bánh',
};

const store = () => useDeliveryStore.getState();
const button = (name: string | RegExp) => screen.getByRole('button', { name });
const type = async (label: string | RegExp, text: string) => {
  await fireEvent.changeText(screen.getByLabelText(label), text);
  await later(0);
};

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  const profile = { id: 'rider-1', role: 'rider' as const, ...SENDER };
  useAuthStore.setState({ token: 'token', role: 'rider', profile });
  store().clear();
  // A draft that names no service level is held to the 30 kg given here. Cash on delivery is open
  // to this rider for instant deliveries but not for FOUR_HOUR, on which the last test relies.
  useDeliveryStore.setState({
    ready: true,
    available: true,
    maxWeightKg: 30,
    levels: [{ serviceLevel: 'FOUR_HOUR', available: true, maxWeightKg: 20, batchAvailable: true }],
    cod: { ready: true, riderEligible: true, instant: true, fourHour: false, maxPerOrderVnd: 3_000_000 },
  });
});

afterEach(() => later(1_000)); // there is a pause between two alerts

/**
 * With null, the draft and the `sent` booking that a test has already put into the store stay as
 * they are.
 */
async function openBooking(typed: Partial<DeliveryDraft> | null = TYPED) {
  if (typed) store().patchDraft(typed);
  await openScreen('RiderDeliveryBooking', DeliveryBookingScreen, {
    leadsTo: ['RiderDelivery', 'RiderPersonalInfo', 'Other' as never],
  });
  await later(100);
}

/** Presses everything up to the dialog that asks whether to book. */
async function agreeToPrice() {
  await press('Xem cước giao hàng');
  await press('Xác nhận đặt giao hàng');
}

async function book() {
  await act(async () => pressAlert('Đặt giao hàng'));
  await later(100);
}

/**
 * The price is the same in each test, while the bookings get the given answers in their order.
 */
const serverWith = (...answers: ScriptedAnswer[]) =>
  scriptServer({ 'POST /deliveries/estimate': { data: QUOTE }, 'POST /deliveries': answers });
type Server = ReturnType<typeof serverWith>;

const bookings = (server: Server) => server.requests.filter(({ call }) => call === 'POST /deliveries');
/**
 * Equal keys mean that the server can recognise a repeated booking; a different key makes it a new
 * one.
 */
const keys = (server: Server) => bookings(server).map(({ headers }) => headers['Idempotency-Key']);

test('after the price and the confirmation the parcel is booked, and its order replaces the form', async () => {
  const server = serverWith({ data: ORDER });
  await openBooking();
  await agreeToPrice();
  expect(screen.getByText('4.0 km · Di chuyển khoảng 13 phút')).toBeTruthy();
  // The amount may contain a no-break space, so each kind of space is compared as a plain one.
  expect(shownAlert()?.message?.replace(/\s/g, ' ')).toBe('Cước 32.000 ₫. Người gửi trả tại điểm lấy.');
  await book();
  expect(bookings(server)[0].body).toMatchObject({ sender: SENDER, weightKg: 1.5, expectedFeeVnd: 32_000 });
  expect(shownParams()).toEqual({ deliveryId: ORDER.id });
  // The draft is emptied once its order exists; otherwise the next visit would offer the same
  // parcel again.
  expect([store().active?.id, store().draft.description]).toEqual([ORDER.id, '']);
});

test.each([
  ['the old number of the account, which is replaced', SENDER.phone, '0944444444'],
  ['a number that the rider typed, which stays', '0977777777', '0977777777'],
])('the phone number of the account changes during a booking, and the sender has %s', async (_, typed, sent) => {
  // In both cases the account changes to 0944444444. The sender follows only if its number is
  // still the former one of the account; 0977777777 differs from it and is therefore kept.
  const server = serverWith({ data: ORDER });
  await openBooking();
  await act(async () => store().patchDraft({ sender: { ...SENDER, phone: typed } }));
  const { profile } = useAuthStore.getState();
  await act(async () =>
    useAuthStore.setState({ profile: { ...(profile as NonNullable<typeof profile>), phone: '0944444444' } }),
  );
  await agreeToPrice();
  await book();
  expect(bookings(server)[0].body).toMatchObject({ sender: { name: SENDER.name, phone: sent } });
});

test('a price is valid again once the rider has typed the former weight again', async () => {
  const server = serverWith();
  await openBooking();
  await press('Xem cước giao hàng');
  await press('Sửa tuyến và thanh toán');
  // The price belongs to the weight it was asked for. With 2 kg the form wants a new price, and
  // with 1,5 the former one counts again, so a single estimate is requested in the whole test.
  await type(/^Trọng lượng/, '2');
  expect(button('Xem cước giao hàng')).toBeTruthy();
  await type(/^Trọng lượng/, '1,5');
  await press('Tiếp tục nhập người nhận');
  expect(button('Xác nhận đặt giao hàng')).toBeTruthy();
  expect(server.calls()).toEqual(['POST /deliveries/estimate']);
});

test('errors are shown at their fields after the rider has pressed the button, until they are corrected', async () => {
  serverWith();
  await openBooking({ ...TYPED, weightKg: '31', dropoff: null });
  expect(screen.queryAllByRole('alert')).toEqual([]);
  await press('Xem cước giao hàng');
  expect(shownAlert()?.message).toBe('• Chọn địa chỉ giao hàng.\n• Nhập trọng lượng hợp lệ, tối đa 30 kg.');
  await act(async () => pressAlert('Đóng'));
  // 30 is the limit itself and is accepted. The error of the weight goes away without another
  // press, while that of the missing address stays.
  await type(/^Trọng lượng/, '30');
  expect(screen.getAllByRole('alert').map(({ props }) => props.children)).toEqual(['Chọn địa chỉ giao hàng.']);
});

test('a booking without an answer is repeated with its key; after a change or a refusal it gets a new key', async () => {
  const unclear = { status: 503 };
  const refused = { status: 422, data: { error: 'Bạn đang có một đơn giao hàng chưa kết thúc.' } };
  // Bookings 1 and 2 remain unclear and have the same content, so they share a key. Booking 3 has
  // a new note, and 4 and 5 each follow a refusal, so each of these three gets a key of its own.
  const server = serverWith(unclear, unclear, refused, refused, { data: ORDER });
  await openBooking();
  await agreeToPrice();
  await book();
  expect(screen.getByText('Chưa xác nhận được kết quả đặt đơn. Thử lại để tra đúng đơn.')).toBeTruthy();

  // The empty note leaves the form as it was, which makes the first round a pure repetition.
  for (const note of ['', 'Gọi trước', 'Gọi trước', 'Gọi trước']) {
    await type('Ghi chú giao hàng', note);
    await press('Xác nhận đặt giao hàng');
    await book();
  }
  const [first, second, third, fourth, fifth] = keys(server);
  expect(second).toBe(first);
  expect(new Set([second, third, fourth, fifth]).size).toBe(4);
  expect(shownParams()).toEqual({ deliveryId: ORDER.id });
});

/**
 * Asked with the key of an earlier booking, it returns the order that the booking has created, or
 * 404 if there is none.
 */
const RESULT = 'GET /deliveries/create-result';
const CHANGES_ARE_MISSING = /^Đơn đặt trước đó đã được ghi nhận, chưa có những gì bạn vừa sửa/;

// An order that is still under way is opened. A delivered one has used up the draft, so the form
// is emptied. After a cancellation the draft is kept, because the rider may want to book the same
// parcel again.
test.each([
  ['SEARCHING', { deliveryId: ORDER.id }, false],
  ['DELIVERED', undefined, false],
  ['CANCELLED', undefined, true],
] as const)('an unanswered booking has created an order, which is now %s', async (status, shown, isKept) => {
  scriptServer({ [RESULT]: { data: { ...ORDER, status } } });
  store().patchDraft({ ...TYPED, accountPhone: SENDER.phone });
  // Puts the store in the state that an unanswered booking leaves behind, without sending one.
  store().noteSent({ booking: '{}', key: 'key', draft: store().draft });
  await openBooking(null);
  expect(shownParams()).toEqual(shown);
  expect(store().draft.pickup !== null).toBe(isKept);
});

/** Books without getting an answer, then changes the form and books again. */
async function correctUnansweredBooking(server: Server, ...results: ScriptedAnswer[]) {
  await openBooking();
  await agreeToPrice();
  await book();
  // Set after the first booking has failed, these answers serve the lookups of its outcome that
  // the corrected form needs.
  server.answer(RESULT, ...results);
  await type('SĐT người nhận', '0911111111');
  await press('Xác nhận đặt giao hàng');
  await book();
}

test('if the rider corrects an unanswered booking, its order opens, and the correction stays in case it is cancelled', async () => {
  const server = serverWith({ status: 503 }, { data: ORDER });
  await correctUnansweredBooking(server, { data: ORDER });
  // The second press only looks up the first booking. Sending the correction as well would ask for
  // a second parcel.
  expect(bookings(server)).toHaveLength(1);
  expect([shownParams(), store().active?.id]).toEqual([{ deliveryId: ORDER.id }, ORDER.id]);
  expect(shownAlert()?.message).toMatch(CHANGES_ARE_MISSING);
  await act(async () => pressAlert('Đóng'));

  // The higher version makes this the newer state of the same order.
  const cancelled = { ...ORDER, version: 2, status: 'CANCELLED' } as const;
  server.answer(RESULT, { data: cancelled });
  await act(async () => store().acceptOrder(cancelled));
  await openBooking(null);
  // The cancelled order settles the first booking, so `sent` is gone, but the corrected number has
  // survived for another attempt.
  expect(store()).toMatchObject({ sent: null, draft: { recipient: { phone: '0911111111' } } });
});

test.each([
  ['the form is emptied', '', null],
  ['what the rider has typed since stays, and is booked on the second press', 'Hàng mới', 'Hàng mới'],
])('the app learns late that the parcel of an unanswered booking was delivered: %s', async (_, typed, booked) => {
  const server = serverWith({ data: ORDER });
  // The first lookup takes five seconds, so its answer comes after the change that is made at
  // about three seconds. The second answer is for the lookup that the press on the button starts.
  server.answer(
    RESULT,
    { data: { ...ORDER, status: 'DELIVERED' }, afterMs: 5_000 },
    { data: { ...ORDER, status: 'DELIVERED' } },
  );
  store().patchDraft({ ...TYPED, accountPhone: SENDER.phone, sender: SENDER });
  store().noteSent({ booking: '{}', key: 'key', draft: store().draft });
  await openBooking(null);
  await later(3_000);
  // The draft now differs from the one stored with `sent`, so emptying the form would destroy text
  // that belongs to no order.
  if (typed) await act(async () => store().patchDraft({ description: typed }));
  await later(3_000);
  expect(store().draft.description).toBe(typed);
  if (!booked) return;

  await agreeToPrice();
  await book();
  expect(screen.getByText(/^Đơn đặt trước đó đã kết thúc/)).toBeTruthy();
  // The first press only reports that the former order has ended. The rider has to press again
  // before a new parcel is booked.
  expect(bookings(server)).toEqual([]);
  await press('Xác nhận đặt giao hàng');
  await book();
  expect(bookings(server)[0].body).toMatchObject({ description: booked });
});

test('the order of an unanswered booking opens as soon as it is known, even while the rider corrects the form', async () => {
  const server = serverWith({ status: 503 });
  await openBooking();
  await agreeToPrice();
  await book();
  server.answer(RESULT, { data: ORDER });
  await type('SĐT người nhận', '09');
  // The order reaches the store without a press on the button, while the number of the recipient
  // is half typed.
  await act(async () => store().acceptOrder(ORDER));
  await later(100);
  expect([shownParams(), shownAlert()?.message]).toEqual([
    { deliveryId: ORDER.id },
    expect.stringMatching(CHANGES_ARE_MISSING),
  ]);
  await act(async () => pressAlert('Đóng'));
  await later(1_000);
  // The notice about the missing changes is shown once and does not come back after it was closed.
  expect(shownAlert()).toBeNull();
});

test('a corrected booking is not sent until the outcome of the first one is known', async () => {
  const server = serverWith({ status: 503 }, { data: ORDER });
  // The lookup on the second press fails with 500, so the outcome is still open and nothing is
  // sent. The third press learns that the order was cancelled, and only then the correction goes
  // out as the second booking.
  await correctUnansweredBooking(server, { status: 500 }, { data: { ...ORDER, status: 'CANCELLED' } });
  expect(bookings(server)).toHaveLength(1);
  expect(screen.getByText('Chưa xác nhận được kết quả đặt đơn. Thử lại để tra đúng đơn.')).toBeTruthy();
  await press('Xác nhận đặt giao hàng');
  await book();
  expect(bookings(server)[1].body).toMatchObject({ recipient: { phone: '0911111111' } });
  expect(shownParams()).toEqual({ deliveryId: ORDER.id });
});

test('if a second press finds a cancelled order, the form stays filled, and the third press books again', async () => {
  const server = serverWith({ status: 503 }, { data: { ...ORDER, status: 'CANCELLED' } }, { data: ORDER });
  await openBooking();
  await agreeToPrice();
  await book();
  await press('Xác nhận đặt giao hàng');
  await book();
  expect(screen.getByText('Đơn đặt trước đó đã bị hủy. Bạn có thể đặt lại.')).toBeTruthy();
  await press('Xác nhận đặt giao hàng');
  await book();
  // The repetition has the same key and so gets the cancelled order back. With that key a third
  // press would find it again, which is why a new one is needed.
  const [first, second, third] = keys(server);
  expect([second === first, third === first]).toEqual([true, false]);
  expect(shownParams()).toEqual({ deliveryId: ORDER.id });
});

test('if a booking is refused because of an order that the phone did not know, the form offers that order', async () => {
  const server = serverWith({ status: 422, data: { error: 'Bạn đang có một đơn giao hàng chưa kết thúc.' } });
  // After the refusal this request finds the open order, and the button that leads to it takes the
  // place of the one that books.
  server.answer('GET /deliveries/open', { data: ORDER });
  await openBooking();
  await agreeToPrice();
  await book();
  expect(screen.queryByRole('button', { name: 'Xác nhận đặt giao hàng' })).toBeNull();
  await press(/Xem đơn đang thực hiện/);
  expect([shownParams(), shownAlert()]).toEqual([{ deliveryId: ORDER.id }, null]);
});

test('the next account neither waits for the booking of the former account nor gets its parcel', async () => {
  serverWith({ data: ORDER, afterMs: 10_000 });
  await openBooking();
  await agreeToPrice();
  await book();
  // The answer to the first booking is still ten seconds away when the account changes.
  await act(async () => {
    deliveryBooking.forget();
    store().clear();
    useAuthStore.setState({ profile: { id: 'rider-2', role: 'rider', phone: '0901000002' } });
  });
  expect(deliveryBooking.isRunning()).toBe(false);
  // This run of the next account never ends by itself. If the late answer of the former account
  // ended it, `isRunning` would be false after the 15 seconds.
  await act(async () => void deliveryBooking.run('book', () => new Promise(() => {})));
  await later(15_000);
  expect(deliveryBooking.isRunning()).toBe(true);
  expect(store().active).toBeNull();
  // `deliveryBooking` is shared, so the endless run would otherwise block the bookings of the
  // tests that follow.
  await act(async () => deliveryBooking.forget());
});

test('if the fee has changed, the rider asks for the price again', async () => {
  serverWith({ status: 409, data: { error: 'Cước giao hàng đã thay đổi.' } });
  await openBooking();
  await agreeToPrice();
  await book();
  expect(shownAlert()?.message).toBe('Cước giao hàng đã thay đổi.');
  await act(async () => pressAlert('Đóng'));
  // The refused fee is dropped, so the button asks for a price instead of booking with an outdated
  // `expectedFeeVnd`.
  expect(button('Xem cước giao hàng')).toBeTruthy();
});

test('if the rider leaves before the answer, the parcel is booked nevertheless, once', async () => {
  const server = serverWith({ data: ORDER, afterMs: 3_000 });
  await openBooking();
  await agreeToPrice();
  await book();
  // The answer takes three seconds and comes while the screen is left. The store has the order by
  // then, and the screen opens it when the rider returns, without a second request.
  await leaveScreen();
  await later(3_000);
  expect([store().active?.id, store().draft.description]).toEqual([ORDER.id, '']);
  await returnToScreen();
  await later(100);
  expect(shownParams()).toEqual({ deliveryId: ORDER.id });
  expect(bookings(server)).toHaveLength(1);
});

test('a booking ends as soon as its order is known, even if its answer takes longer', async () => {
  const server = serverWith({ status: 503, afterMs: 10_000 });
  await openBooking();
  await agreeToPrice();
  await book();
  // The booking itself is answered with 503 after ten seconds, but its key already finds the
  // order. The late failure must then neither show an alert nor start another booking.
  server.answer(RESULT, { data: ORDER });
  await act(async () => store().acceptOrder(ORDER));
  await later(100);
  expect([shownParams(), store().draft.description]).toEqual([{ deliveryId: ORDER.id }, '']);
  await later(20_000);
  expect([shownAlert(), store().active?.id, bookings(server).length]).toEqual([null, ORDER.id, 1]);
});

/**
 * The delay of two seconds leaves time for another order to reach the store before the refusal
 * does.
 */
const OTHER_OPEN = { status: 422, data: { error: 'Bạn đang có một đơn giao hàng chưa kết thúc.' }, afterMs: 2_000 };

test.each<[string, ScriptedAnswer]>([
  ['refused', OTHER_OPEN],
  ['lost', 'lost'],
])('another order of the account is not mistaken for a booking that is %s', async (_, answer) => {
  serverWith(answer);
  await openBooking();
  await agreeToPrice();
  await book();
  // This order is not the result of the running booking, so the screen must not open it or empty
  // the draft. In both cases the rider reads that another order is open.
  await act(async () => store().acceptOrder(ORDER));
  await later(3_000);
  expect(screen.getByText(OTHER_OPEN.data.error)).toBeTruthy();
  expect([shownParams(), store().draft.description]).toEqual([undefined, TYPED.description]);
});

test('if the first booking arrives late, its order is not mistaken for that of the correction', async () => {
  const server = serverWith({ status: 503 }, OTHER_OPEN);
  // The 404 says that the first booking has created nothing so far, so the correction is sent with
  // a key of its own.
  await correctUnansweredBooking(server, { status: 404 });
  const [first] = keys(server);
  // From here on, the key of the first booking finds the order and that of the correction does
  // not. The screen must compare the keys to see that the order lacks the corrected number.
  server.answer(RESULT, ({ headers }) => (headers['Idempotency-Key'] === first ? { data: ORDER } : { status: 404 }));
  await act(async () => store().acceptOrder(ORDER));
  await later(2_000);
  await later(100);
  expect([shownParams(), shownAlert()?.message]).toEqual([
    { deliveryId: ORDER.id },
    expect.stringMatching(CHANGES_ARE_MISSING),
  ]);
  expect(store().draft.recipient.phone).toBe('0911111111');
  await act(async () => pressAlert('Đóng'));
});

test('an order that was closed before the answer to its booking came does not replace the next form', async () => {
  const server = serverWith({ data: ORDER, afterMs: 8_000 });
  // By the time the booking is answered with the order, this newer version says that it is already
  // cancelled.
  server.answer(`GET /deliveries/${ORDER.id}`, { data: { ...ORDER, version: 2, status: 'CANCELLED' } });
  await openBooking();
  await agreeToPrice();
  await book();
  // The booking is still running when the form is opened anew. Its answer comes after eight
  // seconds, within the ten that follow, and must not lead away from this form or leave its button
  // disabled.
  await openScreen('RiderDeliveryBooking', DeliveryBookingScreen, { leadsTo: ['RiderDelivery'] });
  await later(10_000);
  expect(shownParams()).toBeUndefined();
  expect(button('Xem cước giao hàng').props['aria-disabled']).not.toBe(true);
  expect([store().active, store().draft.description]).toEqual([null, '']);
});

test('nothing is booked if the service level is paused while the dialog is open', async () => {
  const server = serverWith({ data: ORDER });
  await openBooking();
  await agreeToPrice();
  // The service level was available when the dialog opened, so it has to be checked once more
  // after the rider has agreed.
  await act(async () => useDeliveryStore.setState({ available: false }));
  await book();
  expect(bookings(server)).toEqual([]);
  expect(screen.getByText(/^Mức giao hàng đang chọn tạm ngưng nhận đơn/)).toBeTruthy();
});

test('a rider without a phone number enters it first, and then finds the form as it was', async () => {
  const server = serverWith({ status: 422, data: { error: 'Thêm số', code: 'RIDER_PHONE_REQUIRED' } }, { data: ORDER });
  await openBooking();
  await agreeToPrice();
  await book();
  expect(shownParams()).toEqual({ completePhone: true, returnToBooking: true });
  // A new phone number brings a new token. The booking itself is unchanged, so it keeps its key
  // across the visit to the other screen.
  await act(async () => useAuthStore.setState({ token: 'token of the new number' }));
  await returnToScreen();
  // The booking is not sent by itself on return; the rider has to confirm it again.
  expect(screen.getByRole('alert')).toHaveTextContent('Chưa đặt giao hàng. Xác nhận lại để tiếp tục.');
  await press('Xác nhận đặt giao hàng');
  await book();
  expect(keys(server)[1]).toBe(keys(server)[0]);
  expect(shownParams()).toEqual({ deliveryId: ORDER.id });
});

test('if the rider clears the sender, it is not filled in again', async () => {
  serverWith();
  await openBooking();
  await press('Xem cước giao hàng');
  expect(screen.getByLabelText('Tên người gửi').props.value).toBe(SENDER.name);
  // An empty sender can mean that it was not filled in yet or that the rider has cleared it. After
  // an edit it must stay empty, or the rider could not type another name.
  await type('Tên người gửi', '');
  await type('SĐT người gửi', '');
  expect(screen.getByLabelText('Tên người gửi').props.value).toBe('');
});

test('cash on delivery that is no longer offered can still be switched off', async () => {
  serverWith();
  // The amount of 500.000 is far below the limit of 3,000,000, and the rider is eligible. The
  // service level alone rules out cash on delivery here.
  await openBooking({ ...TYPED, codEnabled: true, codAmountVnd: '500.000', serviceLevel: 'FOUR_HOUR' });
  await press('Xem cước giao hàng');
  expect(shownAlert()?.message).toBe('• Kiểm tra quyền COD và số tiền trong hạn mức, hoặc tắt COD.');
  await act(async () => pressAlert('Đóng'));
  // The switch has to react although the option is no longer offered, since switching it off is
  // one way to get past the error.
  await fireEvent(screen.getByLabelText('Ứng tiền COD'), 'valueChange', false);
  await later(0);
  await press('Xem cước giao hàng');
  expect(button('Xác nhận đặt giao hàng')).toBeTruthy();
});
