// One step of a driver is one step, whatever the network does.
import type { Ride } from '@/rides/record/ride';
import { AIRPORT, BEN_THANH, startServiceForPhones } from './testPhones.ts';

let service: Awaited<ReturnType<typeof startServiceForPhones>>;

beforeAll(async () => {
  service = await startServiceForPhones();
});
afterAll(() => service.stop());

test('500 rides whose every step loses its answer run, and are paid, as if none had', async () => {
  const rider = await service.phoneOf('rider', '0901234567');
  const { rideService, driverService, profile } = await service.phoneOf('driver', '0907654321');
  const driverId = profile()?.id ?? '';
  await service.send('PATCH', '/__local/accounts/driver/0907654321', { walletBalance: 100_000_000 });
  await driverService.setOnline(true, BEN_THANH);
  const at = ({ lat, lng }: typeof AIRPORT) => ({ lat, lng, accuracy: 8, sampledAt: Date.now() });
  const dropoff = { lat: AIRPORT.lat, lng: AIRPORT.lng, changeCount: 0 };

  let feesVnd = 0;
  for (let count = 0; count < 500; count++) {
    rider.useRideStore.getState().clear(); // the ride before is paid
    const ride = await rider.book('Cổng sau');
    const { customerPaysTotalVnd: total = 0, driverNetVnd } = ride?.priceSummary ?? {};
    const id = ride?.id ?? '';
    feesVnd += total - (driverNetVnd ?? 0);
    const [offer] = await driverService.fetchOpenOffers();

    /** The service carries the step out, and its answer is lost. */
    const step = async (path: string, send: () => Promise<Ride>) => {
      await service.loseCalls(path.endsWith('fees') ? 'PUT' : 'POST', path, 1, 'after');
      return (await send()).status;
    };
    const told = [
      await step('/offers/*/accept', () => rideService.acceptAndConfirm(id, offer.offerId, driverId, () => true)),
      await step('/rides/*/arrived', () => rideService.arrived(id, at(BEN_THANH))),
      await step('/rides/*/start', () => rideService.start(id, at(BEN_THANH))),
      await step('/rides/*/arrived-dropoff', () => rideService.arrivedDropoff(id, at(AIRPORT), false, dropoff)),
      await step('/rides/*/pass-through-fees', () =>
        rideService.updatePassThroughFees(id, [], false, true, true, total),
      ),
      await step('/rides/*/complete', () => rideService.complete(id, true, false, total)),
    ];
    expect(told).toEqual(['ACCEPTED', 'ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF', 'ARRIVED_DROPOFF', 'COMPLETED']);
  }
  const { body: state } = await service.send('GET', '/__local/state');
  expect(state.wallets.drivers[driverId].balance).toBe(100_000_000 - feesVnd);
}, 120_000);
