// Each press of the book button books one ride, even if requests and answers get lost.
import { serviceForPhones } from './testPhones.ts';

const service = serviceForPhones();

/** The keys of all bookings that the service has received since the last call of this function, in order. */
async function bookingKeys(): Promise<string[]> {
  const { body: requests } = await service.send('GET', '/__local/requests');
  await service.send('DELETE', '/__local/requests');
  return requests
    .filter(({ method, path }: { method: string; path: string }) => method === 'POST' && path === '/rides/')
    .map(({ headers }: { headers: Record<string, string> }) => headers['idempotency-key']);
}

/** Books and cancels through the store, as the booking screen does. */
async function riderWhoBooks() {
  const { book, rideService, useRideStore } = await service.phoneOf('rider', '0901234567');
  const cancel = () => useRideStore.getState().cancelActive('Khách huỷ', { confirmedSearching: true });
  return { book, cancel, rideService, store: useRideStore.getState };
}

test('1,000 bookings whose answer gets lost make 1,000 rides, and none is reported as failed', async () => {
  const { book, cancel, rideService, store } = await riderWhoBooks();
  await service.loseCalls('POST', '/rides/', 1_000, 'after');
  const rides = new Set<string | undefined>();
  for (let count = 0; count < 1_000; count++) {
    const ride = await book('Cổng sau');
    expect(store()).toMatchObject({
      activeRide: { id: ride?.id },
      booking: false,
      error: null,
      bookingErrorCode: null,
    });
    rides.add((await cancel())?.id);
  }
  expect(rides.size).toBe(1_000);
  expect(await rideService.openRide()).toBeNull(); // no booking has made a second ride
  expect(await bookingKeys()).toHaveLength(1_000);
}, 120_000);

test('1,000 bookings whose request or answer gets lost make one ride each when the rider presses again', async () => {
  const { book, cancel, rideService, store } = await riderWhoBooks();
  const rides = new Set<string | undefined>();
  const keys: string[] = [];
  for (let count = 0; count < 1_000; count++) {
    await service.loseCalls('POST', '/rides/', 1, 'before');
    expect(await book('Cổng sau')).toBeNull();
    expect(store()).toMatchObject({ activeRide: null, booking: false });
    await book(count % 2 === 0 ? 'Cổng sau' : 'Cổng trước');
    rides.add((await cancel())?.id);
    if (count % 100 === 99) keys.push(...(await bookingKeys()));
  }
  expect(rides.size).toBe(1_000);
  expect(await rideService.openRide()).toBeNull();
  expect(keys).toHaveLength(2_000);
  const again = keys.filter((key, index) => index % 2 === 1 && key === keys[index - 1]);
  expect([again.length, new Set(keys).size]).toEqual([500, 1_500]); // a changed booking has a key of its own
}, 120_000);
