// The apps' own ride requests against this service: each must understand the other.
import type { RideCreateRequest } from '@/rides/record/bookingTypes';
import { AIRPORT, BEN_THANH, serviceForPhones } from './testPhones.ts';

const MUSEUM = { lat: 10.7797, lng: 106.6922, address: 'Bảo tàng Chứng tích Chiến tranh' };

/**
 * Shared by both tests. They sign in drivers with different numbers, so the second can expect its
 * driver to be offline after the first has put one online.
 */
const service = serviceForPhones();

/**
 * A measured position as the phone would send it, stamped at the moment of the call.
 */
const fix = ({ lat, lng }: typeof AIRPORT) => ({ lat, lng, accuracy: 6, heading: null, sampledAt: Date.now() });

test('a car ride through both apps: booked, moved, paid by transfer, rated', async () => {
  const rider = await service.phoneOf('rider', '0901234567');
  const driver = await service.phoneOf('driver', '0907654322');
  // The driver goes online at the pickup before the ride is booked, so that the search has someone
  // to offer it to.
  await driver.driverService.setOnline(true, { lat: BEN_THANH.lat, lng: BEN_THANH.lng });

  const vehicles = (await rider.getActiveVehicleCatalog()).map((vehicle) => vehicle.key);
  const trip = { pickup: BEN_THANH, dropoff: MUSEUM };
  // Asks for prices over the same trip and vehicles the app lists. The booking below must repeat
  // the total from here exactly, or the service refuses it as a changed fare.
  const { estimates } = await rider.rideService.estimateMulti({ ...trip, vehicleTypes: vehicles });
  const estimate = estimates.find((one) => one.vehicleType === 'CAR_GAS_4');
  // The count and the list have to come together for a car, even when the list is empty. The flow
  // version is accepted only because payment is by bank transfer.
  const booking: RideCreateRequest = {
    ...trip,
    vehicleType: 'CAR_GAS_4',
    paymentMethod: 'BANK_TRANSFER',
    bankTransferFlowVersion: 1,
    passengerCount: 1,
    passengerList: [],
    shareLiveLocation: true,
    expectedTotalVnd: estimate?.priceSummary.customerPaysTotalVnd,
  };
  const ride = await rider.rideService.createRide(booking, '8c0b3f0e-4a39-4c43-9d39-0f6c7fd6b001');

  // Read straight after the booking, so the offer must be open by the time createRide has
  // answered.
  const [offer] = await driver.driverService.fetchOpenOffers();
  const accepted = await driver.rideService.acceptAndConfirm(
    ride.id,
    offer.offerId,
    driver.profile()?.id ?? '',
    () => true,
  );
  expect(accepted.status).toBe('ACCEPTED');
  await driver.driverService.updateLocation(BEN_THANH.lat, BEN_THANH.lng, { shareWithRider: true, rideId: ride.id });
  // A full round of the rider's location: the driver asks, the rider's phone sends it, and the
  // driver's app reads it back.
  await driver.rideService.requestRiderLocation(ride.id);
  expect(await rider.rideService.patchRiderLocation(ride.id, fix(BEN_THANH))).toEqual({ shared: true });
  expect((await driver.rideService.riderLocationState(ride.id)).location).toMatchObject({ lat: BEN_THANH.lat });

  await driver.rideService.arrived(ride.id, fix(BEN_THANH));
  // The driver has only just arrived, so the waiting time is not over yet.
  expect((await driver.rideService.cancellationPolicy(ride.id)).canReportNoShow).toBe(false);
  await driver.rideService.start(ride.id, fix(BEN_THANH));
  expect(await rider.rideService.dropoffChangePolicy(ride.id)).toEqual({ allowed: true });
  // The trip is running, so the drop-off can still move but the pickup could not. The token from
  // the preview must go with the change, for the same place.
  const { quoteToken } = await rider.rideService.previewLocationChange(ride.id, 'dropoff', AIRPORT);
  const changed = await rider.rideService.changeDropoff(ride.id, AIRPORT, quoteToken);
  // Taken from the service's answer and not from AIRPORT, so the arrival below confirms the
  // destination and change count that the service itself reported.
  const destination = {
    lat: changed.dropoffLat,
    lng: changed.dropoffLng,
    changeCount: changed.dropoffChangeCount ?? 0,
  };
  await driver.rideService.arrivedDropoff(ride.id, fix(AIRPORT), { expectedDestination: destination });

  const [fee] = (await driver.rideService.passThroughFeeOptions(ride.id)) ?? [];
  // The preview gives the lines and the total that are published next. Publishing states that
  // total again, so the two steps have to agree on the price including the 12,000 fee.
  const preview = await driver.rideService.previewPassThroughFees(ride.id, [{ id: fee.id, amountVnd: 12_000 }]);
  const total = preview.priceSummary.customerPaysTotalVnd;
  const published = await driver.rideService.updatePassThroughFees(ride.id, preview.lines, {
    publishBankTransferTotal: true,
    publishPaymentSummary: true,
    expectedTotalVnd: total,
  });
  expect(published.priceSummary?.customerPaysTotalVnd).toBe(total);
  // The transfer details are asked for after the total has been published, when the amount to pay
  // is settled.
  expect(await rider.rideService.bankTransferDetails(ride.id)).toMatchObject({ qrAvailable: true });
  // The driver confirms the transfer and no cash, with the same total that was published.
  const payment = { cashCollected: false, bankTransferReceived: true, expectedTotalVnd: total };
  expect((await driver.rideService.complete(ride.id, payment)).status).toBe('COMPLETED');

  await rider.rideService.rateDriver(ride.id, { liked: false, comment: 'Xe có mùi', tags: ['Xe không giữ vệ sinh'] });
  // The newest ride comes first in the history, and it must carry the rating just given.
  const { rides } = await rider.rideService.riderHistory({ filter: 'ALL', take: 15 });
  expect(rides[0]).toMatchObject({ id: ride.id, rating: { riderToDriverLiked: false, comment: 'Xe có mùi' } });
  expect((await rider.rideService.transportContract(ride.id)).status).toBe('COMPLETED');
});

// Checks that the settings this driver's app sends can be read back or are answered in the form it
// expects.
test('the driver’s own settings, as their app sends them', async () => {
  const { driverService, rideService } = await service.phoneOf('driver', '0907654321');
  const { lat, lng, address } = AIRPORT;
  await driverService.setDestination({ enabled: true, lat, lng, address });
  // Setting a destination must not put the driver online.
  expect(await driverService.getMe()).toMatchObject({
    destinationLat: lat,
    destinationAddress: address,
    isOnline: false,
  });
  expect(await driverService.setAutoAccept(true)).toEqual({ autoAcceptEnabled: true });
  await expect(driverService.setServicePreference('STANDARD', false)).rejects.toThrow(); // the only one
  const { customers } = await driverService.customers();
  // No ride is booked in this test, so the customer and the single past ride come from the data
  // the service starts with.
  expect(customers.map((customer) => customer.rider.name)).toEqual(['Nguyễn Minh Anh']);
  expect((await rideService.driverHistory({ take: 15 })).rides).toHaveLength(1);
});
