/*
 * Runs the two driver hooks, one for the dossier and one for the private profile, against a
 * scripted server, a fake socket and a simulated device. The dossier tests follow one rule through
 * visits, events, failures and outages: what is shown gives way only to a dossier that is not
 * older, and a failed read adds an error beside it. The cache is shared by the open hooks, so an
 * answer to one can change another. Time is faked, so answers and waits advance only as a test
 * moves the clock.
 */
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

// Jest moves this call above the imports, so the factory has to load the fake socket itself.
// Events that a test emits on testSocket then arrive as if the server had sent them.
jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const DOSSIER = 'GET /drivers/me/onboarding';
/**
 * These dossiers differ only in their revision, so the cache can order them: a lower number counts
 * as older.
 */
const revision = (number: number) => aDossier([aField('fullName')], { revision: number });
const announce = (number: number) =>
  act(
    async () => void testSocket.emit('driver:onboardingUpdated', { applicationId: 'application-1', revision: number }),
  );

/**
 * Gives each test its own account and token, so that nothing kept by account passes from one test
 * to the next.
 */
let run = 0;
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearDriverOnboardingCache();
  // The fake socket is shared by the tests, so listeners left by the former one would still react.
  // They are removed before connectSocket, which may then add its own.
  testSocket.removeAllListeners();
  testSocket.io.removeAllListeners();
  run += 1;
  const profile = { id: `driver-${run}`, role: 'driver' } as UserProfile;
  useAuthStore.setState({ token: `token-${run}`, role: 'driver', profile });
  connectSocket(`token-${run}`);
});

async function openDossier() {
  const { result } = await renderHook(() => useDriverOnboarding(), { wrapper: OnScreen });
  // Long enough for an answer without a delay. One with afterMs: 200 is still on its way when this
  // returns.
  await later(50);
  return result;
}

test('the last known dossier is shown at once, and read again at each visit', async () => {
  scriptServer({ [DOSSIER]: [1, 2, 3].map((number) => ({ data: revision(number), afterMs: 200 })) });
  const dossier = await openDossier();
  expect(dossier.current).toMatchObject({ view: null, loading: true });
  await later(200);
  expect(dossier.current).toMatchObject({ view: { revision: 1 }, loading: false });

  await leaveScreen();
  await returnToScreen();
  // Returning starts a new read, but revision 1 stays visible meanwhile. So this counts as
  // refreshing and not as loading, which is for a screen with nothing to show.
  expect(dossier.current).toMatchObject({ view: { revision: 1 }, loading: false, refreshing: true });
  await later(200);
  expect(dossier.current).toMatchObject({ view: { revision: 2 }, refreshing: false });

  const next = await openDossier();
  expect(next.current).toMatchObject({ view: { revision: 2 }, loading: false, refreshing: true });
  await later(200);
  // The third answer was requested by the newly opened hook, and the first one shows it as well.
  expect([dossier.current.view?.revision, next.current.view?.revision]).toEqual([3, 3]);
});

test('a change on the server is shown, even if its event was lost or no screen was visible', async () => {
  const server = scriptServer({ [DOSSIER]: [8, 9, 10, 11].map((number) => ({ data: revision(number) })) });
  const dossier = await openDossier();
  await announce(9);
  await later(50);
  expect(dossier.current.view?.revision).toBe(9);

  await leaveScreen();
  await announce(10);
  // The two calls are the first read and the one after event 9. Event 10 came while the screen was
  // hidden and caused none, so the return has to fetch it.
  expect(server.calls()).toHaveLength(2);
  await returnToScreen();
  await later(50);
  expect(dossier.current.view?.revision).toBe(10);
  // No event announces revision 11. The reconnection alone causes a read, because events sent
  // while the socket was down are lost.
  await act(async () => void testSocket.emit('connect'));
  await later(50);
  expect(dossier.current.view?.revision).toBe(11);
});

test('an older answer changes nothing, and after a failure the shown dossier stays', async () => {
  scriptServer({
    [DOSSIER]: [{ data: revision(9) }, { data: revision(8) }, { status: 500 }, { data: { fields: 'none' } }],
  });
  const dossier = await openDossier();
  await act(async () => dossier.current.refresh());
  // Revision 8 is older than 9, so it is dropped without an error: the read itself succeeded.
  expect(dossier.current).toMatchObject({ view: { revision: 9 }, error: null });
  await act(async () => dossier.current.refresh());
  const busy = 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.';
  expect(dossier.current).toMatchObject({ view: { revision: 9 }, error: busy, refreshing: false });
  // This answer has status 200, but its fields are no list. It counts as a failed read with the
  // general message, and revision 9 stays.
  await act(async () => dossier.current.pullRefresh());
  expect(dossier.current).toMatchObject({ view: { revision: 9 }, error: 'Không tải được kết quả xác minh.' });
});

test('an answer without a dossier does not remove the known one, because a form may be open', async () => {
  scriptServer({ [DOSSIER]: [{ data: revision(9) }, { data: null }, { status: 404 }] });
  const dossier = await openDossier();
  await act(async () => dossier.current.refresh());
  const lost = { view: { revision: 9 }, error: 'Không tải được kết quả xác minh.' };
  expect(dossier.current).toMatchObject(lost);
  // The second hook gets the 404, and takes revision 9 from the cache. Both kinds of missing
  // dossier therefore end in the same state.
  const next = await openDossier();
  expect(next.current).toMatchObject(lost);
});

test('the answer to a send is shown on all screens, and not replaced by an older one', async () => {
  scriptServer({ [DOSSIER]: [{ data: revision(1) }, { data: revision(1), afterMs: 5_000 }] });
  const dossier = await openDossier();
  const { result: other } = await renderHook(() => useDriverOnboarding(), { wrapper: OnScreen });
  // The refresh starts before the replacement, so a read is under way when revision 12 is put in.
  // Its answer must not win by arriving last.
  await act(async () => {
    void dossier.current.refresh();
    dossier.current.replace(revision(12));
  });
  expect(dossier.current.view?.revision).toBe(12);
  expect(other.current.view?.revision).toBe(12);
  // The delayed answer with revision 1 is due by now, and loses to 12.
  await later(5_000);
  expect(dossier.current.view?.revision).toBe(12);
});

test('a failed first read ends the loading, and the return to the app reads again', async () => {
  scriptServer({ [DOSSIER]: [{ status: 500 }, { data: revision(1) }] });
  const dossier = await openDossier();
  // Loading has to end although there is no view, or the screen would wait forever instead of
  // showing the error.
  expect(dossier.current).toMatchObject({ view: null, loading: false, error: expect.any(String) });
  await appIs('background');
  await appIs('active');
  await later(50);
  expect(dossier.current).toMatchObject({ view: { revision: 1 }, error: null });
});

test('a read that failed in an outage is repeated once the phone is online, even if the socket stayed connected', async () => {
  const server = scriptServer({ [DOSSIER]: ['lost', { data: revision(1) }] });
  testDevice.set('online', false);
  const dossier = await openDossier();
  // Waits until the read has given up, so that going online has a failure to repeat.
  await later(60_000);
  expect(dossier.current).toMatchObject({ view: null, error: expect.any(String) });
  await act(async () => testDevice.set('online', true));
  await later(50);
  expect(dossier.current).toMatchObject({ view: { revision: 1 }, error: null });

  await act(async () => testDevice.set('online', true)); // another network
  await later(50);
  // The last read succeeded, so a further change of network repeats nothing: one lost call and one
  // answered call make two.
  expect(server.calls()).toHaveLength(2);
});

test('a dossier is shown even if the storage hangs', async () => {
  // The cache shows a dossier before it waits for the file, so a write that never ends must not
  // hold up the screen.
  testDevice.set('fileWrites', 'hang');
  scriptServer({ [DOSSIER]: { data: revision(1) } });
  const dossier = await openDossier();
  await later(4_000);
  expect(dossier.current.view?.revision).toBe(1);
});

test('driver record, private profile and open request fail independently', async () => {
  // The approved request comes first, so the hook has to look for the pending one and cannot just
  // take the first item.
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
  // The refused profile keeps its former value and sets only its own error. The empty list is a
  // valid answer, so it clears the open request.
  expect(result.current).toMatchObject({
    privateProfile: { bankName: 'ACB' },
    pending: null,
    accountError: null,
    privateError: 'Không tải được thông tin cá nhân.',
  });

  // Unlike the 400 above, this code says that no profile exists yet. The former value is replaced
  // by an empty profile, and the error disappears.
  server.answer('GET /me/private-profile', { status: 404, data: { code: 'KYC_PROFILE_NOT_FOUND' } });
  await act(async () => result.current.refresh());
  expect(result.current).toMatchObject({ privateProfile: {}, privateError: null }); // the driver may enter a first one
});
