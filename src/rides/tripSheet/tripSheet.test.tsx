/*
 * Tests the payment row, the progress pill and the hook that takes up a requested cancellation.
 * The clock is faked and starts at the same moment in each test, so that times of arrival can be
 * compared as exact texts.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { render, renderHook, screen } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { later } from '@/core/screen/testScreen';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '../record/ride';
import { aPriceSummary, aRide } from '../record/testRides';
import { TripPaymentRow } from './TripPaymentRow';
import { TripRouteProgress } from './TripRouteProgress';
import { useTripCancellationRequest } from './useTripCancellationRequest';

beforeEach(() => {
  // Months count from 0, so this is 31 January, 08:00 in local time. The expected times therefore
  // hold in any time zone.
  jest.useFakeTimers({ now: new Date(2026, 0, 31, 8, 0) });
  testDevice.reset();
});

/**
 * Joins the strings of all nested nodes, since the distance sits in a `Text` of its own inside the
 * pill. No-break spaces become plain ones, so the expected texts can be typed normally.
 */
const textOf = (testId: string) => {
  const read = (node: unknown): string =>
    typeof node === 'string' ? node : ((node as { children?: unknown[] }).children ?? []).map(read).join('');
  return read(screen.getByTestId(testId)).replace(/\u00a0/g, ' ');
};

test.each<[string, Partial<Ride>, string]>([
  ['cash', { paymentMethod: 'CASH' }, 'Tiền mặt'],
  ['a wallet that covers it', { paymentMethod: 'REFERRAL_WALLET', priceSummary: wallet(52_000, 0) }, 'Ví thưởng'],
  ['an empty wallet', { paymentMethod: 'REFERRAL_WALLET', priceSummary: wallet(0, 52_000) }, 'Tiền mặt'],
  ['a wallet that is short', { paymentMethod: 'REFERRAL_WALLET', priceSummary: wallet(2, 3) }, 'Ví thưởng + tiền mặt'],
  ['a retired method', { paymentMethod: 'WALLET' }, 'MoMo'],
  ['an unknown method', { paymentMethod: null }, 'Tiền mặt'],
])('a ride paid with %s', async (_name, ride, label) => {
  await render(<TripPaymentRow ride={aRide(ride)} />);
  screen.getByText(label);
  // The same total is expected in each case, even where the wallet pays 2 and 3 are due in cash.
  screen.getByText(/^52\.000/);
});

/**
 * Has to be a function declaration: the table above calls it while the module loads, before this
 * line is reached.
 */
function wallet(walletPaidVnd: number, cashDueVnd: number) {
  return aPriceSummary({ walletPaidVnd, cashDueVnd });
}

// 17 hours after 08:00 is 01:00 on the next day. A distance of 0 still shows, a negative time
// leaves only the distance, and two unusable numbers render nothing.
test.each<[ComponentProps<typeof TripRouteProgress>, string | null]>([
  [{ role: 'rider', etaMin: 5, remainingDistanceKm: 2.5 }, 'Dự kiến đến lúc 08:05 ~ 2,5 km'],
  [{ role: 'rider', etaMin: 17 * 60, remainingDistanceKm: null }, 'Dự kiến đến lúc 01:00 ngày mai'],
  [{ role: 'driver', etaMin: 0.4, remainingDistanceKm: 0 }, 'Còn 1 phút ~ 0,0 km'],
  [{ role: 'driver', etaMin: -1, remainingDistanceKm: 3 }, '3,0 km'],
  [{ role: 'rider', etaMin: Number.NaN, remainingDistanceKm: -1 }, null],
])('progress %#', async (props, text) => {
  await render(<TripRouteProgress {...props} presentation="rider" />);
  if (text === null) expect(screen.toJSON()).toBeNull();
  else expect(textOf('trip-route-progress')).toBe(text);
});

test('the time of arrival moves on with the clock while the driver stands in a traffic jam', async () => {
  await render(<TripRouteProgress role="rider" etaMin={5} remainingDistanceKm={null} />);
  // `etaMin` stays 5 while the clock moves to 08:01, so the arrival becomes 08:06.
  await later(60_000);
  expect(textOf('trip-route-progress')).toBe('Dự kiến đến lúc 08:06');
});

test('a cancellation requested on the details starts once, and only for the ride on the screen', async () => {
  const onConsume = jest.fn();
  const onCancel = jest.fn();
  const request = { rideId: 'ride', focused: false, ready: true, allowed: true, onConsume, onCancel };
  const { rerender } = await renderHook(useTripCancellationRequest, {
    initialProps: { ...request, requestedRideId: 'ride' as string | undefined },
  });
  expect(onConsume).not.toHaveBeenCalled(); // the details are still open above this screen

  // Focus starts the cancellation. Losing and regaining `ready` runs the effect again, but the
  // hook remembers the ride it has handled, although the parameter was not cleared here.
  await rerender({ ...request, requestedRideId: 'ride', focused: true });
  await rerender({ ...request, requestedRideId: 'ride', focused: true, ready: false });
  await rerender({ ...request, requestedRideId: 'ride', focused: true });
  expect([onConsume, onCancel].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);

  // An undefined request makes the hook forget the handled ride, so that 'ride' can be taken up
  // again below.
  await rerender({ ...request, requestedRideId: undefined, focused: true });
  // A request for another ride is consumed without cancelling anything, and so is the one below
  // that is not allowed. That makes three consumed requests but still one cancellation.
  await rerender({ ...request, requestedRideId: 'another', focused: true });
  await rerender({ ...request, requestedRideId: undefined, focused: true });
  await rerender({ ...request, requestedRideId: 'ride', focused: true, allowed: false });
  expect([onConsume, onCancel].map(({ mock }) => mock.calls.length)).toEqual([3, 1]);
});
