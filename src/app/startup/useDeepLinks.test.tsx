/*
 * Tests how the deep link hook stores invites and vouchers and when it opens the booking. A fake
 * device sends the links, the auth store plays the session, and fake timers make the delays exact.
 * Most checks read the two pending codes back through `taken`, while the booking test watches the
 * calls of `navigate`.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { useEffect } from 'react';
import { scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { appInfo } from '@/platform/appInfo';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { PENDING_INVITE_KEY } from '@/wallet/invite/inviteCodes';
import { useDeepLinks } from './useDeepLinks';

/**
 * Calling it again with the same `id` but another token imitates a renewed session, and another
 * `id` imitates a different account.
 */
const signIn = (token = 'token', id = 'an') =>
  act(async () => useAuthStore.setState({ token, role: 'rider', profile: { id, role: 'rider', phone: '0901234567' } }));
const signOutByForce = () => act(async () => useAuthStore.setState({ token: null, profile: null }));
const open = (url: string) => act(async () => void testDevice.send('url', url));
/**
 * The pair has the order invite, voucher, which the expected values in the tests follow.
 */
const taken = async () => [await storage.get(PENDING_INVITE_KEY), useBookingStore.getState().pendingVoucherCode];

// The hook's `voucherAccount` is module state that is not reset here. Each voucher link that is
// taken sets it anew.
beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  appInfo.applicationId = 'com.kivra.rider';
  useAuthStore.setState({ token: null, profile: null, role: 'rider' });
  useBookingStore.getState().setPendingVoucherCode(null);
  scriptServer({});
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

// The codes are expected in upper case and without surrounding spaces: `tet%20` becomes `TET`.
test.each([
  ['kivra://invite/an123', ['AN123', null]],
  ['kivra://invite/driver/an123?voucher=tet', ['AN123', null]], // An invite counts before everything else in its link.
  ['kivra://home?voucher=tet%20', [null, 'TET']],
  ['kivra://oauth?code=secret', [null, null]], // The answer of a social sign-in contains no voucher.
  ['kivra://home', [null, null]],
])('the link %s brings this invite and voucher: %j', async (url, expected) => {
  await renderHook(useDeepLinks);
  await open(url);
  // An invite is stored only after a dynamic import and a storage write, so the link needs time
  // before the check.
  await later(100);
  expect(await taken()).toEqual(expected);
});

test('the driver app ignores vouchers', async () => {
  appInfo.applicationId = 'com.kivra.driver';
  await renderHook(useDeepLinks);
  await open('kivra-driver://home?voucher=tet');
  expect(await taken()).toEqual([null, null]);
});

test('a newer link replaces the one that opened the app', async () => {
  testDevice.set('initialUrl', 'kivra://home?voucher=old');
  // Effects run in their order in the component. The hook is therefore already listening when the
  // new link is sent, and the initial link, which comes through a promise, finds that a newer one
  // exists.
  await renderHook(() => {
    useDeepLinks();
    useEffect(() => void testDevice.send('url', 'kivra://home?voucher=new'), []);
  });
  await later(100);
  expect(await taken()).toEqual([null, 'NEW']);
});

test('a voucher link opened before the sign-in leads to the booking after it, once', async () => {
  jest.spyOn(rootNavigationRef, 'isReady').mockReturnValue(true);
  const riderStack = { routeNames: ['RiderBooking'], routes: [] } as unknown as ReturnType<
    typeof rootNavigationRef.getRootState
  >;
  jest.spyOn(rootNavigationRef, 'getRootState').mockReturnValue(riderStack);
  const navigate = jest.spyOn(rootNavigationRef, 'navigate').mockImplementation(() => {});
  await renderHook(useDeepLinks);
  await open('kivra://home?voucher=tet');
  // Longer than the booking delay of 350 ms, so this shows that no timer runs while nobody is
  // signed in.
  await later(1_000);
  expect(navigate).not.toHaveBeenCalled();
  await signIn();
  // 349 ms is just short of the delay, and the next millisecond completes it.
  await later(349);
  expect(navigate).not.toHaveBeenCalled();
  await later(1);
  const opened = [['RiderBooking', { voucher: 'TET', draftBooking: true }, expect.anything()]];
  expect(navigate.mock.calls).toEqual(opened);

  await signIn('renewed token'); // A changed phone number also renews the token.
  await later(1_000);
  expect(navigate.mock.calls).toEqual(opened);
});

test('a voucher that a rider has when their session ends is kept for them, and for nobody else', async () => {
  await renderHook(useDeepLinks);
  // The first round opens the link during the session, the second before it. In the second, the
  // voucher has no owner until the first account signs in and claims it.
  for (const isSignedIn of [true, false]) {
    if (isSignedIn) await signIn();
    await open('kivra://home?voucher=tet');
    if (!isSignedIn) await signIn();
    await signOutByForce();
    await signIn('new token');
    expect(await taken()).toEqual([null, 'TET']);
    await signOutByForce();
    await signIn('token of another', 'binh');
    expect(await taken()).toEqual([null, null]);
    await signOutByForce();
  }
});
