import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { Keyboard } from 'react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { fillHooks, hooks } from '@/core/hooks';
import { acquirePopupSequence } from '@/core/popups/popupSequence';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { later } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { AUTH_PROFILE_KEY, TOKEN_KEY } from '@/core/session/sessionTypes';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { appInfo } from '@/platform/appInfo';
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';

const LOCKED = 'Tài khoản đã bị khóa. Vui lòng liên hệ hỗ trợ zuvo.';

/** The connection to the server. The test sends what the server would send. */
const mockSocket = {
  listeners: new Map<string, (payload?: unknown) => void>(),
  connected: true,
  io: { on: () => {} },
  on(event: string, listener: () => void): unknown {
    mockSocket.listeners.set(event, listener);
    return mockSocket;
  },
  off(event: string): unknown {
    mockSocket.listeners.delete(event);
    return mockSocket;
  },
  connect: jest.fn(),
  disconnect: jest.fn(),
};
jest.mock('socket.io-client', () => ({ io: () => mockSocket }));
/** The text on the only screen of these tests. Without a text, the screen fails to render. */
let mockText: string | undefined;
// The screens have tests of their own.
jest.mock('./navigation/stacks', () => {
  const { createElement } = jest.requireActual<typeof import('react')>('react');
  const { createNativeStackNavigator } = jest.requireActual<typeof import('@react-navigation/native-stack')>(
    '@react-navigation/native-stack',
  );
  const { Text } = jest.requireActual<typeof import('react-native')>('react-native');
  const { Navigator, Screen } = createNativeStackNavigator();
  const children = () => createElement(Text, null, mockText?.trim() ?? fail());
  const fail = () => {
    throw new TypeError('text is undefined');
  };
  const screen = createElement(Screen, { name: 'AnyScreen', children });
  return { stackOf: () => Object.assign(() => createElement(Navigator, null, screen), { preload: async () => {} }) };
});

async function openApp(role: 'rider' | 'driver', config: object | null = {}) {
  await secureStorage.set(TOKEN_KEY, 'token');
  await storage.set(AUTH_PROFILE_KEY, JSON.stringify({ id: 'an', role, phone: '0901234567', name: 'An' }));
  appInfo.settings.appVariant = role;
  appInfo.applicationId = `com.kivra.${role}`;
  scriptServer({
    'GET /platform/app-update-config': { data: config },
    'GET /drivers/me': { data: { id: 'an' } },
    'POST /auth/logout': {},
  });
  const { App } = await import('./App');
  fillHooks({ loadMapStyle: async () => {} }); // The map provider has tests of its own.
  useAuthStore.setState({ token: 'token', profile: { id: 'an', role, phone: '0901234567', name: 'An' }, role });
  await render(<App />);
  await later(1_000);
}

/** Reports the layout, as phones do. Once the first screen is drawn, start-up is complete and the socket connects. */
async function layOut(drawn: ReturnType<typeof screen.getByText>) {
  const layout = { x: 0, y: 0, width: 412, height: 915 };
  await act(async () => {
    for (let view = drawn.parent; view; view = view.parent) view.props.onLayout?.({ nativeEvent: { layout } });
  });
  for (let step = 0; step < 5; step += 1) await later(100); // Each step draws what the former one has loaded.
}

const unfilled = { ...hooks };
beforeEach(() => {
  mockText = 'Trang chủ';
  jest.useFakeTimers();
  testDevice.reset();
  mockSocket.disconnect.mockClear();
});
afterEach(() => {
  fillHooks(unfilled);
  jest.restoreAllMocks();
  jest.useRealTimers();
});

// This test must be the first: the splash is shown only once in the life of an app.
test('an app that fails completely offers "Thử lại", without the splash above it', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {}); // React logs the error there.
  mockText = undefined;
  await openApp('rider');
  expect(screen.getByRole('heading', { name: 'Chưa mở được trang này' })).toBeTruthy();
  expect(screen.queryByTestId('splash', { includeHiddenElements: true })).toBeNull();
  mockText = 'Trang chủ';
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Thử lại' })));
  expect(screen.getByText('Trang chủ')).toBeTruthy();
});

test('update card, alert, a sequence of popups and a locked account at once: each is shown in its turn', async () => {
  const closeKeyboard = jest.spyOn(Keyboard, 'dismiss');
  await openApp('rider', { riderEnabled: true, riderMinimumBuild: 42 });
  await layOut(screen.getByText('Đã có phiên bản mới')); // This completes the start-up.
  expect(closeKeyboard).toHaveBeenCalled(); // The keyboard would cover the card.

  const sequence = await acquirePopupSequence();
  void showQueuedAlert('Chuyến đã huỷ', 'Tài xế không đến được.');
  testDevice.set('storageWrites', 'fail'); // Even if the storage fails, a locked account is signed out.
  testDevice.set('secureStorageWrites', 'fail');
  await act(async () => mockSocket.listeners.get('account:locked')?.());
  await later(5_000);
  expect(shownAlert()).toBeNull();
  expect(useAuthStore.getState().token).toBeNull();
  expect(screen.queryByText('Đã có phiên bản mới')).toBeNull();

  sequence.release();
  await later(400);
  expect(shownAlert()).toMatchObject({ title: '', message: 'Tài xế không đến được.' });
  await act(async () => pressAlert('Đóng'));
  await later(400);
  expect(shownAlert()).toMatchObject({ message: LOCKED });
  await act(async () => pressAlert('Đóng'));
  await later(400);
  expect(shownAlert()).toBeNull();
});

test('if the server answers nothing about updates, everybody can use the app', async () => {
  await openApp('rider', null);
  await layOut(screen.getByText('Trang chủ'));
  expect(screen.queryByText(/^Đang kiểm tra phiên bản/)).toBeNull();
});

test.each([
  // away ms   in a call  set offline  socket closed
  [119_999, false, false, true],
  [120_000, false, true, true],
  [120_000, true, true, false],
])(
  'a driver away for %d ms, in a call: %s; set offline: %s, socket closed: %s',
  async (away, inCall, offline, closed) => {
    const called: string[] = [];
    fillHooks({
      isCallRunning: () => inCall,
      setDriverOffline: async () => called.push('offline'),
      syncOffers: async () => called.push('offers'),
    });
    await openApp('driver');
    await layOut(screen.getByText('Trang chủ'));
    await act(async () => testDevice.set('appState', 'background'));
    expect(mockSocket.disconnect.mock.calls.length > 0).toBe(closed);
    await later(away);
    await act(async () => testDevice.set('appState', 'active'));
    expect(called).toEqual(offline ? ['offline', 'offers'] : ['offers']);
  },
);

test("features are told of the session's beginning and end, and of each return to the app", async () => {
  const heard: string[] = [];
  const note = (event: string) => () => void heard.push(event);
  const noteLater = (event: string) => async () => void heard.push(event);
  fillHooks({
    bindCalls() {
      heard.push('calls may ring');
      return note('calls are released');
    },
    followInbox: note('inbox follows'),
    leaveInbox: note('inbox leaves'),
    registerPush: noteLater('push'),
    refreshRide: noteLater('ride'),
    endCalls: noteLater('call ends'),
    unregisterPush: noteLater('no push'),
    finishPushRemoval: noteLater('no push, if not yet'),
    clearInbox: note('inbox is cleared'),
  });
  const heardAfter = async (happening: () => unknown) => {
    heard.length = 0;
    await act(async () => void happening());
    await later(1_000);
    return heard.join(', ');
  };
  const leaveAndReturn = () => {
    testDevice.set('appState', 'background');
    testDevice.set('appState', 'active');
  };

  await openApp('rider');
  await layOut(screen.getByText('Trang chủ'));
  expect(heard.join(', ')).toBe('calls may ring, push, inbox follows');
  expect(await heardAfter(leaveAndReturn)).toBe('push, ride');
  expect(await heardAfter(() => mockSocket.listeners.get('session:replaced')?.())).toBe(
    'call ends, no push, inbox is cleared, calls are released, inbox leaves, inbox is cleared',
  );
  expect(await heardAfter(leaveAndReturn)).toBe('no push, if not yet');
  await act(async () => pressAlert('Đóng'));
});

test('a failed push registration is logged without the request and its token', async () => {
  const noted = jest.spyOn(console, 'warn').mockImplementation(() => {});
  const refusal = Object.assign(new Error('Request failed'), {
    code: 'ERR_BAD_REQUEST',
    config: { headers: { Authorization: 'Bearer secret' } },
    response: { status: 500, config: { headers: { Authorization: 'Bearer secret' } } },
  });
  fillHooks({ registerPush: () => Promise.reject(refusal) });
  const { registerPush } = await import('./startup/registerPush');
  await registerPush();
  expect(noted.mock.calls).toEqual([
    [
      '[push] Không đăng ký được thiết bị nhận thông báo',
      { message: 'Request failed', code: 'ERR_BAD_REQUEST', status: 500 },
    ],
  ]);
});
