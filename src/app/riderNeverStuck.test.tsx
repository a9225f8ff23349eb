// Random days on the real screens, over a line that loses and delays messages. The rider presses what they see.
// `RUNS=100` plays more days, `SEED=17 RUNS=1` only number 17.
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { CommonActions } from '@react-navigation/native';
import { act, screen } from '@testing-library/react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { connect, happens } from '@/core/api/poorLine';
import { randomNumbers } from '@/core/api/randomNumbers';
import { testSocket } from '@/core/api/testSocket';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { BookingScreen, RiderArrivalPaymentScreen } from '@/rider/screens';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { aPlace, aPriceSummary } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { NEXT, startServer } from '@/rides/store/randomServer';
import { useRideStore } from '@/rides/store/rideStore';
import { LiveRide } from './hosts/LiveRide';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const RUNS = Number(process.env.RUNS ?? 3);
const FIRST_SEED = Number(process.env.SEED ?? 1);
const DAY_SECONDS = 240;

const BOOK = /^(Đặt xe|Tìm lại)/;
const STOP = /^Huỷ tìm/;
const RETRY = /^Thử lại/;
const TRIP = { pickup: aPlace(), dropoff: aPlace({ lat: 10.81 }) };
const VEHICLE = { key: 'BIKE', label: 'Xe máy', category: 'bike', seats: 1, sortOrder: 1, isActive: true };
const PRICE = {
  vehicleType: 'BIKE',
  priceSummary: aPriceSummary(),
  distanceKm: 4,
  durationMin: 12,
  surgeMultiplier: 1,
};

const goTo = (name: string, params?: object) =>
  act(async () => rootNavigationRef.dispatch(CommonActions.navigate(name, params)));

/** Answers whether the rider has pressed the button that books. */
async function goOn(): Promise<boolean> {
  const place: string | undefined = rootNavigationRef.getCurrentRoute()?.name;
  const alert = shownAlert();
  const isOffered = (name: RegExp) => screen.queryByRole('button', { name, disabled: false }) !== null;
  if (alert) await act(async () => pressAlert(alert.buttons.at(-1)?.text));
  else if (place === 'RiderArrivalPayment') await goTo('RiderTabs');
  else if (place === 'RiderTabs') await goTo('RiderBooking', { draftBooking: true });
  else if (!useBookingStore.getState().dropoff) useBookingStore.setState(TRIP);
  else if (isOffered(RETRY)) await press(RETRY);
  else if (isOffered(STOP) && happens(0.1)) await press(STOP);
  else if (isOffered(BOOK)) {
    await press(BOOK);
    if (isOffered(BOOK)) await press(BOOK); // people tap twice
    return true;
  }
  return false;
}

async function playDay(seed: number) {
  const { upTo } = randomNumbers(seed);
  jest.spyOn(Math, 'random').mockImplementation(() => upTo(2 ** 32) / 2 ** 32);
  const me = `rider-${seed}`;
  setApiAuthToken(me);
  useAuthStore.setState({ token: me, role: 'rider', profile: { id: me, role: 'rider', phone: '0901234567' } as never });
  const line = { trouble: 0.15, isUp: true };
  const server = startServer(line, () => me);
  server.answer('GET /platform/service-offerings', () => ({ data: { items: [{ vehicle: VEHICLE }] } }));
  server.answer('POST /rides/estimate-multi', () => ({ data: { estimates: [PRICE] } }));
  connectSocket(me);
  await openScreen('RiderTabs', LiveRide, {
    opens: { RiderBooking: BookingScreen, RiderArrivalPayment: RiderArrivalPaymentScreen },
  });

  let presses = 0;
  for (let second = 1; second <= DAY_SECONDS; second += 1) {
    const ride = server.openRideOf(me);
    if (ride?.status === 'ACCEPTED' && happens(0.03)) server.change(ride, 'CANCELLED', 'DRIVER');
    else if (ride && happens(0.2)) server.change(ride, NEXT[ride.status] ?? ride.status);
    if (happens(line.isUp ? 0.03 : 0.2)) await act(async () => connect(line, !line.isUp));
    if (happens(0.6) && (await goOn())) presses += 1;
    await later(1_000);
  }
  line.trouble = 0;
  await act(async () => connect(line, true));
  await later(60_000);
  const { activeRide, booking, cancelling, bookingUnsettled } = useRideStore.getState();
  const shown = isOpenRideStatus(activeRide?.status) ? activeRide?.id : undefined;
  expect([shown, booking || cancelling || bookingUnsettled]).toEqual([server.openRideOf(me)?.id, false]);
  expect(server.rides.length).toBeGreaterThan(0);
  expect(server.rides.length).toBeLessThanOrEqual(presses);
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
});
afterEach(async () => {
  await act(async () => useRideStore.getState().clear());
  useBookingStore.setState(useBookingStore.getInitialState(), true);
  testSocket.removeAllListeners();
  testSocket.io.removeAllListeners();
  await later(60_000); // requests that are still running end before the next day
  jest.clearAllMocks(); // one of them is `performance.now`, and it keeps all of its calls
  jest.restoreAllMocks();
});

const seeds = Array.from({ length: RUNS }, (_, run) => FIRST_SEED + run);
test.each(seeds)('day %i: a press books at most one ride, and the app ends up as the server is', playDay, 60_000);
