// Each step of a driver is carried out once, even if answers get lost.
import type { Ride } from '@/rides/record/ride';
import { AIRPORT, BEN_THANH, serviceForPhones } from './testPhones.ts';

const service = serviceForPhones();

const RIDES = 500;
/**
 * One entry for each call in the loop below, in the same order.
 */
const LOST_ANSWERS = [
  ['POST', '/offers/*/accept'],
  ['POST', '/rides/*/arrived'],
  ['POST', '/rides/*/start'],
  ['POST', '/rides/*/arrived-dropoff'],
  ['PUT', '/rides/*/pass-through-fees'],
  ['POST', '/rides/*/complete'],
] as const;

test('500 rides are driven and paid correctly, although the answer to every step gets lost', async () => {
  const rider = await service.phoneOf('rider', '0901234567');
  const { rideService, driverService, profile } = await service.phoneOf('driver', '0907654321');
  const driverId = profile()?.id ?? '';
  // The final check starts from this exact amount, and it leaves plenty for the fees of all 500
  // rides.
  await service.send('PATCH', '/__local/accounts/driver/0907654321', { walletBalance: 100_000_000 });
  await driverService.setOnline(true, BEN_THANH);
  const at = ({ lat, lng }: typeof AIRPORT) => ({ lat, lng, accuracy: 8, sampledAt: Date.now() });
  const dropoff = { lat: AIRPORT.lat, lng: AIRPORT.lng, changeCount: 0 };

  // With 'after', the service has carried out the step when its answer gets lost, so the app
  // cannot tell whether it has to repeat it. One lost answer per ride and step is planned.
  for (const [method, path] of LOST_ANSWERS) await service.loseCalls(method, path, RIDES, 'after');

  let feesVnd = 0;
  for (let count = 0; count < RIDES; count++) {
    rider.useRideStore.getState().clear(); // the last ride is paid
    const ride = await rider.book('Cổng sau');
    const { customerPaysTotalVnd: total = 0, driverNetVnd } = ride?.priceSummary ?? {};
    const id = ride?.id ?? '';
    // What the service keeps of the fare. With a total of 50,000 and 40,000 for the driver, 10,000
    // is added.
    feesVnd += total - (driverNetVnd ?? 0);
    const [offer] = await driverService.fetchOpenOffers();

    // Each `await` ends before the next entry begins, so the steps run one after the other.
    const told: Ride[] = [
      await rideService.acceptAndConfirm(id, offer.offerId, driverId, () => true),
      await rideService.arrived(id, at(BEN_THANH)),
      await rideService.start(id, at(BEN_THANH)),
      await rideService.arrivedDropoff(id, at(AIRPORT), { expectedDestination: dropoff }),
      await rideService.updatePassThroughFees(id, [], {
        publishPaymentSummary: true,
        allowPublishedFeeEdit: true,
        expectedTotalVnd: total,
      }),
      await rideService.complete(id, { cashCollected: true, bankTransferReceived: false, expectedTotalVnd: total }),
    ];
    // ARRIVED_DROPOFF comes twice, because publishing the total does not change the status.
    expect(told.map(({ status }) => status)).toEqual([
      'ACCEPTED',
      'ARRIVED',
      'ON_RIDE',
      'ARRIVED_DROPOFF',
      'ARRIVED_DROPOFF',
      'COMPLETED',
    ]);
  }
  const { body: state } = await service.send('GET', '/__local/state');
  // A ride completed twice would take its fee twice and make the balance too low.
  expect(state.wallets.drivers[driverId].balance).toBe(100_000_000 - feesVnd);
}, 120_000);
