import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { testDevice } from '@/platform/testDevice';
import { aDossier, aField } from '../fields/testDossier';
import { clearDriverOnboardingCache } from './dossierCache';
import { useDriverOnboarding } from './useDriverOnboarding';
import { useDriverPrivateProfile } from './useDriverPrivateProfile';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const DOSSIER = 'GET /drivers/me/onboarding';
const revision = (number: number, applicationId = 'application-1') =>
  aDossier([aField('fullName')], { revision: number, applicationId });
const announce = (number: unknown, applicationId: unknown = 'application-1') =>
  act(async () => void testSocket.emit('driver:onboardingUpdated', { applicationId, revision: number }));

let run = 0;
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearDriverOnboardingCache();
  testSocket.removeAllListeners();
  testSocket.io.removeAllListeners();
  run += 1;
  const profile = { id: `driver-${run}`, role: 'driver' } as UserProfile;
  useAuthStore.setState({ token: `token-${run}`, role: 'driver', profile });
  connectSocket(`token-${run}`);
});

async function openDossier(forceOnFocus?: boolean) {
  const { result } = await renderHook(() => useDriverOnboarding(true, forceOnFocus), { wrapper: OnScreen });
  await later(50);
  return result;
}

test('a dossier is shown, kept for the next look, and read again once a minute has passed', async () => {
  const server = scriptServer({
    [DOSSIER]: [
      { data: revision(1), afterMs: 200 },
      { data: revision(2), afterMs: 200 },
    ],
  });
  const dossier = await openDossier(false);
  expect(dossier.current).toMatchObject({ view: null, loading: true });
  await later(200);
  expect(dossier.current).toMatchObject({ view: { revision: 1 }, loading: false });

  await leaveScreen();
  await returnToScreen();
  await later(50);
  expect([server.calls().length, dossier.current.refreshing]).toEqual([1, false]);
  await leaveScreen();
  await later(60_000);
  await returnToScreen();
  await later(50);
  expect(dossier.current).toMatchObject({ view: { revision: 1 }, refreshing: true, loading: false });
  await later(200);
  expect(dossier.current).toMatchObject({ view: { revision: 2 }, refreshing: false });
});

test('a change on the server is read once, also when it was announced while another screen was in front', async () => {
  const server = scriptServer({ [DOSSIER]: [{ data: revision(8) }, { data: revision(10) }, { data: revision(11) }] });
  const dossier = await openDossier(false);
  for (const payload of [undefined, '', 0, 1.5, '9']) await announce(payload);
  await announce(20, 'application-2');
  expect(server.calls()).toHaveLength(1);
  for (const number of [10, 10, 9]) await announce(number);
  await later(50);
  expect([server.calls().length, dossier.current.view?.revision]).toEqual([2, 10]);

  await leaveScreen();
  await announce(11);
  expect(server.calls()).toHaveLength(2);
  await returnToScreen();
  await later(50);
  expect(dossier.current.view?.revision).toBe(11);
  await act(async () => void testSocket.emit('connect'));
  await later(50);
  expect(server.calls()).toHaveLength(4);
});

test.each([
  ['a change was announced', () => announce(2)],
  ['the connection came back', () => act(async () => void testSocket.emit('connect'))],
])('a kept dossier is read again if %s while no screen showed it', async (_, happen) => {
  const server = scriptServer({ [DOSSIER]: [{ data: revision(1) }, { data: revision(2) }] });
  const open = () => renderHook(() => useDriverOnboarding(true, false), { wrapper: OnScreen });
  for (const calls of [1, 1]) {
    const { unmount } = await open();
    await later(50);
    expect(server.calls()).toHaveLength(calls);
    await unmount();
  }
  await happen();
  const { result } = await open();
  await later(50);
  expect([server.calls().length, result.current.view?.revision]).toEqual([2, 2]);
});

test('an older answer changes nothing, and a failure leaves what is shown', async () => {
  scriptServer({
    [DOSSIER]: [{ data: revision(9) }, { data: revision(8) }, { status: 500 }, { data: { fields: 'none' } }],
  });
  const dossier = await openDossier();
  await act(async () => dossier.current.refresh());
  expect(dossier.current).toMatchObject({ view: { revision: 9 }, error: null });
  await act(async () => dossier.current.refresh());
  const busy = 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.';
  expect(dossier.current).toMatchObject({ view: { revision: 9 }, error: busy, refreshing: false });
  await act(async () => dossier.current.pullRefresh());
  expect(dossier.current).toMatchObject({ view: { revision: 9 }, error: 'Không tải được kết quả xác minh.' });
});

test('answers without a dossier that the server had in this run take it from no screen, also not from one opened since', async () => {
  const none = { status: 404 };
  const server = scriptServer({
    [DOSSIER]: [{ data: revision(9) }, { data: null }, { data: revision(9) }, none, none],
  });
  const dossier = await openDossier();
  await act(async () => dossier.current.refresh());
  expect(dossier.current).toMatchObject({ view: { revision: 9 }, error: null });
  expect(server.calls()).toHaveLength(3);
  const lost = { view: { revision: 9 }, error: 'Không tải được kết quả xác minh.' };
  await act(async () => dossier.current.refresh());
  expect(dossier.current).toMatchObject(lost);

  server.answer(DOSSIER, none, none);
  const next = await openDossier();
  expect(next.current).toMatchObject(lost);
});

test('the answer to a send ends a reading, and is there on the other screens', async () => {
  scriptServer({ [DOSSIER]: [{ data: revision(1) }, { data: revision(1), afterMs: 5_000 }] });
  const dossier = await openDossier();
  const { result: other } = await renderHook(() => useDriverOnboarding(true), { wrapper: OnScreen });
  await act(async () => {
    void dossier.current.refresh();
    dossier.current.replace(revision(12));
  });
  expect([dossier.current.view?.revision, dossier.current.refreshing]).toEqual([12, false]);
  expect(other.current.view?.revision).toBe(12);
  await later(5_000);
  expect(dossier.current.view?.revision).toBe(12);
});

test('a failed first reading is over, and the return from the camera tries again', async () => {
  scriptServer({ [DOSSIER]: [{ status: 500 }, { data: revision(1) }] });
  const dossier = await openDossier();
  expect(dossier.current).toMatchObject({ view: null, loading: false, error: expect.any(String) });
  await appIs('background');
  await appIs('active');
  await later(50);
  expect(dossier.current).toMatchObject({ view: { revision: 1 }, error: null });
});

test('a reading that failed in an outage too short for the socket is made up for once the line is back', async () => {
  const server = scriptServer({ [DOSSIER]: ['lost', { data: revision(1) }] });
  testDevice.set('online', false);
  const dossier = await openDossier();
  await later(60_000);
  expect(dossier.current).toMatchObject({ view: null, error: expect.any(String) });
  await act(async () => testDevice.set('online', true));
  await later(50);
  expect(dossier.current).toMatchObject({ view: { revision: 1 }, error: null });

  await act(async () => testDevice.set('online', true)); // another network
  await later(50);
  expect(server.calls()).toHaveLength(2);
});

test('storage that hangs holds up no dossier for long', async () => {
  testDevice.set('fileWrites', 'hang');
  scriptServer({ [DOSSIER]: { data: revision(1) } });
  const dossier = await openDossier();
  await later(4_000);
  expect(dossier.current.view?.revision).toBe(1);
});

test('record, private profile and open request fail each by itself', async () => {
  const items = [{ status: 'APPROVED' }, { status: 'PENDING', kind: 'PRIVATE_PROFILE', requestedFields: [] }];
  const server = scriptServer({
    'GET /drivers/me': { data: { id: `driver-${run}`, isOnline: false } },
    'GET /me/private-profile': { data: { bankName: 'ACB' } },
    'GET /drivers/me/profile-change-requests': { data: { items } },
  });
  const { result } = await renderHook(() => useDriverPrivateProfile(), { wrapper: OnScreen });
  await later(50);
  expect(result.current).toMatchObject({
    driver: { id: `driver-${run}` },
    privateProfile: { bankName: 'ACB' },
    pending: { status: 'PENDING' },
    loading: false,
  });

  server.answer('GET /me/private-profile', { status: 400 });
  server.answer('GET /drivers/me/profile-change-requests', { data: { items: [] } });
  await act(async () => result.current.refresh());
  expect(result.current).toMatchObject({
    privateProfile: { bankName: 'ACB' },
    pending: null,
    accountError: null,
    privateError: 'Không tải được thông tin cá nhân.',
  });

  server.answer('GET /me/private-profile', { status: 404, data: { code: 'KYC_PROFILE_NOT_FOUND' } });
  await act(async () => result.current.refresh());
  expect(result.current).toMatchObject({ privateProfile: {}, privateError: null }); // the first one may be entered
});
