// The driver's app has the same offers and rides as the service, even after a lost connection.
import { until } from '@/core/api/until';
import { BIKE_DRIVER_PHONE, createAccount, FIRST_PIN, RIDER_PHONE } from '../base/accounts.ts';
import { BEN_THANH, serviceForPhones } from './testPhones.ts';

/**
 * Runs the driver's real stores and socket against the service and compares what both believe
 * about a ride. A driver is put online first, then riders book, and steps are played on the
 * service while the tests wait for the store to follow. Socket and store outlive a test unless
 * they are closed, so the helper that opens them also replaces this function, which runs after
 * each test. Until then it does nothing, so a test that fails early can still be cleaned up.
 */
let leave = () => {};
const service = serviceForPhones();

afterEach(() => leave());

/**
 * Makes the service take a step as the rider or driver, without the app that is under test having
 * sent it.
 */
const play = (rideId: string, as: string, step: string, more: object = {}) =>
  service.send('POST', `/__local/rides/${rideId}/play`, { as, step, ...more });

/** A driver who is online, on the home screen. */
async function driverOnline() {
  const driver = await service.phoneOf('driver', BIKE_DRIVER_PHONE);
  const { connectSocket } = await import('@/core/api/connectSocket');
  const { disconnectSocket, forceReconnect } = await import('@/core/api/socket');
  const { useDriverStore } = await import('@/driver/dispatch/driverStore');
  const { useRideNoticeStore } = await import('@/rides/live/rideNoticeStore');
  const socket = connectSocket(driver.token());
  // The line must be up before the driver goes online, or an offer could be sent with no socket to
  // receive it.
  await until(() => socket.connected);
  await driver.driverService.setOnline(true, { lat: BEN_THANH.lat, lng: BEN_THANH.lng });
  useDriverStore.getState().subscribe();
  leave = () => {
    useDriverStore.getState().reset();
    disconnectSocket();
  };
  // The store is handed out as its getState function, so each call reads the present state and not
  // a snapshot from the start.
  return {
    ...driver,
    store: useDriverStore.getState,
    notice: () => useRideNoticeStore.getState().notice?.message,
    loseLine: () => socket.disconnect(),
    findLine: forceReconnect,
  };
}

test('an offer is accepted, a relay offer is accepted during the ride, and its ride is the next one', async () => {
  const rider = await service.phoneOf('rider', RIDER_PHONE);
  createAccount('rider', '0912345678', { pin: FIRST_PIN });
  const nextRider = await service.phoneOf('rider', '0912345678');
  const driver = await driverOnline();
  const accept = async (rideId: string) => {
    // A missing offer leaves the id undefined instead of throwing here.
    const { offerId } = driver.store().peekOffer(rideId) ?? {};
    // Acceptance is opened before the request and closed only after the store has the ride, the
    // order in which the app's own state has to pass.
    driver.store().beginAcceptance(rideId);
    const id = driver.profile()?.id ?? '';
    driver.store().setActiveRide(await driver.rideService.acceptAndConfirm(rideId, offerId, id, () => true));
    driver.store().endAcceptance(rideId);
  };

  const first = (await rider.book('first'))?.id ?? '';
  await until(() => driver.store().incomingRequest?.id === first);
  driver.store().markOfferPresented(first);
  await accept(first);
  for (const step of ['arrive', 'start']) await play(first, 'driver', step);
  await until(() => driver.store().activeRide?.status === 'ON_RIDE');

  const next = (await nextRider.book('next'))?.id ?? '';
  // The driver is still on the first ride, so the second offer arrives in the relay slot and not
  // as incomingRequest.
  await until(() => driver.store().pendingRelayOffer?.id === next);
  await accept(next);
  // Accepting the relay must not push the running ride aside. The new one is held until the first
  // is completed, and then becomes active without another tap.
  expect(driver.store()).toMatchObject({ activeRide: { id: first }, heldRelayRide: { id: next } });
  for (const step of ['dropoff', 'publishPayment', 'complete']) await play(first, 'driver', step);
  await until(() => driver.store().activeRide?.id === next);
});

test('while the phone was offline, the service accepted a ride for the driver, and the rider cancelled it', async () => {
  const rider = await service.phoneOf('rider', RIDER_PHONE);
  const driver = await driverOnline();
  driver.loseLine();
  const rideId = (await rider.book('now'))?.id ?? '';
  // The line was cut before the booking, so the store can learn of this ride only by catching up
  // after the reconnect. The phone number tells the service which driver accepts.
  await play(rideId, 'driver', 'accept', { phone: BIKE_DRIVER_PHONE });
  driver.findLine();
  await until(() => driver.store().activeRide?.id === rideId);

  driver.loseLine();
  await play(rideId, 'rider', 'cancel');
  driver.findLine();
  // The cancelled ride must vanish from the store, and the driver must also be told why.
  await until(() => driver.store().activeRide === null);
  expect(driver.notice()).toBe('Khách đã huỷ chuyến.');
});
