/*
 * Tests the driver counts against a scripted server, with fake timers in place of real waiting.
 * The hook is steered through its options, the app state and the session, and the checks cover
 * both the counts it returns and the number of requests sent.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, later } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import { useNearbyDriverAvailability } from './useNearbyDriverAvailability';

const CALL = 'POST /rides/nearby-availability';
const options = {
  enabled: true,
  pickup: { lat: 10.7725, lng: 106.698 },
  vehicleTypes: ['BIKE', 'CAR_GAS_4'],
  preferredFuelType: null,
};
const count = (vehicleType: string, onlineDriverCount: unknown) => ({ vehicleType, onlineDriverCount });
const threeBikes = { data: { availability: [count('BIKE', 3)] } };

const choose = () => renderHook(useNearbyDriverAvailability, { initialProps: options });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ profile: { id: '7', role: 'rider', phone: '0901234567' } });
});
afterEach(() => {
  jest.useRealTimers();
});

test('counts are only shown for their pickup, and those that are not valid are left out', async () => {
  // Only the first entry survives: 2.5 is not whole, CAR_GAS_6 was not asked for, null has no
  // vehicle and -1 is negative.
  const availability = [count('BIKE', 3), count('CAR_GAS_4', 2.5), count('CAR_GAS_6', 1), null, count('CAR_GAS_4', -1)];
  const server = scriptServer({ [CALL]: [{ data: { availability } }, 'silent'] });
  const { result, rerender } = await choose();
  await later(250);
  expect(result.current).toEqual({ BIKE: 3 });

  await rerender({ ...options, pickup: { lat: 10.8, lng: 106.7 } });
  // The next request waits 250 ms, so this empty result comes from the changed pickup, not from an
  // answer.
  expect(result.current).toEqual({});
  await later(250);
  expect(server.requests).toHaveLength(2);
});

test('after three failures in a row, the app asks again only on the return to the app', async () => {
  const server = scriptServer({ [CALL]: [threeBikes, { data: {} }] });
  const { result } = await choose();
  // The second read starts between 30.25 and 33.25 s, so its failure has already removed the
  // counts at 34 s.
  await later(34_000);
  expect(result.current).toEqual({});
  await later(600_000);
  // One success and three failures. The pauses between the failures are 60 to 63 s and 120 to 123
  // s, well within these 600 s.
  expect(server.requests).toHaveLength(4);

  server.answer(CALL, threeBikes);
  await appIs('background');
  await appIs('active');
  await later(250);
  expect(result.current).toEqual({ BIKE: 3 });
});

test('after a quarter of an hour the counts disappear; a driver never sees any', async () => {
  const server = scriptServer({ [CALL]: threeBikes });
  const { result } = await choose();
  // The 30th read starts after at most 0.25 + 29 × 33 = 957.25 s, and its counts go 30 s later,
  // before the 1080 s are over.
  for (let minute = 0; minute < 18; minute++) await later(60_000);
  expect(server.requests).toHaveLength(30);
  expect(result.current).toEqual({});

  await act(() => useAuthStore.setState({ profile: { id: '8', role: 'driver', phone: '0907654321' } }));
  await choose();
  await later(60_000);
  expect(server.requests).toHaveLength(30);
});
