import { afterEach, beforeAll, beforeEach, expect, jest, test } from '@jest/globals';
import { NavigationContainer, StackActions } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { DriverRoutes } from '@/core/screen/routes';
import { later, press, swipe } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { DriverIncomingOfferHost } from '@/driver/dispatch/DriverIncomingOfferHost';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { showAlert } from '@/platform/alert';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { touch } from '@/platform/testTouch';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { DispatchOffer, Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { driverService } from '@/rides/service/driverService';
import { tripAudioHooks } from './safety/tripAudioHooks';
import { RideRequestScreen } from './screens';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const ME = 'driver-1';
const { Navigator, Screen } = createNativeStackNavigator<DriverRoutes>();

function App({ hasParcel = false }) {
  return (
    <NavigationContainer ref={rootNavigationRef as never}>
      <DriverIncomingOfferHost hasParcel={hasParcel} />
      <Navigator>
        {(['DriverDashboard', 'DriverWallet'] as const).map((name) => (
          <Screen key={name} name={name}>
            {() => <Text>{name}</Text>}
          </Screen>
        ))}
        <Screen name="DriverRideRequest" component={RideRequestScreen} />
      </Navigator>
    </NavigationContainer>
  );
}

const anOffer = (id: string, seconds = 15, offer: Partial<DispatchOffer> = {}): DispatchOffer =>
  aRide({
    id,
    offerId: `offer-${id}`,
    offerExpiresAt: new Date(Date.now() + seconds * 1_000).toISOString(),
    source: 'NEARBY',
    pickupAddress: `Đón ${id}`,
    ...offer,
  });
const mine = (offer: Ride, ride: Partial<Ride> = {}): Ride => ({
  ...offer,
  status: 'ACCEPTED',
  driverId: ME,
  offerId: null,
  ...ride,
});

/** The server's side: the offers that are open now, and the rides as it would answer them. */
let server: ReturnType<typeof scriptServer>;
let open: DispatchOffer[];
let app: Awaited<ReturnType<typeof render>>;
const tell = (event: string, payload: unknown) => act(async () => void testSocket.emit(event, payload));
const know = (ride: Ride) => server.answer(`GET /rides/${ride.id}`, { data: ride });
const offer = async (next: DispatchOffer) => {
  open.push(next);
  know(next);
  await tell('ride:new', next);
  await later(0);
};
const end = async (ended: DispatchOffer, event: 'ride:taken' | 'ride:offerExpired', more: object = {}) => {
  open = open.filter((one) => one !== ended);
  await tell(event, { rideId: ended.id, offerId: ended.offerId, ...more });
  await later(0);
};

const shown = () => {
  const { name, params } = rootNavigationRef.getCurrentRoute() ?? {};
  const { rideId } = (params ?? {}) as { rideId?: string };
  return name === 'DriverRideRequest' ? rideId : name;
};
const openPage = async (rideId: string) => {
  await act(async () => rootNavigationRef.dispatch(StackActions.push('DriverRideRequest', { rideId })));
  await later(0);
};
const goTo = (name: 'DriverWallet') => act(async () => rootNavigationRef.navigate(name));
const said = () => testDevice.records('announcedTexts').map((text) => text.replace(/\s₫/, ' ₫'));
const notice = () => useRideNoticeStore.getState().notice?.message ?? null;
/** In its first half second a page takes no presses. */
const untilItTakesPresses = () => later(500);

beforeAll(() => void jest.useFakeTimers());
beforeEach(async () => {
  testDevice.reset();
  useRideNoticeStore.getState().reset();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  open = [];
  server = scriptServer({
    'GET /drivers/me/offers': () => ({ data: { offers: open } }),
    'GET /drivers/me': { data: { id: 'd', autoAcceptEnabled: false } },
    'GET /rides/': () => ({ data: [] }),
  });
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: ME } as never });
  await connectSocket('token');
  app = await render(<App />);
  await act(async () => useDriverStore.getState().subscribe());
  await later(0);
});
afterEach(async () => {
  await act(async () => useDriverStore.getState().reset());
  await later(1_000); // the next alert waits for the end of the last one
});

test('an offer opens over what the driver is doing, vibrates once, and lets them go back to it', async () => {
  await goTo('DriverWallet');
  const asked = jest.fn();
  showAlert('', 'Xoá tài khoản ngân hàng?', { buttons: [{ text: 'Không', style: 'cancel', onPress: asked }] });
  await offer(anOffer('a'));
  expect(shown()).toBe('a');
  expect([shownAlert(), asked.mock.calls.length]).toEqual([null, 1]);
  expect(screen.getByText('Còn 15 giây để nhận')).toBeTruthy();
  await later(3_000);
  expect(screen.getByText('Còn 12 giây để nhận')).toBeTruthy();
  expect(testDevice.records('vibrations')).toEqual([80]);
  expect(said()).toEqual(['Chuyến mới. Còn 15 giây để nhận. Khách trả: 52.000 ₫ · Tiền mặt. Điểm đón: Đón a']);

  server.answer('POST /rides/a/skip', { data: { skipped: true } });
  await press('Bỏ qua');
  expect(shown()).toBe('DriverWallet');
  await later(10_000);
  expect([shown(), notice()]).toEqual(['DriverWallet', null]); // the sync does not bring it back
});

test('when an offer opens, the notice says that the previous ride was cancelled, not this one', async () => {
  const last = mine(anOffer('last'));
  know(last);
  await act(async () => useDriverStore.getState().setActiveRide(last));
  await tell('ride:updated', { ...last, status: 'CANCELLED', cancelledBy: 'RIDER' });
  expect(notice()).toBe('Khách đã huỷ chuyến.');
  await offer(anOffer('a'));
  expect([shown(), notice()]).toEqual(['a', 'Chuyến trước đã bị huỷ.']);
});

test('an offer that replaces another takes no tap meant for that one, and the first one comes back after it', async () => {
  const [a, b] = [anOffer('a', 14), anOffer('b', 9)];
  await offer(a);
  await untilItTakesPresses();
  await offer(b);
  expect(shown()).toBe('a');
  await later(280);
  expect(shown()).toBe('b');
  expect(touch()).toBe(false);
  await act(() => useDriverStore.getState().syncOffers());
  await later(500);
  expect(shown()).toBe('b'); // both are still open

  server.answer('POST /rides/b/skip', { data: { skipped: true } });
  open = [a];
  await untilItTakesPresses();
  await press('Bỏ qua');
  expect(shown()).toBe('a');
  await later(1_000);
  expect(screen.getByText('Còn 12 giây để nhận')).toBeTruthy();
  expect(said().map((text) => text.split(': ').at(-1))).toEqual(['Đón a', 'Đón b', 'Đón a']);
});

test.each([
  ['runs out', () => later(15_000), 'Yêu cầu chuyến đã hết hạn.'],
  ['is taken by somebody else', (one: DispatchOffer) => end(one, 'ride:taken'), null],
  [
    'is withdrawn',
    (one: DispatchOffer) => end(one, 'ride:offerExpired', { reason: 'ADMIN_CANCELLED' }),
    'Chuyến đã được huỷ.',
  ],
  [
    'was taken while the phone was offline',
    (one: DispatchOffer) => tell('ride:updated', mine(one, { driverId: 'other' })),
    'Chuyến không còn hoạt động.',
  ],
])('an offer that %s leads home', async (_, happens, told) => {
  const one = anOffer('a');
  await offer(one);
  open = [];
  await happens(one);
  await later(100);
  expect([shown(), notice()]).toEqual(['DriverDashboard', told]);
});

test('an accepted ride is known to the app, even if its page was left and another offer came', async () => {
  const one = anOffer('a');
  await offer(one);
  await untilItTakesPresses();
  server.answer('POST /offers/offer-a/accept', { data: mine(one), afterMs: 2_000 });
  await press('Nhận chuyến');
  await offer(anOffer('b'));
  await later(500);
  expect(shown()).toBe('a');
  await press('Về trang chủ');
  expect(shown()).toBe('DriverDashboard');
  know(mine(one));
  await later(2_000);
  expect(useDriverStore.getState().activeRide?.id).toBe('a');
  expect(shown()).toBe('DriverDashboard'); // the home shows the ride
});

test('while an acceptance is being sent, its page does not speak of 0 seconds', async () => {
  const one = anOffer('a', 6);
  await offer(one);
  await untilItTakesPresses();
  server.answer('POST /offers/offer-a/accept', { data: mine(one), afterMs: 8_000 });
  await press('Nhận chuyến');
  await later(7_000);
  expect([shown(), screen.queryByText(/giây để nhận/)]).toEqual(['a', null]);
  await later(1_000);
  expect(screen.getByText('Đến đón khách')).toBeTruthy();
});

test("a lost answer to an acceptance is looked up, and the ride is the driver's after all", async () => {
  const one = anOffer('a');
  await offer(one);
  await untilItTakesPresses();
  server.answer('POST /offers/offer-a/accept', { status: 503 });
  server.answer('GET /rides/', { data: [mine(one)], afterMs: 12_000 });
  await press('Nhận chuyến');
  await later(100);
  expect(shownAlert()?.message).toBe('Chưa xác nhận được kết quả nhận chuyến. Vui lòng kiểm tra lại.');

  know(mine(one));
  await later(15_000); // longer than the offer would have lived
  expect([shownAlert(), notice(), shown()]).toEqual([null, null, 'a']);
});

test('the next offer opens while a lost answer is looked up on a bad connection, and the result still counts', async () => {
  const one = anOffer('a');
  await offer(one);
  await untilItTakesPresses();
  server.answer('POST /offers/offer-a/accept', { status: 503 });
  server.answer('GET /rides/', { data: [mine(one)], afterMs: 12_000 });
  await press('Nhận chuyến');
  know(mine(one));
  await offer(anOffer('b'));
  await later(1_000);
  expect(shown()).toBe('a');
  await later(4_000);
  expect([shown(), shownAlert()]).toEqual(['b', null]);
  await later(10_000);
  expect(useDriverStore.getState().activeRide?.id).toBe('a');
});

test('a refused acceptance says why, unless it came too late', async () => {
  await offer(anOffer('a'));
  await untilItTakesPresses();
  server.answer('POST /offers/offer-a/accept', { status: 403, data: { error: 'Ví của bạn không đủ số dư.' } });
  await press('Nhận chuyến');
  await later(0);
  expect(shownAlert()?.message).toBe('Ví của bạn không đủ số dư.');
  pressAlert('Đóng');
  server.answer('POST /offers/offer-a/accept', { status: 409, data: { code: 'RIDE_TAKEN' } });
  open = [];
  await later(1_000);
  await press('Nhận chuyến');
  await later(100);
  expect([shown(), shownAlert()]).toEqual(['DriverDashboard', null]);
});

test('a ride that another driver has, and then gives back, can be taken on the page that is open', async () => {
  const { driverId: _, ...again } = anOffer('a'); // the field may be missing in rides that nobody has
  know(mine(again, { driverId: 'other', activityStatus: 'TAKEN' }));
  await openPage('a');
  expect(screen.getByText('Đã có tài xế nhận')).toBeTruthy();
  await offer(again);
  expect(shown()).toBe('a');
  expect(screen.getByText('Còn 15 giây để nhận')).toBeTruthy();
  expect(screen.queryByText('Đã có tài xế nhận')).toBeNull();
  expect(screen.getByRole('button', { name: 'Nhận chuyến' })).toBeTruthy();
});

test('a ride that the service accepts for the driver goes on by itself', async () => {
  server.answer('GET /drivers/me', { data: { id: 'd', autoAcceptEnabled: true } });
  driverService.invalidateProfile();
  await driverService.getMe(); // as the home does
  const one = anOffer('a');
  await offer(one);
  expect(screen.queryByRole('button', { name: 'Bỏ qua' })).toBeNull();
  know(mine(one));
  await tell('ride:updated', mine(one));
  await later(0);
  expect(screen.getByText('Đến đón khách')).toBeTruthy();
});

test('an invitation opens by itself once, can be held, and be given back', async () => {
  const scheduledAt = new Date(Date.now() + 3 * 3_600_000).toISOString();
  const invitation = anOffer('a', 7_200, { status: 'RESERVED', source: 'OWNER', scheduledAt });
  await offer(invitation);
  await untilItTakesPresses();
  expect(screen.queryByText(/giây để nhận/)).toBeNull();
  expect(said()).toEqual([expect.stringMatching(/^Chuyến mới\. Đón lúc .*\. Khách trả/)]);
  await press('Về trang chủ');
  await act(() => useDriverStore.getState().syncOffers());
  await later(1_000);
  expect(shown()).toBe('DriverDashboard');

  await act(async () => rootNavigationRef.navigate('DriverRideRequest', { rideId: 'a' }));
  await untilItTakesPresses();
  expect(said()).toHaveLength(2);
  const held = mine(invitation, { status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  server.answer('POST /offers/offer-a/accept', { data: held });
  know(held);
  open = [];
  await press('Nhận lịch');
  await untilItTakesPresses();
  expect(screen.getByText('Lịch đã nhận')).toBeTruthy();
  expect(useDriverStore.getState().homeScheduledRides).toHaveLength(1);

  server.answer('GET /rides/a/cancellation-policy', { data: { applies: true } });
  server.answer('POST /rides/a/cancel', { data: { ...invitation, offerId: null, source: null } });
  await press('Huỷ chuyến');
  await later(0);
  expect(shownAlert()?.message).toBe('Bạn có thể bị phạt.\nBạn muốn huỷ lịch này?');
  await act(async () => pressAlert('Huỷ lịch'));
  await later(0);
  expect([shown(), useDriverStore.getState().homeScheduledRides.length]).toEqual(['DriverDashboard', 0]);
});

test('an invitation that another offer replaces comes back after it, and then does not open by itself again', async () => {
  const scheduledAt = new Date(Date.now() + 3 * 3_600_000).toISOString();
  await offer(anOffer('later', 7_200, { status: 'RESERVED', source: 'OWNER', scheduledAt }));
  await offer(anOffer('now'));
  await later(280);
  expect(shown()).toBe('now');
  server.answer('POST /rides/now/skip', { data: { skipped: true } });
  open = open.filter(({ id }) => id === 'later');
  await untilItTakesPresses();
  await press('Bỏ qua');
  await later(280);
  expect(shown()).toBe('later');
  await untilItTakesPresses();
  await press('Về trang chủ');
  await act(() => useDriverStore.getState().syncOffers());
  await later(1_000);
  expect(shown()).toBe('DriverDashboard');
});

test('a next ride is offered during a trip, over its page, and leads back to it', async () => {
  const trip = mine(anOffer('trip'), { status: 'ON_RIDE' });
  know(trip);
  await act(async () => useDriverStore.getState().setActiveRide(trip));
  await act(async () => rootNavigationRef.navigate('DriverRideRequest', { rideId: 'trip' }));
  const pages = () => rootNavigationRef.getRootState()?.routes.length;
  await untilItTakesPresses();
  await press('SOS gọi khẩn cấp');
  await offer(anOffer('next', 20, { source: 'RELAY' }));
  expect([shown(), pages()]).toEqual(['next', 3]);
  const canCallPolice = () => shownAlert()?.buttons.some(({ text }) => text === 'Gọi 113');
  expect(canCallPolice()).toBe(true);
  await act(async () => pressAlert('Đóng'));
  await untilItTakesPresses();
  await press('SOS gọi khẩn cấp');
  expect(canCallPolice()).toBe(true);
  await act(async () => pressAlert('Đóng'));
  server.answer('POST /rides/next/skip', { data: { skipped: true } });
  open = [];
  await press('Bỏ qua');
  await later(0);
  expect([shown(), pages()]).toEqual(['trip', 2]);

  const again = anOffer('next', 20, { source: 'RELAY', offerId: 'second' });
  await offer(again);
  await untilItTakesPresses();
  server.answer('POST /offers/second/accept', { data: mine(again) });
  know(mine(again));
  open = [];
  await press('Nhận chuyến nối');
  await later(0);
  expect(useDriverStore.getState().heldRelayRide?.id).toBe('next');
  // The page of the trip goes on guiding the driver.
  expect([shown(), pages(), notice()]).toEqual(['trip', 2, 'Đã giữ chuyến nối.']);

  await openPage('next');
  expect(screen.getByText('Đã giữ chuyến nối')).toBeTruthy();
  await storage.set('trip_audio_consent_v1', 'accepted');
  await press('Bật ghi âm chuyến đi'); // for the rider in the car
  await later(1_000);
  await press('Về chuyến đang thực hiện');
  await later(0);
  expect([shown(), pages()]).toEqual(['trip', 2]);
  expect(screen.getByText('REC 00:01')).toBeTruthy();
  const recorded = tripAudioHooks.stopTripAudio({ sosProtected: false, notifyWhenSaved: false });
  await later(100);
  await recorded;

  await tell('ride:updated', { ...trip, status: 'COMPLETED' });
  await later(100);
  expect([shown(), pages()]).toEqual(['next', 2]);
  expect(screen.getByRole('button', { name: 'Vuốt tới điểm đón' })).toBeTruthy();
});

test('a next ride that is accepted before the phone knows that the trip has begun leads back to the trip, too', async () => {
  const trip = mine(anOffer('trip'), { status: 'ARRIVED' });
  know(trip);
  await act(async () => useDriverStore.getState().setActiveRide(trip));
  await openPage('trip');
  const begun = mine(trip, { status: 'ON_RIDE' });
  server.answer('POST /rides/trip/start', { data: begun, afterMs: 4_000 });
  await swipe('Vuốt để chở khách');
  know(begun);
  const next = anOffer('next', 20, { source: 'RELAY' });
  await offer(next);
  await untilItTakesPresses();
  server.answer('POST /offers/offer-next/accept', { data: mine(next) });
  know(mine(next));
  open = [];
  await press('Nhận chuyến nối');
  await later(1_000);
  expect([shown(), notice()]).toEqual(['trip', 'Đã giữ chuyến nối.']);
});

test('a page that the driver has opened themselves stays when its ride becomes the next one', async () => {
  const scheduledAt = new Date(Date.now() + 3 * 3_600_000).toISOString();
  const trip = mine(anOffer('trip'), { status: 'ON_RIDE' });
  const reservation = mine(aRide({ id: 'later', scheduledAt }), { status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  for (const ride of [trip, reservation, mine(anOffer('next'))]) know(ride);
  await act(async () => useDriverStore.getState().setActiveRide(trip));
  await openPage('trip');

  await openPage('later');
  await tell('ride:updated', { ...reservation, scheduledPhase: 'OWNER_LOCKED' });
  await later(1_000);
  expect([shown(), useDriverStore.getState().heldRelayRide?.id]).toEqual(['later', 'later']);

  await act(async () => useDriverStore.getState().releaseCancelledRide('later'));
  await openPage('next'); // from a notification, before the store knows the ride
  await later(1_000);
  expect([shown(), useDriverStore.getState().heldRelayRide?.id]).toEqual(['next', 'next']);
});

test.each(['CANCELLED', 'COMPLETED'] as const)(
  'if the page of a next ride is open when the trip is %s elsewhere, that ride begins there',
  async (status) => {
    const trip = mine(anOffer('trip'), { status: 'ON_RIDE' });
    know(trip);
    await act(async () => useDriverStore.getState().setActiveRide(trip));
    await act(async () => rootNavigationRef.navigate('DriverRideRequest', { rideId: 'trip' }));
    const next = anOffer('next', 20, { source: 'RELAY' });
    await offer(next);
    await untilItTakesPresses();
    server.answer('POST /offers/offer-next/accept', { data: mine(next) });
    know(mine(next));
    open = [];
    await press('Nhận chuyến nối');
    await openPage('next');
    const canBeGuided = () => screen.queryByRole('button', { name: 'Dẫn đường trong zuvo' }) !== null;
    expect([screen.queryByText('Đã giữ chuyến nối') !== null, canBeGuided()]).toEqual([true, false]);

    know({ ...trip, status });
    await tell('ride:updated', { ...trip, status });
    await later(100);
    expect([shown(), screen.queryByText('Đến đón khách') !== null, canBeGuided()]).toEqual(['next', true, true]);
    await press('Về trang chủ');
    await later(500);
    expect(shown()).toBe('DriverDashboard');
  },
);

test('a reservation that was opened over the active ride leads back to that one', async () => {
  const scheduledAt = new Date(Date.now() + 3 * 3_600_000).toISOString();
  const trip = mine(anOffer('trip'), { status: 'ON_RIDE' });
  const held = mine(aRide({ id: 'later', scheduledAt }), { status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  for (const ride of [trip, held]) know(ride);
  await act(async () => useDriverStore.getState().setActiveRide(trip));
  for (const id of ['trip', 'later']) await openPage(id);
  await press('Về trang chủ');
  expect(shown()).toBe('trip');
});

test('a reservation that was cancelled without an event is left with a notice', async () => {
  const scheduledAt = new Date(Date.now() + 3 * 3_600_000).toISOString();
  const held = mine(aRide({ id: 'a', scheduledAt }), { status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  know({ ...held, status: 'CANCELLED', cancelledBy: 'RIDER' });
  await act(async () => useDriverStore.getState().keepReservation(held));
  await act(async () => rootNavigationRef.navigate('DriverRideRequest', { rideId: 'a' }));
  await later(100);
  expect([shown(), notice()]).toEqual(['DriverDashboard', 'Lịch đặt trước đã huỷ.']);
});

/** The driver has a rider on board, and looks at the offer of a ride for after that. */
async function offerNextRide() {
  const trip = mine(anOffer('trip'), { status: 'ON_RIDE' });
  know(trip);
  await act(async () => useDriverStore.getState().setActiveRide(trip));
  await openPage('trip');
  const next = anOffer('next', 20, { source: 'RELAY' });
  await offer(next);
  await untilItTakesPresses();
  return { trip, next };
}

test('if the answer to accepting a next ride is lost, the driver still comes back to the trip that guides them', async () => {
  const { trip, next } = await offerNextRide();
  server.answer('POST /offers/offer-next/accept', { status: 503 });
  server.answer('GET /rides/', { data: [trip, mine(next)], afterMs: 1_000 });
  await press('Nhận chuyến nối');
  know(mine(next));
  open = [];
  await later(2_000);
  expect([shown(), shownAlert(), notice()]).toEqual(['trip', null, 'Đã giữ chuyến nối.']);
});

test.each([
  ["it is the driver's, known before the offer lapses", 8_000, mine, 'Đã giữ chuyến nối.'],
  ["it is the driver's, known after the offer has lapsed", 30_000, mine, 'Đã giữ chuyến nối.'],
  ['another driver has it', 30_000, (next: Ride) => mine(next, { driverId: 'other' }), 'Yêu cầu chuyến đã hết hạn.'],
])('an unclear acceptance of a next ride is cleared up: %s', async (_, badLineMs, found, told) => {
  const { trip, next } = await offerNextRide();
  for (const call of ['POST /offers/offer-next/accept', 'GET /rides/', 'GET /rides/next']) {
    server.answer(call, { status: 503 });
  }
  await press('Nhận chuyến nối');
  await later(4_100);
  expect(shownAlert()?.message).toBe('Chưa xác nhận được kết quả nhận chuyến. Vui lòng kiểm tra lại.');
  await later(badLineMs);
  expect([shown(), notice()]).toEqual([badLineMs < 20_000 ? 'next' : 'trip', null]);

  know(found(next));
  open = [];
  server.answer('GET /rides/', { data: [trip, found(next)].filter(({ driverId }) => driverId === ME) });
  await later(6_000);
  expect([shown(), shownAlert(), notice()]).toEqual(['trip', null, told]);
  await later(30_000); // the last request for the ride may still be running
});

test('a next ride is offered on its own once the trip below it has ended', async () => {
  const trip = mine(anOffer('trip'), { status: 'ON_RIDE' });
  know(trip);
  await act(async () => useDriverStore.getState().setActiveRide(trip));
  await act(async () => rootNavigationRef.navigate('DriverRideRequest', { rideId: 'trip' }));
  await offer(anOffer('next', 20, { source: 'RELAY' }));
  await tell('ride:updated', { ...trip, status: 'CANCELLED' });
  await untilItTakesPresses();
  expect(shown()).toBe('next');
  expect(screen.getByRole('button', { name: 'Nhận chuyến' })).toBeTruthy();

  server.answer('POST /rides/next/skip', { data: { skipped: true } });
  open = [];
  await press('Bỏ qua');
  await later(500);
  expect(shown()).toBe('DriverDashboard');
});

test('a driver who carries a parcel is offered no ride until it is delivered', async () => {
  await app.rerender(<App hasParcel />);
  const missed = anOffer('a');
  await offer(missed);
  await later(1_000);
  expect(shown()).toBe('DriverDashboard');
  await end(missed, 'ride:taken');
  await app.rerender(<App />);
  await offer(anOffer('b'));
  expect([shown(), notice()]).toEqual(['b', null]);
});

test('offers that opened before the parcel was known close, and the driver is back where they were', async () => {
  await goTo('DriverWallet');
  await offer(anOffer('a'));
  await offer(anOffer('b'));
  expect(shown()).toBe('a');
  await app.rerender(<App hasParcel />);
  await later(1_000);
  expect([shown(), notice()]).toEqual(['DriverWallet', null]);
  await act(() => useDriverStore.getState().syncOffers());
  await later(1_000);
  expect(shown()).toBe('DriverWallet');
});

test('a parcel that becomes known late closes no ride that the driver has accepted or is accepting', async () => {
  const ride = anOffer('a');
  await offer(ride);
  await untilItTakesPresses();
  server.answer('POST /offers/offer-a/accept', async () => {
    await new Promise((resolve) => setTimeout(resolve, 2_000));
    return { data: mine(ride) };
  });
  await press('Nhận chuyến');
  await app.rerender(<App hasParcel />);
  await later(1_000);
  expect(shown()).toBe('a');
  know(mine(ride));
  open = [];
  await later(2_000);
  await app.rerender(<App />);
  await app.rerender(<App hasParcel />);
  await later(1_000);
  expect([shown(), useDriverStore.getState().activeRide?.id]).toEqual(['a', 'a']);
});

test('an offer that the driver has opened themselves stays when a parcel becomes known', async () => {
  const invitation = anOffer('a');
  know(invitation);
  await act(async () => {
    rootNavigationRef.navigate('DriverRideRequest', { rideId: 'a', offerId: 'offer-a' });
    useDriverStore.getState().ingestOffer(invitation);
    useDriverStore.getState().markOfferPresented('a');
  });
  await app.rerender(<App hasParcel />);
  await later(1_000);
  expect(shown()).toBe('a');
});
