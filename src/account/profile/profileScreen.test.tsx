/*
 * Opens the profile tab with a profile already in the session and a scripted account answer, often
 * a slow one, and checks which of the two wins on screen and in the auth store. The cases turn on
 * order: what is shown before the answer, and what happens if the session or the phone number
 * changes while it is under way. The token, the caches and the store must therefore be set before
 * the tab opens.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, leaveScreen, openScreen, returnToScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import type { UserProfile } from '@/core/session/sessionTypes';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { ProfileScreen } from './ProfileScreen';

const ME = 'GET /me/';
const stored: UserProfile = { id: 'r1', role: 'rider', phone: '0901234567', name: 'An' };
/**
 * The stored profile has no referralTotal, so a balance on screen proves that an account has come
 * from the server.
 */
const account = (fields: object = {}) => ({ data: { ...stored, referralTotal: 100_000, ...fields } });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  useAuthStore.setState({ token: 'token', role: 'rider', profile: stored });
});
afterEach(async () => {
  if (shownAlert()) await act(async () => pressAlert());
  await later(1_000);
});

async function openTab(script: Parameters<typeof scriptServer>[0], params?: { openAvatar: boolean }) {
  scriptServer(script);
  await openScreen('RiderProfile' as never, ProfileScreen, { params: params as never, leadsTo: ['Other' as never] });
  await later(100);
}

test('the tab shows at once what the phone knows, then what the server says, and tells the session', async () => {
  // The answer takes 5 seconds and openTab waits 100 ms, so the first checks see the stored
  // profile alone.
  await openTab({ [ME]: { ...account({ name: 'An Nhiên' }), afterMs: 5_000 } });
  expect(screen.getByText('An')).toBeTruthy();
  expect(screen.getByText('Ví thưởng: Xem số dư')).toBeTruthy();
  await later(5_000);
  expect(screen.getByText('An Nhiên')).toBeTruthy();
  expect(screen.getByText('Ví thưởng: 100.000 đ')).toBeTruthy();
  expect(useAuthStore.getState().profile?.name).toBe('An Nhiên');
});

test('an answer for the former session changes nothing in the next one, also of the same account', async () => {
  setApiAuthToken('token');
  await openTab({ [ME]: { ...account({ name: 'Tên cũ', phone: '0901111111' }), afterMs: 5_000 } });
  // The session ends and a new one starts for the same rider while the answer is under way. The
  // rider's id cannot show that the answer is stale; only the change of session can.
  setApiAuthToken(null);
  clearAllMemoryReadCaches();
  setApiAuthToken('next token');
  await act(async () => useAuthStore.setState({ token: 'next token' }));
  await later(5_000);
  expect(useAuthStore.getState().profile).toEqual(stored);
  expect(shownAlert()).toBeNull();
});

test('an account that was read before its number changed does not bring the old number back', async () => {
  setApiAuthToken('token');
  // The first answer carries the old number and is still under way when the session is renewed;
  // the second has the new one. The balance checked at the end shows that the page did get an
  // account and did not merely drop the late answer.
  await openTab({ [ME]: [{ ...account(), afterMs: 5_000 }, account({ phone: '0912345678' })] });
  const renewed = { token: 'renewed', profile: { ...stored, phone: '0912345678' } };
  await act(() => useAuthStore.getState().refreshRiderSession(renewed, 'token', new AbortController().signal));
  await later(5_000);
  expect(useAuthStore.getState().profile?.phone).toBe('0912345678');
  expect(screen.getByText('Ví thưởng: 100.000 đ')).toBeTruthy();
});

test('a number that changes while the tab is open is shown', async () => {
  // The script knows only the old number, so the new one can come from the session alone.
  await openTab({ [ME]: account() });
  expect(screen.getByText('0901234567')).toBeTruthy();
  const renewed = { token: 'renewed', profile: { ...stored, phone: '0912345678' } };
  await act(() => useAuthStore.getState().refreshRiderSession(renewed, 'token', new AbortController().signal));
  expect(screen.getByText('0912345678')).toBeTruthy();
});

test('a return shows what has changed since, and says nothing of a failure', async () => {
  // The answers are for the opening, the first return and the second return, in that order. The
  // failed read at the end must leave 250.000 đ in place.
  await openTab({ [ME]: [account(), account({ referralTotal: 250_000 }), { status: 500 }] });
  for (const _ of ['changed', 'failed']) {
    await leaveScreen();
    await later(16_000);
    await returnToScreen();
    await later(100);
    expect(screen.getByText('Ví thưởng: 250.000 đ')).toBeTruthy();
    expect(shownAlert()).toBeNull();
  }
});

test('without a profile on the phone a failed first reading leaves an account card without name and number', async () => {
  useAuthStore.setState({ profile: null });
  await openTab({ [ME]: { status: 500, afterMs: 1_000 } });
  expect(screen.getByText('Đang tải…')).toBeTruthy();
  await later(2_000);
  expect(shownAlert()?.message).toMatch(/^Máy chủ đang bận/);
  // With nothing stored and nothing read, the card falls back to fixed words for the name and the
  // number.
  for (const text of ['Khách hàng', 'Chưa bổ sung SĐT']) expect(screen.getByText(text)).toBeTruthy();
});

test('a link to the avatar opens its dialog once', async () => {
  await openTab({ [ME]: account() }, { openAvatar: true });
  expect(screen.getByText('Cập nhật ảnh đại diện')).toBeTruthy();
  // The page turns the parameter off itself; if it stayed true, the request to open the dialog
  // would still stand at a later return.
  expect(shownParams()).toEqual({ openAvatar: false });
});
