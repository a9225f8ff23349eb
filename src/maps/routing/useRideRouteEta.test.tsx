/*
 * Renders the hook with a scripted provider and checks target, route and minutes for the ride
 * statuses, once with a lost answer and once with a real route. A second test holds an answer
 * back, to look at the moment between two routes. `answer` is shared: the provider reads it at
 * each request, so a test sets it before the render that will ask.
 */
import { renderHook, waitFor } from '@testing-library/react-native';
import type { RideStatus } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { type ProviderAnswer, scriptProvider } from '../places/scriptedProvider';

/**
 * One driver stands 0.0002 degrees of longitude east of the one before, about 22 m here.
 */
let drivers = 0;
/** Routes are cached for a while, so every driver gets another position. */
const aDriver = () => ({ lat: 10.79, lng: 106.69 + drivers++ / 5_000 });
const ride = aRide({ pickupLat: 10.7725, pickupLng: 106.698, dropoffLat: 10.8158, dropoffLng: 106.6641 });

let answer: ProviderAnswer | Promise<ProviderAnswer>;
scriptProvider({ irection: () => answer });
const { useRideRouteEta } = jest.requireActual<typeof import('./useRideRouteEta')>('./useRideRouteEta');

/**
 * 90 seconds, which the hook reports as 1.5 minutes.
 */
const route: ProviderAnswer = {
  body: {
    routes: [
      {
        overview_polyline: { points: '_p~iF~ps|U_ulLnnqC' },
        legs: [{ distance: { value: 900 }, duration: { value: 90 } }],
      },
    ],
  },
};

// ARRIVED has a route but no time. Without a real route, only ON_RIDE has a time: the estimate
// from the driver to the destination.
test.each<[RideStatus, string, number | null, number | null]>([
  // status        leads to    with a route   without
  ['SEARCHING', 'pickup', 1.5, null],
  ['ACCEPTED', 'pickup', 1.5, null],
  ['ARRIVED', 'pickup', null, null],
  ['ON_RIDE', 'dropoff', 1.5, 10],
  ['ARRIVED_DROPOFF', 'pickup', null, null],
  ['COMPLETED', 'pickup', null, null],
  ['CANCELLED', 'pickup', null, null],
])('a ride that is %s', async (status, target, withRoute, without) => {
  // Holds for the lost answer too, because a fallback preview is also a route.
  const hasRoute = ['SEARCHING', 'ACCEPTED', 'ARRIVED', 'ON_RIDE'].includes(status);
  for (const [planned, etaMin] of [
    ['lost', without],
    [route, withRoute],
  ] as const) {
    answer = planned;
    const driver = aDriver();
    const { result, unmount } = await renderHook(() => useRideRouteEta({ ...ride, status }, driver));
    await waitFor(() => expect(result.current.route !== null).toBe(hasRoute));
    expect(result.current).toMatchObject({ target, etaMin });
    await unmount();
  }
});

test('the route to the pickup is gone as soon as the trip begins', async () => {
  answer = route;
  // Created outside the callback, so that the rerender changes the status and not the position.
  const driver = aDriver();
  const { result, rerender } = await renderHook(
    ({ status }: { status: RideStatus }) => useRideRouteEta({ ...ride, status }, driver),
    { initialProps: { status: 'ACCEPTED' } },
  );
  await waitFor(() => expect(result.current.route).not.toBeNull());
  // Stays pending, so a route seen right after the rerender could only be the old one to the
  // pickup.
  const next = Promise.withResolvers<ProviderAnswer>();
  answer = next.promise;
  await rerender({ status: 'ON_RIDE' });
  expect(result.current.route).toBeNull();
  next.resolve(route);
  await waitFor(() => expect(result.current.route).not.toBeNull());
});
