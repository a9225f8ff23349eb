import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { appIs, later, openScreen, swipe } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import type { RideCancellationPolicy } from '@/rides/service/driverRideOperations';
import { RideRequestScreen } from '../screens';
import { nextPolicyReadMs } from './noShow';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const TO_PICKUP = 'Vuốt tới điểm đón';
const START = 'Vuốt để chở khách';
const TO_DESTINATION = 'Vuốt để đến nơi';
const UNCONFIRMED = 'Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.';
const POSITION_AGES = 30_000;
const DROPOFF = { lat: 10.8188, lng: 106.6519, changeCount: 0 };

/** The ride as the server has it. Null: it is no longer this driver's. */
let ride: Ride | null;
let server: ReturnType<typeof scriptServer>;

const change = (next: Partial<Ride>): ScriptedAnswer => {
  if (ride) ride = { ...ride, ...next };
  return { data: ride };
};
const refuse = (error: string, code?: string): ScriptedAnswer => ({ status: 409, data: { error, code } });
const at = '2026-01-31T02:00:00.000Z';

const STEPS: Record<string, (request: ReceivedRequest) => ScriptedAnswer> = {
  'POST /rides/r/arrived': ({ body }) =>
    (body as { pickupChangedAt: string | null }).pickupChangedAt === (ride?.pickupChangedAt ?? null)
      ? change({ status: 'ARRIVED', arrivedAt: at })
      : refuse('Khách vừa đổi điểm đón. Vui lòng kiểm tra lại.'),
  'POST /rides/r/start': () => change({ status: 'ON_RIDE', startedAt: at }),
  'POST /rides/r/arrived-intermediate-destination': () => change({ intermediateDestinationArrivedAt: at }),
  'POST /rides/r/arrived-dropoff': () => change({ status: 'ARRIVED_DROPOFF', arrivedDropoffAt: at }),
};

const tell = () => act(async () => void testSocket.emit('ride:updated', ride));
const sent = (call: string) => server.requests.filter((request) => request.call === call).map(({ body }) => body);
const shown = () => rootNavigationRef.getCurrentRoute()?.name;
const alerted = () => shownAlert()?.message ?? null;
const notice = () => useRideNoticeStore.getState().notice?.message ?? null;
const offers = (step: string) => screen.queryByRole('button', { name: step, disabled: false }) !== null;
const choose = async (answer?: string) => {
  await act(async () => pressAlert(answer));
  await later(500); // until the next alert may come
};
const open = async (record: Partial<Ride>) => {
  ride = aRide({ id: 'r', driverId: 'me', ...record });
  await openScreen('DriverRideRequest', RideRequestScreen, {
    params: { rideId: 'r' },
    leadsTo: ['DriverDashboard', 'DriverTripDetails'],
  });
  await later(20_000); // the phone finds out where it is
};
/** A cancellation that the details of the ride hand back to its page. */
const cancelFromDetails = async () => {
  await act(async () => rootNavigationRef.setParams({ cancelRideId: 'r' } as never));
  await later(0);
};

beforeEach(async () => {
  jest.useFakeTimers();
  testDevice.reset();
  useRideNoticeStore.getState().reset();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  server = scriptServer({
    'GET /rides/r': () => (ride ? { data: ride } : { status: 404 }),
    'GET /rides/': () => ({ data: ride ? [ride] : [] }),
    'GET /drivers/me': { data: { id: 'd' } },
    'GET /drivers/me/offers': { data: { offers: [] } },
    ...STEPS,
  });
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'me' } as never });
  await connectSocket('token');
});
afterEach(async () => {
  await later(500); // the pause after an alert
  await act(async () => useDriverStore.getState().reset());
  jest.useRealTimers();
});

test('the driver takes the ride from the pickup past its stop to the drop-off, one swipe for each', async () => {
  const stop = {
    intermediateDestinationAddress: 'Chợ',
    intermediateDestinationLat: 10.8,
    intermediateDestinationLng: 106.7,
  };
  await open({ status: 'ACCEPTED', ...stop });
  await swipe(TO_PICKUP);
  await swipe(START);
  await swipe(TO_DESTINATION);
  expect(sent('POST /rides/r/arrived-intermediate-destination')).toEqual([
    expect.objectContaining({ confirmFarAway: false, expectedDestination: { lat: 10.8, lng: 106.7 } }),
  ]);
  await swipe(TO_DESTINATION);
  expect(sent('POST /rides/r/arrived-dropoff')).toEqual([expect.objectContaining({ expectedDestination: DROPOFF })]);
  expect(useDriverStore.getState().activeRide?.status).toBe('ARRIVED_DROPOFF');
  expect(screen.getByRole('heading', { name: 'Đã tới điểm trả' })).toBeTruthy();
});

test.each([
  ['ACCEPTED', TO_PICKUP, 'POST /rides/r/arrived', 'ARRIVED'],
  ['ARRIVED', START, 'POST /rides/r/start', 'ON_RIDE'],
  ['ON_RIDE', TO_DESTINATION, 'POST /rides/r/arrived-dropoff', 'ARRIVED_DROPOFF'],
] as const)(
  '%s: if the answer to a step is lost, the ride is looked up, and the step can be repeated',
  async (status, step, call, next) => {
    await open({ status });
    server.answer(call, 'lost', STEPS[call]);
    await swipe(step);
    await later(100);
    expect([alerted(), ride?.status, offers(step)]).toEqual([UNCONFIRMED, status, true]);
    await choose('Đóng');

    server.answer(call, (request) => {
      STEPS[call](request);
      return 'lost';
    });
    await swipe(step);
    await later(100);
    expect([alerted(), useDriverStore.getState().activeRide?.status]).toEqual([null, next]);
  },
);

test('a step that was done without an answer shows once the ride can be read', async () => {
  await open({ status: 'ARRIVED' });
  server.answer('POST /rides/r/start', 'lost');
  server.answer('GET /rides/r', { status: 400 }, async () => {
    await new Promise((resolve) => setTimeout(resolve, 3_000));
    return { data: ride };
  });
  await swipe(START);
  await later(100);
  expect(alerted()).toBe(UNCONFIRMED);
  change({ status: 'ON_RIDE', startedAt: at });
  await later(3_000);
  expect([alerted(), offers(TO_DESTINATION)]).toEqual([null, true]);
});

test('the event of a step is enough for the next one, and a late failure of its request is not told', async () => {
  await open({ status: 'ARRIVED' });
  server.answer('POST /rides/r/start', 'silent');
  await swipe(START);
  expect(offers(START)).toBe(false);
  change({ status: 'ON_RIDE', startedAt: at });
  await tell();
  expect(offers(TO_DESTINATION)).toBe(true);

  server.answer('POST /rides/r/arrived-dropoff', 'silent');
  server.answer('GET /rides/r', 'lost');
  await swipe(TO_DESTINATION);
  await later(14_000); // the start has run into its time limit
  expect([alerted(), offers(TO_DESTINATION)]).toEqual([null, false]);
  await later(20_000);
  expect([alerted(), offers(TO_DESTINATION)]).toEqual([UNCONFIRMED, true]);
  await choose('Đóng');
});

test('a refusal is not told once the ride has gone on', async () => {
  await open({ status: 'ARRIVED' });
  server.answer('POST /rides/r/start', { status: 400, afterMs: 5_000 });
  await swipe(START);
  change({ status: 'ON_RIDE', startedAt: at });
  await tell();
  await later(6_000);
  expect([alerted(), offers(TO_DESTINATION)]).toEqual([null, true]);
});

test('if the pickup has moved and the event was lost, the driver is told, and the next swipe means the new one', async () => {
  await open({ status: 'ACCEPTED' });
  change({ pickupChangedAt: at, pickupLat: 10.78 });
  await swipe(TO_PICKUP);
  await later(100);
  expect(alerted()).toBe('Khách vừa đổi điểm đón. Vui lòng kiểm tra lại.');
  await choose('Đóng');
  await swipe(TO_PICKUP);
  expect(offers(START)).toBe(true);
});

test('a step is not sent for a ride that changes while the phone looks for its position', async () => {
  testDevice.set('position', 'hang');
  await open({ status: 'ON_RIDE' });
  await later(POSITION_AGES);
  await swipe(TO_DESTINATION);
  await swipe(TO_DESTINATION);
  change({ dropoffChangeCount: 1, dropoffLat: 10.9, dropoffAddress: 'Bến xe' });
  await tell();
  await later(60_000);
  expect([sent('POST /rides/r/arrived-dropoff'), alerted(), offers(TO_DESTINATION)]).toEqual([[], null, true]);
});

test('a phone without a position sends no arrival, and says so', async () => {
  testDevice.set('position', 'fail');
  await open({ status: 'ACCEPTED' });
  await later(POSITION_AGES);
  await swipe(TO_PICKUP);
  await later(60_000);
  expect(alerted()).toBe('Không lấy được vị trí. Vui lòng thử lại.');
  expect([sent('POST /rides/r/arrived'), offers(TO_PICKUP)]).toEqual([[], true]);
  await choose('Đóng');

  change({ status: 'ARRIVED', arrivedAt: at });
  await tell();
  await swipe(START);
  await later(60_000);
  expect(sent('POST /rides/r/start')).toEqual([{ pickupChangedAt: null }]); // a start needs no position
});

test('each swipe without the permission for the position says what is missing, also after "Để sau"', async () => {
  testDevice.set('locationPermission', 'denied');
  await open({ status: 'ACCEPTED' });
  await later(POSITION_AGES);
  for (const _ of ['asked', 'told', 'told again']) {
    await swipe(TO_PICKUP);
    await later(1_000);
    expect(alerted()).toBe('Bật quyền vị trí trong Cài đặt để tiếp tục thao tác này.');
    await choose('Để sau');
    expect(offers(TO_PICKUP)).toBe(true);
  }
  expect(sent('POST /rides/r/arrived')).toEqual([]);
});

test('from far away the driver decides, unless the ride has been cancelled', async () => {
  const far = refuse('Bạn đang cách điểm đón 1,2 km. Bạn vẫn muốn xác nhận đã tới?', 'CONFIRM_FAR_FROM_PICKUP');
  const question = 'Còn cách điểm đón 1,2 km.\nChỉ xác nhận khi đã đến đúng điểm.';
  const decideFrom = ({ body }: ReceivedRequest) =>
    (body as { confirmFarAway: boolean }).confirmFarAway ? change({ status: 'ARRIVED', arrivedAt: at }) : far;
  await open({ status: 'ACCEPTED' });
  server.answer('POST /rides/r/arrived', decideFrom);
  await swipe(TO_PICKUP);
  expect([alerted(), offers(TO_PICKUP)]).toEqual([question, true]);
  await choose('Xem lại');
  expect(sent('POST /rides/r/arrived')).toHaveLength(1);

  await swipe(TO_PICKUP);
  await choose('Vẫn xác nhận');
  expect(offers(START)).toBe(true);

  change({ status: 'ACCEPTED', arrivedAt: null });
  await tell();
  await swipe(TO_PICKUP);
  expect(alerted()).toBe(question);
  change({ status: 'CANCELLED' });
  await tell();
  await later(100);
  expect([alerted(), shown()]).toEqual([null, 'DriverDashboard']);
});

test('the position that the driver has confirmed counts as long as it is recent', async () => {
  const far = refuse('Bạn đang cách điểm đón 1,2 km. Bạn vẫn muốn xác nhận đã tới?', 'CONFIRM_FAR_FROM_PICKUP');
  const isConfirmed = ({ body }: ReceivedRequest) => (body as { confirmFarAway: boolean }).confirmFarAway;
  await open({ status: 'ACCEPTED' });
  server.answer('POST /rides/r/arrived', (request) =>
    isConfirmed(request) ? change({ status: 'ARRIVED', arrivedAt: at }) : far,
  );
  const swipeWithoutReception = async (waitMs: number) => {
    testDevice.set('position', { latitude: 10.7, longitude: 106.6 });
    await later(1_000);
    await swipe(TO_PICKUP);
    testDevice.set('position', 'fail');
    await later(waitMs);
    await choose('Vẫn xác nhận');
    await later(10_000);
  };
  await swipeWithoutReception(POSITION_AGES);
  expect(alerted()).toBe('Chưa xác nhận được vì điện thoại mất vị trí. Vui lòng ra chỗ thoáng rồi thử lại.');
  await choose('Đóng');

  await swipeWithoutReception(10_000);
  expect([alerted(), offers(START)]).toEqual([null, true]);
  const [asked, confirmed] = sent('POST /rides/r/arrived').slice(-2) as object[];
  expect(confirmed).toEqual({ ...asked, confirmFarAway: true });
});

test('a driver who asks to cancel can go on with the ride, and is told if the terms cannot be read', async () => {
  await open({ status: 'ACCEPTED' });
  server.answer('GET /rides/r/cancellation-policy', 'silent');
  await cancelFromDetails();
  await later(1_000);
  expect(screen.getByText('Đang kiểm tra điều kiện huỷ…')).toBeTruthy();
  expect(offers(TO_PICKUP)).toBe(true);
  await later(8_000);
  expect(alerted()).toBe('Không tải được chính sách huỷ. Vui lòng thử lại.');
  await choose('Đóng');

  server.answer('GET /rides/r/cancellation-policy', { data: { applies: true, canReportNoShow: true }, afterMs: 5_000 });
  await cancelFromDetails();
  await swipe(TO_PICKUP);
  expect(offers(START)).toBe(true);
  server.answer('GET /rides/r/cancellation-policy', { data: policy });
  await later(6_000);
  expect([alerted(), sent('POST /rides/r/cancel')]).toEqual([null, []]);
});

const QUESTION = 'Bạn muốn huỷ chuyến này?';
const UNREAD = 'Không tải được chính sách huỷ. Vui lòng thử lại.';
test.each([
  ['names none', { data: { applies: false, canReportNoShow: false } }, QUESTION],
  ['does not speak of it', { data: { canReportNoShow: false } }, `Bạn có thể bị phạt.\n${QUESTION}`],
  ['says nothing', { data: {} }, UNREAD],
  ['is a page', { data: '<html>' }, UNREAD],
])('no driver cancels without a warning of the penalty: the policy %s', async (_, answer, text) => {
  await open({ status: 'ACCEPTED' });
  server.answer('GET /rides/r/cancellation-policy', answer);
  await cancelFromDetails();
  expect(alerted()).toBe(text);
  await choose();
});

test.each([
  ['answered', () => change({ status: 'SEARCHING', driverId: null }), null],
  [
    'carried out without an answer',
    () => {
      ride = null; // the server shows it only to its own driver
      return 'lost' as const;
    },
    'Chuyến không còn hoạt động.',
  ],
])('a cancellation that is %s leads home', async (_, cancel, told) => {
  await open({ status: 'ACCEPTED' });
  server.answer('GET /rides/r/cancellation-policy', { data: { applies: true } });
  server.answer('POST /rides/r/cancel', cancel);
  await cancelFromDetails();
  expect(alerted()).toBe('Bạn có thể bị phạt.\nBạn muốn huỷ chuyến này?');
  await choose('Huỷ chuyến');
  await later(1_000);
  expect(sent('POST /rides/r/cancel')).toEqual([{ reason: 'Tài xế huỷ' }]);
  expect([shown(), notice(), alerted(), useDriverStore.getState().activeRide]).toEqual([
    'DriverDashboard',
    told,
    null,
    null,
  ]);
});

test.each([
  ['was cancelled', () => change({ status: 'CANCELLED' }), 'Chuyến đã bị huỷ.'],
  [
    'has gone to another driver',
    () => {
      ride = null;
    },
    'Chuyến không còn hoạt động.',
  ],
])('if a ride %s and the event was lost, its page closes once any part of the app knows', async (_, happens, told) => {
  await open({ status: 'ACCEPTED' });
  happens();
  await act(() => useDriverStore.getState().reconcileActiveRide());
  await later(100);
  expect([shown(), notice()]).toEqual(['DriverDashboard', told]);
});

const WAIT_MS = 1_200_000;
/** The server's terms. The wait may last longer than they say (`lateMs`). */
const policyOf =
  (arrivedAt: string, lateMs = 0) =>
  (): ScriptedAnswer => {
    const eligibleAt = Date.parse(arrivedAt) + WAIT_MS;
    return {
      data: {
        applies: true,
        canReportNoShow: Date.now() >= eligibleAt + lateMs,
        serverNow: new Date().toISOString(),
        noShowEligibleAt: new Date(eligibleAt).toISOString(),
      },
    };
  };

test('if the rider does not come, the driver is asked once, and may cancel free of charge', async () => {
  const arrivedAt = new Date().toISOString();
  server.answer('GET /rides/r/cancellation-policy', { status: 400 }, { data: {} }, policyOf(arrivedAt, 1_000));
  await open({ status: 'ARRIVED', arrivedAt });
  server.answer('POST /rides/r/cancel', () => change({ status: 'CANCELLED' }));
  const isAsked = () => screen.queryByText('Khách chưa đến?') !== null;
  await appIs('background');
  await appIs('active');
  await later(Date.parse(arrivedAt) + WAIT_MS - Date.now());
  expect(isAsked()).toBe(false);
  await later(4_000);
  expect(isAsked()).toBe(true);
  expect(sent('GET /rides/r/cancellation-policy').length).toBeLessThan(8);
  await later(15_000);
  expect(isAsked()).toBe(false);

  await appIs('background');
  await appIs('active');
  await later(1_000);
  expect(isAsked()).toBe(false);
  await cancelFromDetails();
  expect(isAsked()).toBe(true);
  await fireEvent.press(screen.getByRole('button', { name: 'Huỷ chuyến' }));
  await later(100);
  expect([sent('POST /rides/r/cancel'), shown()]).toEqual([[{ reason: 'NO_SHOW' }], 'DriverDashboard']);
});

test('the end of the wait makes a cancellation free of charge, even while the driver is warned of a penalty', async () => {
  const arrivedAt = new Date(Date.now() - WAIT_MS + 60_000).toISOString();
  server.answer('GET /rides/r/cancellation-policy', policyOf(arrivedAt));
  await open({ status: 'ARRIVED', arrivedAt });
  await cancelFromDetails();
  expect(alerted()).toBe('Bạn có thể bị phạt.\nBạn muốn huỷ chuyến này?');
  await later(45_000);
  expect([alerted(), screen.queryByText('Khách chưa đến?')]).toEqual([null, expect.anything()]);
});

const policy: RideCancellationPolicy = {
  applies: false,
  canReportNoShow: false,
  waitedSeconds: 0,
  noShowWaitSeconds: 1_200,
  waitingStartsAt: null,
  serverNow: '2026-01-31T02:00:00.000Z',
  noShowEligibleAt: null,
};
test.each([
  ['the wait ends in a minute', { ...policy, noShowEligibleAt: '2026-01-31T02:01:00.000Z' }, 0, 60_250],
  ['it should have ended', { ...policy, noShowEligibleAt: '2026-01-31T01:59:00.000Z' }, 3, 2_000],
  ['a short wait is not believed', { ...policy, noShowWaitSeconds: 60, waitedSeconds: 100 }, 0, 200_250],
  [
    'it begins with the time of the reservation',
    { ...policy, waitingStartsAt: '2026-01-31T02:05:00.000Z' },
    0,
    1_500_250,
  ],
  ['its end is weeks away', { ...policy, noShowEligibleAt: '2026-03-02T02:00:00.000Z' }, 0, 1_800_250],
  ['the read has failed often', null, 20, 30_000],
])('the wait is looked up again: %s', (_, answer, earlierReads, ms) => {
  expect(nextPolicyReadMs(answer, earlierReads)).toBe(ms);
});
