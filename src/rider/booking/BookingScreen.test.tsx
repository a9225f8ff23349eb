/*
 * Drives the booking screen as a rider would and judges it by the shown texts and by the request
 * bodies that reach a scripted server. The clock is fake, so nothing moves on until a test lets
 * time pass with later(). The stores, the device and the catalog cache outlive a test, so
 * beforeEach puts them back and gives the server its default answers. A test then changes the
 * draft or single answers, opens the form, and often changes an answer again between two steps, to
 * play a server that has changed its mind. The order matters: what the form is to meet on opening
 * must be set before openForm().
 */
import { beforeAll, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen, within } from '@testing-library/react-native';
import { Dimensions } from 'react-native';
import { type ReceivedRequest, scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { scriptProvider } from '@/maps/places/scriptedProvider';
import { shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { touch } from '@/platform/testTouch';
import type { Ride } from '@/rides/record/ride';
import { aPlace, aPriceSummary, aRide } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import { useRideStore } from '@/rides/store/rideStore';
import { invalidateVehicleCatalogCache } from '@/rides/vehicles/vehicleCatalogCache';
import { showBookedRides } from './showBookedRides';

scriptProvider({ 'web.json': { body: { version: 8, sources: {}, layers: [{ id: 'ground' }] } } });
/**
 * Imports run before any other statement of a module. The screen is therefore loaded by a call,
 * which runs after the map provider has been scripted above.
 */
const { BookingScreen } = jest.requireActual<typeof import('./BookingScreen')>('./BookingScreen');

const ESTIMATES = 'POST /rides/estimate-multi';
const BOOK = 'POST /rides/';
const RESULT = 'GET /rides/create-result';
const OPEN = 'GET /rides/open';
const OFFERINGS = 'GET /platform/service-offerings';

const vehicles = [
  { key: 'BIKE', label: 'Xe máy', category: 'bike', seats: 1 },
  { key: 'CAR_GAS_4', label: 'Xăng 4 khách', category: 'car', seats: 4 },
];
/**
 * Keys that are not in the table are dropped, and a call without keys gives an empty catalog. Both
 * vehicles get the same sortOrder, so that number puts neither of them first.
 */
const offering = (...keys: string[]) => ({
  data: {
    items: vehicles
      .filter(({ key }) => keys.includes(key))
      .map((vehicle) => ({ vehicle: { ...vehicle, sortOrder: 1, isActive: true } })),
  },
});

/** Answers a price for each vehicle. */
const priced =
  (bikeVnd: number, fields: Partial<RideEstimate> = {}) =>
  ({ body }: ReceivedRequest) => ({
    data: {
      estimates: (body as { vehicleTypes: string[] }).vehicleTypes.map((vehicleType) => ({
        vehicleType,
        priceSummary: aPriceSummary({ customerPaysTotalVnd: vehicleType === 'BIKE' ? bikeVnd : 2 * bikeVnd }),
        distanceKm: 4,
        durationMin: 12,
        durationSource: 'ROUTE',
        surgeMultiplier: 1,
        ...fields,
      })),
    },
  });

/**
 * With the price of 20,000 that most tests use, this code leaves 18,000 to pay.
 */
const aCode = { code: 'TANGBAN', discountType: 'FIXED', discountValue: 2_000, discountAmount: 2_000 } as const;
const booked = (ride: Partial<Ride> = {}) => ({ data: { ride: aRide(ride), candidates: [] } });
/**
 * Throws once a ride has replaced the form. A test that expects the button to be gone has to use
 * queryByTestId instead.
 */
const bookButton = () => screen.getByTestId('rider-booking-submit');
const price = () => bookButton().props['aria-label'] ?? bookButton().props.accessibilityLabel;
/**
 * If touch() returns false, the button is not pressed but the time passes all the same. The 50 ms
 * let an answer without a delay arrive and be drawn.
 */
const press = async () => {
  if (touch()) await fireEvent.press(bookButton());
  await later(50);
};
/**
 * Holds the body of each booking request in the order sent, refused ones included. Its length
 * therefore counts attempts, not rides.
 */
const bookings = () => server.requests.filter(({ call }) => call === BOOK).map(({ body }) => body);

/**
 * Replaced before each test, so bookings() sees only the requests of the current one.
 */
let server: ReturnType<typeof scriptServer>;
let startedAt = Date.UTC(2026, 0, 31);

beforeAll(() => void jest.useFakeTimers()); // only once: the pause after a press may last longer than a test
beforeEach(() => {
  // Each test starts a day after the start of the one before, so that what an earlier test left
  // with a time on it, such as the pause after a press, is long over.
  startedAt += 24 * 3_600_000;
  jest.setSystemTime(startedAt);
  testDevice.reset();
  invalidateVehicleCatalogCache();
  useRideStore.getState().clear();
  // The second argument replaces the whole state instead of merging into it. Without it, a field
  // missing from the initial state would survive from the test before.
  useBookingStore.setState(useBookingStore.getInitialState(), true);
  useBookingStore.setState({ pickup: aPlace(), dropoff: aPlace({ lat: 10.81, address: 'Sân bay' }) });
  // The phone number is needed: without one, a press leads to the contact form instead of booking.
  useAuthStore.setState({
    token: 'token',
    role: 'rider',
    profile: { id: 'rider-1', role: 'rider', phone: '0901234567' },
  });
  // The defaults describe an ordinary day: both vehicles offered, 20,000 for the bike and 40,000
  // for the car, a booking that succeeds, and no ride in progress.
  server = scriptServer({
    [OFFERINGS]: offering('BIKE', 'CAR_GAS_4'),
    [ESTIMATES]: priced(20_000),
    [BOOK]: booked(),
    [OPEN]: { data: null },
  });
});

/**
 * leadsTo names the screens that the form can open in this test; with an empty list there is no
 * contact form to go to. The wait at the end lets the catalog and the prices arrive, so tests
 * begin with a priced form.
 */
async function openForm(params = {}, leadsTo: ('RiderContactEdit' | 'RiderLocationPicker')[] = ['RiderContactEdit']) {
  await openScreen('RiderBooking', BookingScreen, { params: { draftBooking: true, ...params }, leadsTo });
  await later(500);
}

// No vehicle is chosen at first by the test, so the first price is that of the bike. The car costs
// twice as much: 2 × 20,000 = 40,000, and this must also be the total that is sent.
test('the booking contains what the rider sees, and the search for a driver begins', async () => {
  await openForm();
  expect(price()).toMatch(/^Đặt xe · 20\.000/);
  await fireEvent.press(screen.getByRole('radio', { name: 'Xăng 4 khách' }));
  await later(50);
  expect(price()).toMatch(/^Đặt xe · 40\.000/);
  await press();
  expect(bookings()).toEqual([
    {
      vehicleType: 'CAR_GAS_4',
      pickup: aPlace(),
      dropoff: aPlace({ lat: 10.81, address: 'Sân bay' }),
      paymentMethod: 'CASH',
      passengerCount: 1,
      passengerList: [],
      shareLiveLocation: true,
      expectedTotalVnd: 40_000,
    },
  ]);
  expect(screen.getByText('Đang tìm tài xế')).toBeTruthy();
});

test('a price that has risen at the press is shown, and only the next press books at it', async () => {
  // The answers are used in turn: the first booking is refused, the second succeeds.
  server.answer(
    BOOK,
    { status: 409, data: { code: 'RIDE_FARE_CHANGED', error: 'Giá chuyến đi đã thay đổi.' } },
    booked(),
  );
  await openForm();
  // Set after the form has loaded, so the rider still sees 20,000 while the server already asks
  // 25,000.
  server.answer(ESTIMATES, priced(25_000));
  await press();
  expect(screen.getByText('Giá đã đổi. Kiểm tra giá mới rồi đặt lại.')).toBeTruthy();
  expect(price()).toMatch(/25\.000/);
  await later(500); // time to see the new price
  await press();
  // Each request carries the total that was on the button at its press. The refused attempt must
  // not be repeated by itself at the higher price.
  expect(bookings()).toMatchObject([{ expectedTotalVnd: 20_000 }, { expectedTotalVnd: 25_000 }]);
  await later(500);
  expect(screen.getByText('Đang tìm tài xế')).toBeTruthy();
  expect(screen.queryByText('Giá đã đổi. Kiểm tra giá mới rồi đặt lại.')).toBeNull();
});

// Starting from 20,000, a fall to 15,000 can be booked at once. After a rise to 34,000 a press is
// ignored at 400 ms and counts at 500 ms, so nobody books a dearer price that appeared under their
// finger.
test.each([
  [15_000, 0, 1],
  [34_000, 400, 0],
  [34_000, 500, 1],
])('after the price is renewed to %i, a press after %i ms books %i times', async (vnd, ms, times) => {
  await openForm();
  server.answer(ESTIMATES, async (request) => {
    await new Promise((resolve) => setTimeout(resolve, 100)); // meanwhile the button shows no total
    return priced(vnd)(request);
  });
  // Waits in steps of 10 ms until the old price has expired and the new one is on the button, for
  // example "34" for 34,000. The pause of the table row is thus measured from the moment the price
  // appears.
  while (!price().includes(String(vnd / 1_000))) await later(10);
  await later(ms);
  await press();
  expect(bookings()).toHaveLength(times);
});

// The total doubles here too, but through the rider's own choice, so the pause after a risen price
// must not apply.
test('after the choice of a dearer vehicle, the rider can book at once', async () => {
  await openForm();
  await fireEvent.press(screen.getByRole('radio', { name: 'Xăng 4 khách' }));
  await press();
  expect(bookings()).toMatchObject([{ expectedTotalVnd: 40_000 }]);
});

test('a code that has expired since it was applied is removed after the first refusal', async () => {
  const refusal = { status: 400, data: { error: 'Mã TANGBAN đã hết hạn.' } };
  const preview = { discountAmount: 2_000, priceSummary: aPriceSummary({ customerPaysTotalVnd: 18_000 }) };
  // The code passes its first check and is refused at the next one, as if it had expired in
  // between.
  server.answer('POST /vouchers/preview', { data: preview }, refusal);
  server.answer('POST /vouchers/preview-multi', { status: 503 });
  server.answer(BOOK, refusal, booked());
  await openForm();
  await act(async () => useBookingStore.getState().setVouchers([aCode]));
  await later(500);
  expect(price()).toMatch(/18\.000/);
  await press();
  await later(500);
  expect(screen.getByText('Mã TANGBAN đã hết hạn. Đã bỏ mã.')).toBeTruthy();
  expect(price()).toMatch(/20\.000/);
  await press();
  // The first attempt sends the code. The second is made at 20,000, the price without the discount
  // of 2,000.
  expect(bookings()).toMatchObject([{ voucherCodes: ['TANGBAN'] }, { expectedTotalVnd: 20_000 }]);
});

test('a vehicle that is no longer offered disappears, and the rider must choose another one', async () => {
  const refusal = { code: 'SERVICE_OFFERING_INACTIVE', error: 'Loại xe này đang tạm ngưng.' };
  server.answer(BOOK, { status: 409, data: refusal });
  await openForm();
  await press();
  await later(500);
  expect(screen.getByText(refusal.error)).toBeTruthy();
  expect(screen.queryByRole('radio', { name: 'Xe máy' })).toBeNull();
  // The remaining vehicle must not be chosen in the rider's place: it costs 40,000 instead of
  // 20,000.
  expect(screen.getByRole('radio', { name: 'Xăng 4 khách' })).not.toBeChecked();
  expect(bookButton()).toBeDisabled();
  expect(screen.getByText('Chọn loại xe để đặt chuyến.')).toBeTruthy();
  await act(async () => useBookingStore.setState({ vouchers: [aCode] }));
  expect(screen.getByRole('button', { name: 'Mã giảm giá' })).toBeTruthy(); // without a vehicle, no check is running

  await fireEvent.press(screen.getByRole('radio', { name: 'Xăng 4 khách' }));
  expect(screen.queryByText('Chọn loại xe để đặt chuyến.')).toBeNull();
});

test('the map behind the form stays until there is a ride, because without a network no other map would load', async () => {
  // The refusal takes five seconds, so the first look at the marker falls into the time when the
  // booking is still under way.
  server.answer(BOOK, { status: 400, data: { error: 'Chưa đặt được xe.' }, afterMs: 5_000 }, booked());
  await openForm();
  // Nothing is laid out in a test, so the map box has to be told its size.
  await fireEvent(screen.getByTestId('map-box'), 'layout', { nativeEvent: { layout: { width: 390, height: 700 } } });
  await press();
  expect(screen.getByTestId('marker-dropoff')).toBeTruthy();
  await later(5_000);
  expect(screen.getByText('Chưa đặt được xe.')).toBeTruthy();
  expect(screen.getByTestId('marker-dropoff')).toBeTruthy();
  await press();
  // The ride is being searched for now, so the screen has swapped the booking map, and its marker,
  // for the searching map.
  expect(screen.queryByTestId('marker-dropoff')).toBeNull();
});

test('the alert about an unconfirmed booking disappears when its ride is found', async () => {
  // No answer to the booking reaches the app, so it cannot know whether there is a ride. It must
  // ask for the result before it says anything final.
  server.answer(BOOK, 'lost');
  await openForm();
  await press();
  await later(10_000);
  expect(shownAlert()?.message).toMatch(/^Chưa xác nhận được kết quả/);
  server.answer('GET /rides/create-result', booked());
  await later(8_000);
  expect(screen.getByText('Đang tìm tài xế')).toBeTruthy();
  expect(shownAlert()).toBeNull();
});

test('prices that expired behind another app are renewed on the return', async () => {
  await openForm();
  await appIs('background');
  // Just over a minute, which is enough for the prices to expire.
  await later(61_000);
  server.answer(ESTIMATES, priced(30_000));
  await appIs('active');
  await later(500);
  expect(price()).toMatch(/30\.000/);
  // One request from the opening and one from the return: none may be sent while the app is in the
  // background.
  expect(server.calls().filter((call) => call === ESTIMATES)).toHaveLength(2);
});

// The same failure at two moments: after 3 seconds the check is still being tried, after 30 the
// server's message is shown. At both, the button is locked and removing the code is the way out.
test.each([
  [3_000, 'Đang kiểm tra mã giảm giá…'],
  [30_000, 'Máy chủ đang bận.'],
])('if a code cannot be checked, the rider can remove it after %i ms and book', async (ms, text) => {
  server.answer('POST /vouchers/preview', { status: 503, data: { error: 'Máy chủ đang bận.' } });
  server.answer('POST /vouchers/preview-multi', { status: 503 });
  await openForm();
  await act(async () => useBookingStore.getState().setVouchers([aCode]));
  await later(ms);
  expect(screen.getByText(text)).toBeTruthy();
  expect(bookButton()).toBeDisabled();

  await fireEvent.press(screen.getByRole('button', { name: 'Bỏ mã giảm giá' }));
  await later(50);
  expect(price()).toMatch(/^Đặt xe · 20\.000/);
  await press();
  expect(bookings()).toMatchObject([{ expectedTotalVnd: 20_000 }]);
  // toMatchObject ignores extra fields, so the absence of the code needs a check of its own.
  expect(bookings()[0]).not.toHaveProperty('voucherCodes');
});

// Each row has a function that sets up its obstacle. In the last one, six people are to ride in a
// car with four seats.
test.each([
  ['no price', 'Chưa lấy được giá.', () => server.answer(ESTIMATES, { status: 422 })],
  [
    'a code that nobody can check',
    'Máy chủ đang bận.',
    () => {
      server.answer('POST /vouchers/preview', { status: 503, data: { error: 'Máy chủ đang bận.' } });
      useBookingStore.setState({ vouchers: [aCode] });
    },
  ],
  [
    'too many people',
    'Xe tối đa 4 người. Chọn xe khác hoặc chỉnh số người.',
    () => useBookingStore.setState({ vehicleType: 'CAR_GAS_4', passengerCount: 6 }),
  ],
])('with large text, the reason why the rider cannot book stays in view: %s', async (_name, reason, hinder) => {
  const window = Dimensions.get('window');
  // Climbs from the text to the nearest scroll view around it and looks for the vehicles in there.
  // If they share it, the reason can be scrolled out of sight; without any scroll view the answer
  // is false.
  const scrollsWithVehicles = () => {
    let node = screen.getByText(reason).parent;
    while (node && node.type !== 'RCTScrollView') node = node.parent;
    return node !== null && within(node).queryByRole('radiogroup') !== null;
  };
  // Has to come before the opening, so that the first requests already meet the obstacle.
  hinder();
  await openForm();
  await later(30_000);
  expect(bookButton()).toBeDisabled();
  await act(async () => Dimensions.set({ window: { ...window, fontScale: 1.3 } }));
  const isOutOfSight = scrollsWithVehicles();
  // The window size is global. It is put back before the expectation, because a failure there
  // would otherwise leave the large text to the tests that follow.
  await act(async () => Dimensions.set({ window }));
  expect(isOutOfSight).toBe(false);
});

test('if the reward wallet does not cover the price, each press says so', async () => {
  server.answer('GET /wallet/referral-wallet', { data: { availableBalance: 3_000 } });
  useBookingStore.setState({ paymentMethod: 'REFERRAL_WALLET' });
  await openForm();
  await press();
  // 20,000 − 3,000 = 17,000 are missing. The \s also matches a non-breaking space before the
  // currency sign.
  expect(screen.getByText(/^Thiếu 17\.000\s₫ · Chọn phương thức khác$/)).toBeTruthy();
  expect(bookings()).toEqual([]);
  // A balance equal to the price is enough. That this press books shows that the balance from the
  // first press is not reused.
  server.answer('GET /wallet/referral-wallet', { data: { availableBalance: 20_000 } });
  await press();
  expect(bookings()).toMatchObject([{ paymentMethod: 'REFERRAL_WALLET' }]);
});

test('the price of an estimated route is marked, and cannot be booked until the route is confirmed', async () => {
  server.answer(ESTIMATES, priced(20_000, { durationSource: 'ESTIMATED' }));
  await openForm();
  expect(screen.getByText('Giá tạm tính. Chưa xác định được tuyến đường để đặt chuyến.')).toBeTruthy();
  expect(screen.getByText(/^≈ 20\.000/)).toBeTruthy();
  expect(bookButton()).toBeDisabled();
  // The same price, but now for a confirmed route: only the source of the duration has kept the
  // button locked.
  server.answer(ESTIMATES, priced(20_000));
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  await later(500);
  expect(bookButton()).toBeEnabled();
});

test('a pickup time that is too soon by now is refused at its control, and nothing is sent', async () => {
  const chooseInMinutes = (minutes: number) =>
    act(async () => useBookingStore.getState().setScheduledAt(new Date(Date.now() + minutes * 60_000)));
  const refusal = () => screen.queryByText('Không còn kịp, chọn giờ khác');
  // 31 minutes ahead is still accepted. Two minutes later 29 are left, which is too soon.
  await chooseInMinutes(31);
  await openForm();
  expect(bookButton()).toBeEnabled();
  // This moves the clock without running timers, so the form has had no chance to notice and the
  // press itself has to check the time.
  jest.setSystemTime(Date.now() + 2 * 60_000); // the phone was asleep
  await press();
  expect(bookings()).toEqual([]);
  expect(refusal()).toBeTruthy();

  await chooseInMinutes(31);
  await later(500);
  expect(refusal()).toBeNull();
  expect(bookButton()).toBeEnabled();
  // Now the timers do run. 31 minutes less 70.5 seconds leave under 30, and the refusal must
  // appear without a press.
  await later(70_000);
  expect(refusal()).toBeTruthy();
  expect(bookButton()).toBeDisabled();
});

test.each([
  ['Bạn muốn đi đâu?', 'dropoff'],
  ['Nhập điểm đón', 'pickup'],
] as const)('if a place is missing, the button "%s" leads to the search for it', async (title, place) => {
  // With the permission, the phone's position could fill the empty pickup, and the button would
  // not ask for it.
  testDevice.set('locationPermission', 'denied');
  useBookingStore.setState({ [place]: null });
  await openForm({}, ['RiderLocationPicker']);

  await fireEvent.press(screen.getByRole('button', { name: title }));
  expect(await screen.findByText(/RiderLocationPicker/)).toBeTruthy();
});

test('a rider without a phone number must add it first, and then reads that nothing is booked yet', async () => {
  const phoned = (phone: string) => useAuthStore.setState({ profile: { id: 'rider-1', role: 'rider', phone } });
  const notBooked = 'Chưa đặt xe. Nhấn Đặt xe để tiếp tục.';
  phoned('');
  await openForm();
  await press();
  expect(screen.getByText('RiderContactEdit')).toBeTruthy();
  await returnToScreen();
  await later(500); // presses are ignored for a moment
  expect(screen.queryByText(notBooked)).toBeNull(); // they have not added a number, so they know

  await press();
  // The number is stored while the contact screen is in front, so the form finds it on the return.
  await act(async () => phoned('0901234567'));
  await returnToScreen();
  expect(screen.getByText(notBooked)).toBeTruthy();
  expect(testDevice.records('announcedTexts')).toContain(notBooked);
  // Coming back with a number must not book by itself; the rider has to press again.
  expect(bookings()).toEqual([]);
  await later(500);
  await press();
  expect(bookings()).toHaveLength(1);
});

// The profile has a number here, but the server says that it is missing. With no screen to lead
// to, the button must stay usable.
test('without a form for the phone number, the press only says what is missing', async () => {
  server.answer(BOOK, { status: 409, data: { code: 'RIDER_PHONE_REQUIRED', error: 'Thiếu số điện thoại.' } });
  await openForm({}, []);
  await press();
  expect(screen.getByText('Vui lòng thêm số điện thoại trước khi đặt xe.')).toBeTruthy();
  expect(bookButton()).toBeEnabled();
});

test('if the booking is refused because of a ride that the app does not know, that ride is shown', async () => {
  const refusal = 'Bạn đang có một chuyến chưa kết thúc.';
  server.answer(BOOK, { status: 409, data: { error: refusal } });
  await openForm();
  // Changed only after the opening, so the form has started without knowing of this ride.
  server.answer(OPEN, { data: aRide() });
  await press();
  expect(screen.getByText('Đang tìm tài xế')).toBeTruthy();
  // The reason must stay beside the ride: the rider asked for a new one and sees another.
  expect(screen.getByText(refusal)).toBeTruthy();
});

test('the text about a failed booking disappears when its ride is found', async () => {
  const failure = 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.';
  server.answer(BOOK, { status: 500 });
  // At first the question about the result fails as well, so the failure is shown. A later
  // question then finds the ride.
  server.answer(RESULT, { status: 400 });
  await openForm();
  await press();
  expect(screen.getByText(failure)).toBeTruthy();
  server.answer(RESULT, booked({ status: 'ACCEPTED' }));
  await act(() => jest.advanceTimersByTimeAsync(2_000));
  expect(screen.getByText('Tài xế đang đến')).toBeTruthy();
  expect(screen.queryByText(failure)).toBeNull();
});

test('after a second reservation is booked, the screen shows it', async () => {
  const kept = aRide({ id: 'kept', status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  useRideStore.setState({ activeRide: kept });
  server.answer(OPEN, { data: kept });
  server.answer(
    BOOK,
    booked({ id: 'new', status: 'RESERVED', scheduledAt: new Date(Date.now() + 7_200_000).toISOString() }),
  );
  await openForm();
  // Keeps working until stop() is called; without that it would go on into the next tests.
  const stop = showBookedRides();
  expect(bookButton()).toBeTruthy(); // the first reservation does not replace the form
  await press();
  expect(screen.queryByTestId('rider-booking-submit')).toBeNull();
  expect(useRideStore.getState()).toMatchObject({ activeRide: { id: 'new' } });
  stop();
});

test('with a reservation, too, the pickup of a new booking is the phone’s position', async () => {
  const kept = aRide({ id: 'kept', status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  useRideStore.setState({ activeRide: kept });
  server.answer(OPEN, { data: kept });
  useBookingStore.setState({ pickup: null });
  await openForm();
  await act(async () => testDevice.set('position', { latitude: 10.78, longitude: 106.7 }));
  await later(500);
  expect(useBookingStore.getState().pickup).toMatchObject({ lat: 10.78, lng: 106.7 });
  expect(bookButton()).toBeEnabled();
});

test.each([
  [2_000, undefined],
  [150, { lat: 10.76, lng: 106.68 }],
])('a position with an accuracy of %i m gives the pickup %j', async (accuracy, pickup) => {
  useBookingStore.setState({ pickup: null });
  await openForm();
  await act(async () => testDevice.set('position', { latitude: 10.76, longitude: 106.68, accuracy }));
  await later(500);
  const { lat, lng } = useBookingStore.getState().pickup ?? {};
  // Without a pickup, lat is undefined and so is the whole expression, which is what the first row
  // expects. A position accurate to 2,000 m is too vague to be taken; 150 m will do.
  expect(lat && { lat, lng }).toEqual(pickup);
});

test('an empty list is filled as soon as vehicles are offered again', async () => {
  server.answer(OFFERINGS, offering());
  await openForm();
  expect(screen.getByText(/^Dịch vụ đang tạm ngưng/)).toBeTruthy();
  server.answer(OFFERINGS, offering('BIKE'));
  // The catalog has to be asked again within this minute without any action by the rider.
  await later(61_000);
  expect(bookButton()).toBeEnabled();
});

test('vehicles that have no price although the catalog has them are tried again after a minute', async () => {
  server.answer(OFFERINGS, offering('BIKE'));
  server.answer(ESTIMATES, { status: 409, data: { code: 'VEHICLE_TYPE_INACTIVE', vehicleTypes: ['BIKE'] } });
  await openForm();
  await later(50_000);
  expect(screen.getByText(/^Dịch vụ đang tạm ngưng/)).toBeTruthy();
  // After 50 seconds there must still be one request only, so a refused price does not lead to a
  // stream of retries. At 70 seconds the next attempt has been made.
  expect(server.calls().filter((call) => call === ESTIMATES)).toHaveLength(1);
  server.answer(ESTIMATES, priced(20_000));
  await later(20_000);
  expect(bookButton()).toBeEnabled();
});

test('if the rider asked for a car, the first car is chosen until they choose themselves', async () => {
  useBookingStore.getState().setVehicleListPreference('car');
  await openForm();
  // The rows come in the order in which they are drawn. The server names the bike first, so the
  // car is on top because of the preference.
  expect(screen.getAllByRole('radio').map((row) => row.props['aria-label'] ?? row.props.accessibilityLabel)).toEqual([
    'Xăng 4 khách',
    'Xe máy',
  ]);
  expect(screen.getByRole('radio', { name: 'Xăng 4 khách' })).toBeChecked();
  await fireEvent.press(screen.getByRole('radio', { name: 'Xe máy' }));
  // Long enough for the catalog to be renewed, which must not bring the preferred car back over
  // the rider's own choice.
  await later(61_000);
  expect(screen.getByRole('radio', { name: 'Xe máy' })).toBeChecked();
});
