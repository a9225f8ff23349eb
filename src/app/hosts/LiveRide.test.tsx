/*
 * Runs `LiveRide` against a scripted server and fake timers to check how a booking that got no
 * clear answer is settled. The first press ends unsettled, with no ride in the store. The server's
 * script is then changed so that an open ride exists, and the second press has to bring that ride
 * into the store within one second.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, render } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { aPlace, aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';
import { LiveRide } from './LiveRide';

const store = () => useRideStore.getState();
/**
 * The async form lets promises settle between timers, and `act` lets React finish the updates they
 * cause.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('after each press without an answer, the app asks the server at once what became of the booking', async () => {
  // Its id is not that of a new booking, so finding `other` in the store proves that the ride came
  // from the server's list of open rides.
  const inTheWay = { data: aRide({ id: 'other', status: 'ARRIVED', driverId: 'driver-1' }) };
  const server = scriptServer({
    'POST /rides/': { status: 502, afterMs: 500 },
    'GET /rides/create-result': { status: 400 },
    'GET /rides/open': { data: null },
    'GET /rides/other': inTheWay,
  });
  await render(<LiveRide />);
  const trip = { vehicleType: 'BIKE', pickup: aPlace(), dropoff: aPlace() } as const;
  // The booking is deliberately not awaited: its answer hangs on a fake timer, which moves only
  // when `pass` is called.
  const press = () => act(async () => void store().bookRide(trip));
  await press();
  await pass(5_000);
  expect(store()).toMatchObject({ activeRide: null, bookingUnsettled: true });

  server.answer('GET /rides/open', inTheWay);
  // The first answer is for the press itself.
  server.answer('GET /rides/create-result', { status: 400 }, { status: 404 });
  await press();
  // A look-up that waited longer than this second would leave `activeRide` null and fail the test.
  await pass(1_000);
  expect(store().activeRide?.id).toBe('other');
});
