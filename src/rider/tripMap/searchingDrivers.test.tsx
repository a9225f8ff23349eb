import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { renderHook } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, later } from '@/core/screen/testScreen';
import { testDevice } from '@/platform/testDevice';
import { useSearchingDriverMarkers } from './useSearchingDriverMarkers';

const CALL = 'GET /rides/r1/nearby-map';
const near = { lat: 10.7772, lng: 106.7 };
const found = { data: { markers: [near], scannedAt: '' } };

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(Math, 'random').mockReturnValue(0.5);
  testDevice.reset();
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('the drivers nearby are read again, less often after failures, and stay on the map', async () => {
  const server = scriptServer({ [CALL]: [found, 'lost', found, 'lost', 'lost', 'lost', 'lost'] });
  const { result, rerender } = await renderHook(useSearchingDriverMarkers, {
    initialProps: { rideId: 'r1', enabled: true },
  });
  await later(400_000);
  const times = server.requests.map(({ at }) => Math.round((at - server.requests[0].at) / 1_000));
  expect(times.slice(0, 8)).toEqual([0, 16, 27, 43, 54, 115, 236, 357]);
  expect(result.current).toEqual([near]);

  await rerender({ rideId: 'r1', enabled: false });
  expect(result.current).toEqual([]);
});

test('a read that is interrupted by another app is no failure, and is repeated on the return', async () => {
  const server = scriptServer({ [CALL]: [found, 'silent', found] });
  await renderHook(() => useSearchingDriverMarkers({ rideId: 'r1', enabled: true }));
  await later(17_000);
  await appIs('background');
  await later(60_000);
  expect(server.requests).toHaveLength(2);
  await appIs('active');
  await later(0);
  expect(server.requests).toHaveLength(3);

  await appIs('background');
  await later(5_000);
  await appIs('active');
  await later(10_000);
  expect(server.requests).toHaveLength(3); // the next one is not due yet
  await later(1_000);
  expect(server.requests).toHaveLength(4);
});
