import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { AppUpdateEntryProvider } from '@/core/config/AppUpdateEntryProvider';
import { fillHooks } from '@/core/hooks';
import { updateActionConnection } from '@/core/network/connectionMonitor';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { rememberPermissionIntroState } from '@/core/permissions/introductionState';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { appIs, later, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { setDriverOffline } from '../dispatch/absence';
import { useDriverStore } from '../dispatch/driverStore';
import { clearDriverOnlineRecovery } from '../dispatch/onlineRecovery';
import { DashboardScreen } from './DashboardScreen';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const GO = 'PATCH /drivers/me/online';
const RECORD = 'GET /drivers/me';

/** As in the app, the home is drawn only for a signed-in driver. */
const Home = () => {
  const account = useAuthStore(signedInAccount);
  return (
    account && (
      <AppUpdateEntryProvider account={account}>
        <DashboardScreen />
      </AppUpdateEntryProvider>
    )
  );
};

/** A server that remembers whether the driver is online, unless the script says otherwise. */
async function openHome(script: Parameters<typeof scriptServer>[0] = {}, driver: Partial<DriverProfile> = {}) {
  const record = { id: 'd1', eligibility: { canReceiveRides: true }, ...driver, isOnline: driver.isOnline === true };
  const server = scriptServer({
    [RECORD]: () => ({ data: { ...record } }),
    [GO]: ({ body }) => {
      record.isOnline = (body as typeof record).isOnline;
      return { data: { isOnline: record.isOnline, autoAcceptEnabled: false } };
    },
    'GET /drivers/me/offers': { data: { offers: [] } },
    'GET /rides/': { data: [] },
    'PATCH /drivers/me/location': { data: {} },
    ...script,
  });
  await openScreen('DriverDashboard', Home, { leadsTo: ['DriverRideRequest', 'DriverSelfieGate', 'DriverTopup'] });
  await later(2_000);
  await sendPosition();
  const bodies = () => server.requests.filter(({ call }) => call === GO).map(({ body }) => body);
  return { server, record, bodies };
}

const sendPosition = () => act(async () => testDevice.set('position', { latitude: 10.7725, longitude: 106.698 }));
const theSwitch = () => screen.getByRole('switch');
const shown = () => theSwitch().props['aria-label'] ?? theSwitch().props.accessibilityLabel;
const flip = async (ms = 1_000) => {
  await act(async () => fireEvent.press(theSwitch()));
  await later(ms);
};
const goTo = (name: 'DriverRideRequest') => act(async () => rootNavigationRef.navigate(name, { rideId: 'ride-1' }));
/** A changed phone number: the session goes on with another token, and the app connects again. */
const renewToken = () =>
  act(async () => {
    const { token, profile, refreshDriverSession } = useAuthStore.getState();
    if (!token || !profile) throw new Error('Nobody is signed in.');
    const session = { token: `${token}+`, profile: { ...profile, phone: '0912345678' } };
    await refreshDriverSession(session, token, new AbortController().signal);
    connectSocket(session.token);
    testSocket.emit('disconnect');
    testSocket.emit('connect');
  });
const refused = (code: string, error = 'Chưa được.'): ScriptedAnswer => ({ status: 409, data: { code, error } });

// Each test is later than the one before, so that what the app still remembers is old.
let startsAt = Date.parse('2027-01-01T08:00:00Z');

beforeEach(async () => {
  startsAt += 3_600_000;
  jest.useFakeTimers({ now: startsAt });
  testDevice.reset();
  testDevice.set('locationPermission', 'granted');
  clearAllMemoryReadCaches();
  useDriverStore.getState().reset();
  clearDriverOnlineRecovery();
  useAuthStore.setState({
    token: 'token',
    role: 'driver',
    profile: { id: 'd1', role: 'driver', phone: '0907654321', name: 'Hùng' },
  });
  testSocket.connected = true;
  connectSocket('token');
  await rememberPermissionIntroState('driver', 'seen');
});

/** Closes popups that would be in the way of the next test. */
afterEach(async () => {
  if (shownAlert()) await act(async () => pressAlert());
  await later(1_000);
});

test('a driver goes online with their position, and offline again', async () => {
  const { bodies } = await openHome();
  await flip();
  expect(shown()).toBe('Đang hoạt động');
  expect(useDriverStore.getState().subscribed).toBe(true);
  await flip();
  expect(shown()).toBe('Đã tắt');
  expect(useDriverStore.getState().subscribed).toBe(false);
  expect(bodies()).toEqual([
    { isOnline: true, lat: 10.7725, lng: 106.698, resumeAfterDisconnect: false },
    { isOnline: false },
  ]);
});

test('if an offer covers the home before the answer to going online, the answer still counts', async () => {
  const { server, record } = await openHome();
  server.answer(GO, () => {
    record.isOnline = true;
    return { afterMs: 3_000, data: { isOnline: true, autoAcceptEnabled: false } };
  });
  await flip(100);
  await goTo('DriverRideRequest');
  await later(5_000);
  expect(useDriverStore.getState().subscribed).toBe(true);
  expect(server.calls()).toContain('PATCH /drivers/me/location'); // the rider sees where the driver is
  server.answer(RECORD, 'silent');
  await returnToScreen();
  expect(shown()).toBe('Đang hoạt động');
});

test('a driver who leaves the home before the server was asked goes online when they come back', async () => {
  const { server, record, bodies } = await openHome(
    {},
    { eligibility: { canReceiveRides: false, code: 'WALLET_DEBT' } },
  );
  record.eligibility = { canReceiveRides: true }; // paid meanwhile
  server.answer(RECORD, { afterMs: 3_000, data: record });
  await flip(100);
  await goTo('DriverRideRequest');
  await later(20_000);
  expect(bodies()).toEqual([]);
  await returnToScreen();
  await later(10_000);
  expect(bodies()).toMatchObject([{ isOnline: true, resumeAfterDisconnect: true }]);
  expect(shown()).toBe('Đang hoạt động');
});

test('after the phone number was changed on another page, the driver still reports their position', async () => {
  const { server } = await openHome({}, { isOnline: true });
  await goTo('DriverRideRequest');
  await renewToken();
  await act(async () => useDriverStore.getState().setActiveRide(aRide({ status: 'ACCEPTED' })));
  await later(60_000);
  server.requests.length = 0;
  await act(async () => testDevice.set('position', { latitude: 10.7825, longitude: 106.698 }));
  await later(1_000);
  expect(server.calls()).toContain('PATCH /drivers/me/location');
});

test('a driver who changes their phone number while absent, or while going online, is online afterwards', async () => {
  const { server, record, bodies } = await openHome({}, { isOnline: true });
  record.isOnline = false; // after minutes in another app
  await goTo('DriverRideRequest');
  await renewToken();
  await returnToScreen();
  await later(10_000);
  expect(bodies()).toMatchObject([{ isOnline: true, resumeAfterDisconnect: true }]);
  expect(shown()).toBe('Đang hoạt động');

  await flip();
  server.answer(GO, () => {
    record.isOnline = true;
    return { afterMs: 4_000, data: { isOnline: true, autoAcceptEnabled: false } };
  });
  await flip(1_000);
  await renewToken();
  await later(10_000);
  expect(shown()).toBe('Đang hoạt động');
  expect(bodies()).toHaveLength(3);
});

test.each(['d1', 'd2'])(
  'after a sign-out, the app does not bring the former driver back online (next: %s)',
  async (id) => {
    const { server, record, bodies } = await openHome({ 'POST /auth/logout': {} }, { isOnline: true });
    await renewToken();
    fillHooks({ clearOnlineRecovery: clearDriverOnlineRecovery });
    Object.assign(record, { id, isOnline: false }); // signing out sets the driver offline
    await act(async () => {
      const signingOut = useAuthStore.getState().signOut({ force: true });
      await later(30_000);
      await signingOut;
    });
    server.requests.length = 0;
    await act(async () => testDevice.set('position', { latitude: 10.7825, longitude: 106.698 }));
    await later(60_000);
    expect(server.calls()).toEqual([]);

    const profile = { id, role: 'driver', phone: '0907654322', name: 'Dũng' } as const;
    await act(async () => useAuthStore.setState({ token: 'of the next', role: 'driver', profile }));
    connectSocket('of the next');
    await act(async () => testSocket.emit('connect'));
    await later(60_000);
    expect(server.calls()).toContain(RECORD);
    expect([shown(), bodies()]).toEqual(['Đã tắt', []]);
  },
);

test('a lost connection is no refusal: the app tries again until the driver switches off', async () => {
  const { server, bodies } = await openHome({ [GO]: 'lost' });
  await flip();
  expect(shown()).toBe('Đang kết nối…');
  expect(shownAlert()).toBeNull();

  await later(40_000);
  await sendPosition();
  await act(async () => testSocket.emit('connect'));
  await later(1_000);
  const tries = bodies().length;
  expect(tries).toBeGreaterThan(1);
  server.answer(GO, { data: { isOnline: false, autoAcceptEnabled: false } });
  await flip();
  expect(shown()).toBe('Đã tắt');
  await act(async () => testSocket.emit('connect'));
  await later(200_000);
  expect(bodies()).toHaveLength(tries + 1);
});

test('the switch shows a lost connection only if nothing reaches the server, and switches off once something does', async () => {
  const { bodies } = await openHome({}, { isOnline: true });
  await act(async () => {
    testSocket.connected = false;
    testSocket.emit('disconnect');
  });
  await later(30_000);
  expect(shown()).toBe('Đang hoạt động'); // offers are asked for
  await act(async () => void useNetworkNoticeStore.getState().markFailure());
  expect(shown()).toBe('Đang kết nối…');
  await act(async () => useNetworkNoticeStore.getState().recover());
  expect(shown()).toBe('Đang hoạt động');
  await act(async () => updateActionConnection('offline'));
  expect(shown()).toBe('Đang kết nối…');
  await flip();
  await act(async () => updateActionConnection('online'));
  await later(1_000);
  expect([shown(), bodies()]).toEqual(['Đã tắt', [{ isOnline: false }]]);
});

test.each([
  ['while they stay online', false, () => later(9_500)],
  ['when they go offline', false, () => flip()],
  ['when they go offline and the answer is lost', true, () => flip(5_000)],
])('a ride that the service gave the driver without a socket opens %s', async (_, isLost, wait) => {
  const { server, record } = await openHome({}, { isOnline: true });
  if (isLost)
    server.answer(GO, () => {
      record.isOnline = false;
      return 'lost';
    });
  await act(async () => {
    testSocket.connected = false;
    testSocket.emit('disconnect');
  });
  const ride = aRide({ id: 'ride-1', driverId: 'd1', status: 'ACCEPTED' });
  server.answer('GET /rides/', { data: [ride] });
  server.answer('GET /rides/ride-1', { data: ride });
  await wait();
  expect(rootNavigationRef.getCurrentRoute()?.name).toBe('DriverRideRequest');
});

test('a driver who cannot go offline is told so each time, and stays off once the server knows', async () => {
  const { server, record, bodies } = await openHome({ [GO]: 'lost' }, { isOnline: true });
  for (const _press of [1, 2]) {
    await flip(10_000);
    expect([shown(), shownAlert()?.message]).toEqual(['Đang hoạt động', expect.stringMatching(/^Chưa xác nhận được/)]);
    await act(async () => pressAlert('Đóng'));
    await later(1_000);
  }
  server.answer(GO, () => {
    record.isOnline = false;
    return 'lost'; // only the answer
  });
  await flip(200_000);
  expect([shown(), bodies()]).toEqual(['Đã tắt', Array(3).fill({ isOnline: false })]);
});

test('a driver who gives up going online is not shown as offline until the server is known to have heard of it', async () => {
  const { server, record } = await openHome();
  server.answer(GO, () => {
    record.isOnline = true;
    return 'lost'; // only the answer
  });
  server.answer(RECORD, 'lost');
  await flip(3_000);
  expect(shown()).toBe('Đang kết nối…');
  server.answer(GO, 'lost');
  await flip(10_000);
  expect([shown(), shownAlert()?.message]).toEqual(['Đang hoạt động', expect.stringMatching(/^Chưa xác nhận được/)]);
});

test('a driver who has opened another page is told that they are still online', async () => {
  await openHome({ [GO]: { status: 503, afterMs: 3_000 } }, { isOnline: true });
  await flip();
  await goTo('DriverRideRequest');
  await later(5_000);
  expect(shownAlert()?.message).toMatch(/^Chưa tắt được hoạt động\. /);
});

test('if the operator forbids the return online, the switch shows it, even if the record cannot be read', async () => {
  const { server } = await openHome({ [GO]: refused('DRIVER_FORCED_OFFLINE') }, { isOnline: true });
  server.answer(RECORD, { status: 503 });
  await act(async () => testSocket.emit('disconnect'));
  await act(async () => testSocket.emit('connect'));
  await sendPosition();
  await later(20_000);
  expect([shown(), shownAlert()]).toEqual(['Đã tắt', null]);
});

test('a driver who works with the location of the phone switched off is told so, once', async () => {
  await openHome({}, { isOnline: true });
  await act(async () => {
    testDevice.set('locationServices', false);
    testDevice.set('position', 'fail');
  });
  await later(32_000);
  expect(shownAlert()?.title).toBe('Bật dịch vụ vị trí');
  await act(async () => pressAlert('Để sau'));
  await later(60_000);
  expect(shownAlert()).toBeNull();
  expect(shown()).toBe('Đang hoạt động');
});

test.each([
  ['WALLET_DEBT', 'Cần nạp tiền vào ví', 'Nạp ví', 'DriverTopup'],
  ['VERIFICATION_SELFIE_REQUIRED', null, null, 'DriverSelfieGate'],
])('after a refusal for %s, the driver is led to the page that solves it', async (code, title, button, route) => {
  await openHome({ [GO]: refused(code) });
  await flip();
  if (title) expect(screen.getByText(title)).toBeTruthy();
  if (button) await act(async () => fireEvent.press(screen.getByRole('button', { name: button })));
  await later(1_000);
  expect(rootNavigationRef.getCurrentRoute()?.name).toBe(route);
});

test('an online driver whose wallet blocks rides is told so once, and can go offline', async () => {
  const debt = { canReceiveRides: false, code: 'WALLET_DEBT' };
  const { record, bodies } = await openHome({}, { eligibility: debt });
  const isTold = () => screen.queryByText('Cần nạp tiền vào ví') !== null;
  const change = async (fields: Partial<DriverProfile>) => {
    Object.assign(record, fields);
    await act(async () => testSocket.emit('driver:availabilityChanged'));
    await later(1_000);
  };
  expect([shown(), isTold()]).toEqual(['Đã tắt', false]); // they have not asked for rides
  await change({ isOnline: true });
  expect([shown(), isTold()]).toEqual(['Đang hoạt động', true]);
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Để sau' })));
  await change({});
  expect(isTold()).toBe(false);
  await flip();
  expect([shown(), isTold(), bodies()]).toEqual(['Đã tắt', false, [{ isOnline: false }]]);
  await flip();
  expect([shown(), isTold()]).toEqual(['Đã tắt', true]);
  await change({ eligibility: { canReceiveRides: true } });
  expect(isTold()).toBe(false);
});

test('a driver whom the operator set offline stays offline, and may go online again', async () => {
  const { record, bodies } = await openHome({}, { isOnline: true });
  expect(shown()).toBe('Đang hoạt động');
  Object.assign(record, { isOnline: false, adminForcedOfflineAt: '2027-01-01T08:00:00.000Z' });
  await act(async () => testSocket.emit('driver:availabilityChanged'));
  await later(1_000);
  expect(shown()).toBe('Đã tắt');
  await flip();
  expect(bodies()).toMatchObject([{ isOnline: true, seenAdminForcedOfflineAt: '2027-01-01T08:00:00.000Z' }]);
});

test('after a long absence, the home waits until the driver was set offline, and then returns online', async () => {
  const { server, bodies } = await openHome({}, { isOnline: true });
  await appIs('background');
  await act(async () => testSocket.emit('disconnect'));
  server.requests.length = 0;
  server.answer('GET /rides/', { afterMs: 4_000, data: [] });
  await act(async () => {
    void setDriverOffline();
    testDevice.set('appState', 'active');
    testSocket.emit('connect');
  });
  await later(3_000);
  expect(server.calls()).not.toContain(RECORD);
  await later(15_000);
  expect(bodies()).toMatchObject([{ isOnline: false }, { isOnline: true, resumeAfterDisconnect: true }]);
  expect(shown()).toBe('Đang hoạt động');
});

test.each([
  ['Để sau', 'denied', 'Đã tắt', 130_000],
  ['Mở Cài đặt', 'granted', 'Đang hoạt động', 130_000],
  ['Để sau', 'denied', 'Đã tắt', 10_000],
  ['Mở Cài đặt', 'granted', 'Đang hoạt động', 10_000],
] as const)(
  'a driver who returns without the location permission is asked for it, and "%s" ends the wait',
  async (answer, permission, end, awayMs) => {
    const { record } = await openHome({}, { isOnline: true });
    await appIs('background');
    testDevice.set('locationPermission', 'denied');
    record.isOnline = false; // after minutes in another app
    await later(awayMs);
    await appIs('active');
    await later(3_000);
    expect(shownAlert()?.message).toBe('Bật quyền vị trí trong Cài đặt để tiếp tục thao tác này.');

    await act(async () => pressAlert(answer));
    if (permission === 'granted') {
      await appIs('background');
      await later(10_000);
      testDevice.set('locationPermission', permission);
      await appIs('active');
      await sendPosition();
    }
    await later(10_000);
    expect([shown(), shownAlert()]).toEqual([end, null]);
    await later(200_000);
    expect([shown(), shownAlert()]).toEqual([end, null]);
  },
);

test('a record that could not be read at first is read again until the switch works', async () => {
  const isOnline = true;
  const { server } = await openHome({ [RECORD]: ['lost', { data: { id: 'd1' } }, { data: { id: 'd1', isOnline } }] });
  expect(theSwitch()).toBeDisabled();
  await later(20_000);
  expect(shown()).toBe('Đang hoạt động');
  const [first, second, third] = server.requests.filter(({ call }) => call === RECORD).map(({ at }) => at);
  expect([second - first, third - second]).toEqual([5_000, 10_000]);
});

test('if the record cannot be read after a change, it is read again until the switch is right', async () => {
  const { server, record } = await openHome({}, { isOnline: true });
  Object.assign(record, { isOnline: false, adminForcedOfflineAt: '2027-01-01T08:00:00.000Z' });
  server.answer(RECORD, { status: 503 }, { status: 503 }, () => ({ data: { ...record } }));
  await act(async () => testSocket.emit('driver:availabilityChanged'));
  await later(2_000);
  expect(shown()).toBe('Đang hoạt động');
  await later(15_000);
  expect(shown()).toBe('Đã tắt');
});

test('a record that does not say whether the driver is online does not move the switch', async () => {
  const { server, bodies } = await openHome({}, { isOnline: true });
  server.answer(RECORD, { data: { id: 'd1', eligibility: { canReceiveRides: true } } });
  await act(async () => testSocket.emit('driver:availabilityChanged'));
  await later(10_000);
  expect([shown(), bodies()]).toEqual(['Đang hoạt động', []]);
});

test('if the server wants another selfie right after one, the driver reads why and stays offline', async () => {
  const { bodies } = await openHome({ [GO]: refused('VERIFICATION_SELFIE_REQUIRED', 'Ảnh chưa khớp.') });
  await act(async () => rootNavigationRef.setParams({ enableSearchOnOpen: true }));
  await later(60_000);
  expect(rootNavigationRef.getCurrentRoute()?.name).toBe('DriverDashboard');
  expect([shownAlert()?.message, shown(), bodies().length]).toEqual(['Ảnh chưa khớp.', 'Đã tắt', 1]);

  await act(async () => pressAlert('Đóng'));
  await sendPosition();
  await flip();
  expect(rootNavigationRef.getCurrentRoute()?.name).toBe('DriverSelfieGate');
});

test('during a ride the switch works, even after a restart of the app', async () => {
  const ride = aRide({ id: 'ride-1', driverId: 'd1', status: 'ACCEPTED' });
  const { record } = await openHome({ 'GET /rides/': { data: [ride] }, 'GET /rides/ride-1': { data: ride } });
  await returnToScreen(); // from the ride, which has opened by itself
  await later(1_000);
  expect(theSwitch()).toBeEnabled();
  await flip();
  expect([shown(), record.isOnline]).toEqual(['Đang hoạt động', true]);
});

test('each press without a position is answered, even while reminders are paused', async () => {
  await openHome();
  testDevice.set('locationPermission', 'denied');
  for (const _press of [1, 2, 3]) {
    await flip();
    expect(shownAlert()?.message).toBe('Bật quyền vị trí trong Cài đặt để tiếp tục thao tác này.');
    await act(async () => pressAlert('Để sau'));
    await later(1_000);
    expect(shown()).toBe('Đã tắt');
  }
  testDevice.set('locationServices', false);
  await flip();
  expect(shownAlert()?.title).toBe('Bật dịch vụ vị trí');
  await act(async () => pressAlert('Mở Cài đặt'));
  expect(testDevice.records('openedUrls')).toEqual(['settings:location']);
});
