import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { renderHook } from '@testing-library/react-native';
import { later } from '@/core/screen/testScreen';
import { type ProviderAnswer, scriptProvider } from '@/maps/places/scriptedProvider';
import { aPlace, aRide } from '@/rides/record/testRides';

let answer: ProviderAnswer = 'lost';
const { requests } = scriptProvider({ irection: () => answer });
const { useTripRoutePreview } = jest.requireActual<typeof import('./useTripRoutePreview')>('./useTripRoutePreview');

const found: ProviderAnswer = {
  body: {
    routes: [
      {
        overview_polyline: { points: '_p~iF~ps|U_ulLnnqC' },
        legs: [{ distance: { value: 900 }, duration: { value: 90 } }],
      },
    ],
  },
};
const points = { pickup: aPlace(), intermediateDestination: null, dropoff: aPlace({ lat: 10.8 }) };

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

test('a route that could not be read is requested again until it is found', async () => {
  const { result } = await renderHook(() => useTripRoutePreview(aRide({ status: 'ON_RIDE' }), points));
  await later(1_000);
  expect(result.current).toBeNull();
  answer = found;
  await later(15_000);
  expect(result.current?.coordinates).toHaveLength(2);
  const asked = requests.length;
  await later(120_000);
  expect(requests).toHaveLength(asked);
});
